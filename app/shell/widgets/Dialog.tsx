import type {ReactNode} from 'react';
import {ScrollView, StyleSheet, useWindowDimensions, View} from 'react-native';
import {t} from '../../configs/t';
import {colors, margin, radius, space, tightType} from '../theme';
import {Button, type ButtonProps} from './Button';
import {IconButton} from './IconButton';
import {useLying} from './ListFrame';
import {breakable, Text, useTypeScale} from './Text';
import {Uncovered, useSystemBars} from './Uncovered';
import {Window} from './Window';

export interface DialogProps {
  visible: boolean;
  title: string;
  /** the lamp, say, that it is for */
  about?: string;
  /** the cross and the back button */
  onClose: () => void;
  /** What was begun goes on without the dialog, so its cross cancels nothing. */
  goesOn?: boolean;
  /** The back button leaves it open: a slip would cost what was chosen. */
  ignoresBack?: boolean;
  /** the one main button, at the bottom */
  button?: Omit<ButtonProps, 'kind' | 'wide'>;
  /** `narrow` is 353 wide; `tall` leaves 70 of the window free and stands at its lower edge */
  size?: 'narrow' | 'wide' | 'tall';
  height?: number;
  /** The content is a list that scrolls by itself, and takes all the room. */
  isList?: boolean;
  /** a button for the content, before the title */
  tool?: ReactNode;
  children?: ReactNode;
}

/** The rows scroll; title and button stay. Toasts shown while it is open lie above it. */
export const Dialog = ({
  visible,
  title,
  about,
  onClose,
  goesOn,
  button,
  size = 'wide',
  height,
  isList,
  tool,
  ignoresBack,
  children,
}: DialogProps) => {
  const window = useWindowDimensions();
  const tall = size === 'tall';
  // A phone that lies has no height to spare.
  const isLying = useLying();
  const typeScale = useTypeScale();
  const narrow = 353 * (isLying ? Math.max(1.4, 1.2 * typeScale) : 1);
  const {left, right} = useSystemBars();
  const room = window.width - left - right;
  const wide = room - 2 * margin.page;
  // Above a keyboard only one line is left for field and button.
  const isBeside = isLying && !!button && !!children;
  return (
    <Window
      aria-label={about ? `${title}, ${about}` : title}
      animationType="fade"
      visible={visible}
      onRequestClose={ignoresBack ? undefined : onClose}
    >
      <Uncovered fillsWindow style={[styles.backdrop, tall && styles.low]}>
        <View
          style={[
            styles.window,
            tall
              ? [styles.tall, {width: room}, isLying ? styles.lying : styles.upright]
              : {
                  width: size === 'narrow' ? Math.min(narrow, wide) : wide,
                  minHeight: isLying ? undefined : height,
                  marginVertical: isLying ? space.s : 30,
                },
          ]}
        >
          <View style={[styles.bar, !isLying && styles.barUpright]}>
            <Text
              kind="dialogTitle"
              role="heading"
              align="center"
              // In several lines it would leave no room for a field above the keyboard.
              maxFontSizeMultiplier={isLying ? 1 : tightType}
            >
              {breakable(title)}
            </Text>
            {!!about && (
              <Text kind="second" color="soft" align="center" maxFontSizeMultiplier={isLying ? 1 : undefined}>
                {breakable(about)}
              </Text>
            )}
            {tool && <View style={styles.tool}>{tool}</View>}
            <View style={styles.close}>
              <IconButton icon="close" label={t(goesOn ? 'Close' : 'Cancel')} onPress={onClose} />
            </View>
          </View>
          <View style={[styles.content, isList && styles.list, isBeside && styles.beside]}>
            {isList ? (
              <View style={styles.list}>{children}</View>
            ) : (
              <ScrollView
                keyboardShouldPersistTaps="handled"
                style={[styles.rows, isBeside && styles.rowsBeside]}
                contentContainerStyle={[styles.inside, !button && styles.end]}
              >
                {children}
              </ScrollView>
            )}
            {button && (
              <View style={[styles.button, isBeside && styles.buttonBeside]}>
                <Button {...button} wide />
              </View>
            )}
          </View>
        </View>
      </Uncovered>
    </Window>
  );
};

const styles = StyleSheet.create({
  backdrop: {flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: colors.backdrop},
  low: {justifyContent: 'flex-end'},
  window: {flexShrink: 1, borderRadius: radius.dialog, backgroundColor: colors.surface, overflow: 'hidden'},
  tall: {flex: 1, borderBottomLeftRadius: 0, borderBottomRightRadius: 0},
  upright: {marginTop: 70, paddingTop: space.xl},
  lying: {marginTop: space.s},
  bar: {minHeight: 56, paddingVertical: space.s, paddingHorizontal: 56, justifyContent: 'center'},
  // The first line of two stands beside the cross.
  barUpright: {paddingVertical: space.m},
  close: {position: 'absolute', right: space.s, top: 6},
  tool: {position: 'absolute', left: space.s, top: 6},
  content: {flexGrow: 1, flexShrink: 1, minHeight: 0},
  beside: {flexDirection: 'row'},
  rows: {flexGrow: 0, flexShrink: 1},
  rowsBeside: {flexGrow: 1, flexBasis: 0},
  list: {flex: 1, minHeight: 0},
  inside: {paddingHorizontal: 20, paddingVertical: space.s, gap: space.m},
  end: {paddingBottom: 20},
  button: {padding: 20, paddingTop: space.s, marginTop: 'auto'},
  buttonBeside: {width: '36%'},
});
