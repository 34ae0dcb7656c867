/*
 * Shows a sheet of buttons, with an optional title, at the bottom of a full-window modal. The
 * title and the button block report their heights through layout events, and the sum sets the
 * height of the sheet. While that sum is below the window height the sheet is exactly as high as
 * its content; otherwise it takes half the window and the buttons scroll. A press is only passed
 * on to the item, so the owner has to change `visible` itself.
 */
import {useState} from 'react';
import {
  type LayoutChangeEvent,
  type ModalProps,
  ScrollView,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import {colors, radius, size, space} from '../theme';
import {Press, TouchArea} from './Press';
import {Text} from './Text';
import {Uncovered} from './Uncovered';
import {Window} from './Window';

export interface ActionSheetItem {
  text: string;
  /**
   * Gets the item and its position in `data`, which tells apart items with equal texts. Without it
   * a press does nothing.
   */
  onPress?: (pressed: {item: ActionSheetItem; index: number}) => void;
  style?: StyleProp<ViewStyle>;
  textStyle?: StyleProp<TextStyle>;
}

interface ActionSheetProps
  extends Pick<ModalProps, 'visible' | 'onRequestClose' | 'onShow' | 'animationType' | 'transparent'> {
  data?: readonly ActionSheetItem[];
  title?: string;
  titleStyle?: StyleProp<ViewStyle>;
  titleTextStyle?: StyleProp<TextStyle>;
  /**
   * Goes on the block of buttons, after its own corners and colour, not on the title or the whole
   * sheet.
   */
  style?: StyleProp<ViewStyle>;
  onOutSidePress?: () => void;
}

/**
 * With this default for `onRequestClose` the back button leaves the sheet open.
 */
const nothing = () => undefined;

/** A short menu at the lower edge. Its owner hides it, also after a press on a button. */
export const ActionSheet = (props: ActionSheetProps) => {
  const {data = [], title, titleStyle, titleTextStyle, style, onOutSidePress = nothing} = props;
  const {visible = false, onRequestClose = nothing, onShow, animationType = 'none', transparent = true} = props;
  const window = useWindowDimensions();
  // Both heights are 0 until the first layout, so the sheet starts with no height and grows once
  // its parts are measured.
  const [titleHeight, setTitleHeight] = useState(0);
  const [buttonsHeight, setButtonsHeight] = useState(0);
  const measure = (set: (height: number) => void) => (event: LayoutChangeEvent) => set(event.nativeEvent.layout.height);
  // A title of 48 and buttons of 224 give 272. The last title height stays in state when the title
  // goes, so it must not be counted then.
  const natural = (title ? titleHeight : 0) + buttonsHeight;

  return (
    <Window aria-label={title ?? data[0]?.text} {...{visible, onRequestClose, onShow, animationType, transparent}}>
      <Uncovered fillsWindow style={styles.page}>
        <TouchArea onPress={onOutSidePress} style={styles.touch}>
          <View style={styles.above} />
          <View style={natural < window.height ? {height: natural} : styles.half}>
            {!!title && (
              <View onLayout={measure(setTitleHeight)} style={[styles.title, titleStyle]}>
                <Text kind="heading" role="heading" align="center" style={titleTextStyle}>
                  {title}
                </Text>
              </View>
            )}
            <ScrollView>
              <View
                onLayout={measure(setButtonsHeight)}
                style={[styles.buttons, title ? styles.joined : undefined, style]}
              >
                {data.map((item, index) => (
                  <Press
                    // biome-ignore lint/suspicious/noArrayIndexKey: texts may repeat, and the rows keep no state
                    key={index}
                    label={item.text}
                    onPress={() => item.onPress?.({item, index})}
                    style={[styles.button, index > 0 && styles.line, item.style]}
                  >
                    <Text align="center" style={item.textStyle}>
                      {item.text}
                    </Text>
                  </Press>
                ))}
              </View>
            </ScrollView>
          </View>
        </TouchArea>
      </Uncovered>
    </Window>
  );
};

/**
 * Shared by `joined`, which draws it above the first button under a title, and by each later
 * button.
 */
const line = {borderColor: colors.line, borderTopWidth: StyleSheet.hairlineWidth};

/**
 * `above` and `half` have equal flex, which is what makes an overlong sheet half the window.
 */
const styles = StyleSheet.create({
  page: {flex: 1, backgroundColor: colors.backdropSheet},
  touch: {flex: 1},
  above: {flex: 1},
  half: {flex: 1},
  title: {
    padding: space.m,
    borderTopLeftRadius: radius.sheet,
    borderTopRightRadius: radius.sheet,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderColor: colors.line,
    backgroundColor: colors.surface,
  },
  buttons: {borderRadius: radius.sheet, backgroundColor: colors.surface},
  joined: {borderTopLeftRadius: 0, borderTopRightRadius: 0, ...line},
  button: {minHeight: size.field, paddingHorizontal: space.l, paddingVertical: space.s},
  line,
});
