/*
 * Lays a modal over the page with a spinner in a box at its centre, and a line of text below it if
 * one is given. It keeps no state: the owner's props decide what shows and for how long.
 */
import {
  ActivityIndicator,
  type ActivityIndicatorProps,
  Modal,
  type ModalProps,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  View,
} from 'react-native';
import {t} from '../../configs/t';
import {colors, radius, space} from '../theme';
import {Text} from './Text';

interface ActivityIndicatorModalProps
  extends Omit<ModalProps, 'children' | 'style'>,
    Pick<ActivityIndicatorProps, 'animating' | 'size' | 'color'> {
  /**
   * When empty, the text line is left out and screen readers get the translated "Waiting" instead.
   */
  text?: string;
  textStyle?: StyleProp<TextStyle>;
}

/** Blocks the page while work runs. It stays until its owner hides it. */
export const ActivityIndicatorModal = (props: ActivityIndicatorModalProps) => {
  const {visible = false, text = '', textStyle, animating = true, size = 'large', color = colors.white} = props;
  // The default `onRequestClose` does nothing, so the back button cannot end the wait unless the
  // owner handles it.
  const {onRequestClose = () => undefined, animationType = 'none', transparent = true, onShow} = props;
  return (
    <Modal aria-label={text || t('Waiting')} {...{visible, onRequestClose, animationType, transparent, onShow}}>
      <View style={styles.page}>
        <View
          role="alert"
          aria-busy
          aria-label={text || t('Waiting')}
          style={[styles.box, {paddingBottom: text ? 15 : 30}]}
        >
          <ActivityIndicator animating={animating} size={size} color={color} />
          {!!text && (
            <Text color="white" align="center" style={[styles.text, textStyle]}>
              {text}
            </Text>
          )}
        </View>
      </View>
    </Modal>
  );
};

/**
 * The top padding of 30 equals the bottom padding used without text, which keeps a lone spinner
 * centred; with text the bottom shrinks to 15.
 */
const styles = StyleSheet.create({
  page: {flex: 1, alignItems: 'center', justifyContent: 'center'},
  box: {
    minWidth: 112,
    maxWidth: '80%',
    paddingTop: 30,
    paddingHorizontal: space.xl,
    borderRadius: radius.busy,
    backgroundColor: colors.note,
    alignItems: 'center',
  },
  text: {marginTop: 20},
});
