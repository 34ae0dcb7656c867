/*
 * Draws the card of an overlay toast and keeps no state. `props` decides its colours and how
 * urgently a screen reader tells it, and a text that is empty or missing gets no line. With
 * `onPress` it can also be reached and pressed by keyboard.
 */
import {Pressable, StyleSheet} from 'react-native';
import type {OverlayToast} from '../../platform/toasts/types';
import {colors, radius, shadow, size, space} from '../theme';
import {withSpaceKey} from '../widgets/Press';
import {breakable, FittingText, Text} from '../widgets/Text';

/**
 * Each field may be missing, so a toast can be spread into the card as it is.
 */
interface ToastInput extends Partial<Pick<OverlayToast, 'text1' | 'text2' | 'props'>> {
  onPress?: () => void;
}

/** White on the ground of errors is hard to read. */
const ink = (props: ToastInput['props']) => (props?.infoType === 'error' ? 'knobText' : 'white');

/**
 * An error goes before a modal: with both set, the ground is `toastError`.
 */
const ground = (props: ToastInput['props']) =>
  props?.infoType === 'error' ? colors.toastError : props?.isModal ? colors.toastBlocking : colors.toastNote;

/** One or two lines. */
export const ToastCenterText = ({text1, text2, props, onPress}: ToastInput) => (
  <Pressable
    role="alert"
    aria-live={props?.infoType === 'error' ? 'assertive' : 'polite'}
    onPress={onPress}
    // Most go by themselves, and keep nobody up on the way from control to control.
    tabIndex={onPress ? 0 : -1}
    {...(onPress && withSpaceKey(onPress))}
    style={[styles.box, {backgroundColor: ground(props)}]}
  >
    {!!text1 && (
      <FittingText kind="toast" smaller="smallStrong" color={ink(props)} align="center">
        {breakable(text1)}
      </FittingText>
    )}
    {!!text2 && (
      <Text kind="second" color={ink(props)} align="center">
        {breakable(text2)}
      </Text>
    )}
  </Pressable>
);

/**
 * In a parent 400 wide the card is 343 wide, with 28.5 left on each side.
 */
const styles = StyleSheet.create({
  box: {
    width: '100%',
    maxWidth: 343,
    minHeight: size.titleBar,
    paddingVertical: 6,
    paddingHorizontal: space.m,
    alignSelf: 'center',
    justifyContent: 'center',
    borderRadius: radius.card,
    boxShadow: shadow.toast,
  },
});
