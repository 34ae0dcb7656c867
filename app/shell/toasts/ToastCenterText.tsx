import type {ReactNode} from 'react';
import {
  Modal,
  Pressable,
  type PressableProps,
  type StyleProp,
  StyleSheet,
  type TextProps,
  type TextStyle,
  View,
  type ViewProps,
  type ViewStyle,
} from 'react-native';
import {config} from '../../configs/config';
import {colors, radius, shadow, type} from '../theme';
import {withSpaceKey} from '../widgets/Press';
import {Text} from '../widgets/Text';

export interface ToastInput {
  text1?: string;
  text2?: string;
  props?: {infoType?: string; isModal?: boolean; [more: string]: unknown};
  isVisible?: boolean;
  position?: 'top' | 'bottom';
  onPress?: () => void;
  style?: StyleProp<ViewStyle>;
  touchableContainerProps?: PressableProps;
  contentContainerStyle?: StyleProp<ViewStyle>;
  contentContainerProps?: ViewProps;
  text1Style?: StyleProp<TextStyle>;
  text1NumberOfLines?: number;
  text1Props?: TextProps;
  text2Style?: StyleProp<TextStyle>;
  text2NumberOfLines?: number;
  text2Props?: TextProps;
  renderLeadingIcon?: () => ReactNode;
  renderTrailingIcon?: () => ReactNode;
  /** while pressed */
  activeOpacity?: number;
}

export const WIDTH = 343;
export const BORDER_RADIUS = radius.card;
const MARGIN = 16;

/** What the window of a blocking toast has above it already, in points. */
const WINDOW_TOP = 37;

const background = (props: ToastInput['props']) =>
  props?.infoType === 'error' ? colors.toastError : props?.isModal ? colors.toastBlocking : colors.toastNote;

/** Top margin of a blocking toast, which stands in a window of its own. */
export const modalTopMargin = (style: StyleProp<ViewStyle>, topOffset: number): number => {
  const {margin, marginVertical, marginTop} = StyleSheet.flatten(style) ?? {};
  const given = [margin, marginVertical, marginTop].reduce<number>((sum, value) => sum + (Number(value) || 0), 0);
  return Math.max(0, topOffset + given + MARGIN - WINDOW_TOP);
};

/** The box alone, one or two lines. */
export const ToastCenterTextContent = (input: ToastInput) => {
  const {text1, text2, props, position = 'top', onPress, style, activeOpacity = 1} = input;
  const onTop = props?.isModal && position === 'top' && {marginTop: modalTopMargin(style, config.toastTopOffset)};
  return (
    <Pressable
      role="alert"
      aria-live={props?.infoType === 'error' ? 'assertive' : 'polite'}
      onPress={onPress}
      // Most go by themselves, and keep nobody up on the way from control to control.
      tabIndex={onPress ? 0 : -1}
      {...(onPress && withSpaceKey(onPress))}
      {...input.touchableContainerProps}
      style={({pressed}) => [
        styles.base,
        {backgroundColor: background(props)},
        onTop,
        style,
        pressed && {opacity: activeOpacity},
      ]}
    >
      {input.renderLeadingIcon?.()}
      <View {...input.contentContainerProps} style={[styles.content, input.contentContainerStyle]}>
        {!!text1 && (
          <Text
            color="white"
            align="center"
            numberOfLines={input.text1NumberOfLines}
            ellipsizeMode="tail"
            {...input.text1Props}
            style={[styles.text1, input.text1Style]}
          >
            {text1}
          </Text>
        )}
        {!!text2 && (
          <Text
            kind="second"
            color="whiteSoft"
            align="center"
            numberOfLines={input.text2NumberOfLines}
            ellipsizeMode="tail"
            {...input.text2Props}
            style={input.text2Style}
          >
            {text2}
          </Text>
        )}
      </View>
      {input.renderTrailingIcon?.()}
    </Pressable>
  );
};

/** A blocking toast lies in a window above every dialog, and the page below takes no touches. */
export const ToastCenterText = (input: ToastInput) =>
  input.props?.isModal ? (
    <Modal
      aria-label={input.text1}
      transparent
      animationType="fade"
      visible={!!input.isVisible}
      onRequestClose={() => undefined}
    >
      <ToastCenterTextContent {...input} />
    </Modal>
  ) : (
    <ToastCenterTextContent {...input} />
  );

export const styles = StyleSheet.create({
  base: {
    flexDirection: 'row',
    width: WIDTH,
    margin: MARGIN,
    paddingVertical: 11,
    paddingHorizontal: 16,
    alignSelf: 'center',
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: BORDER_RADIUS,
    boxShadow: shadow.toast,
  },
  content: {flexShrink: 1, alignItems: 'center'},
  text1: {...type.strong, fontWeight: '600'},
});
