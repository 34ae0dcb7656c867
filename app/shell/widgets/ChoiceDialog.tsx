/*
 * Offers a list of options in a dialog and reports the key of the one pressed. The dialog's height
 * is worked out beforehand from the number of options, and the chosen row scrolls itself into view
 * when it is laid out. Choosing does not close anything: the owner does that in `onChoose`.
 */
import {useRef} from 'react';
import {ScrollView, StyleSheet, useWindowDimensions} from 'react-native';
import {colors, radius, size, space} from '../theme';
import {Dialog, type DialogProps} from './Dialog';
import type {IconName} from './glyphs';
import {Icon} from './Icon';
import {Press} from './Press';
import {Text} from './Text';

interface Choice<K extends string | number> {
  key: K;
  label: string;
  icon?: IconName;
}

interface ChoiceDialogProps<K extends string | number>
  extends Pick<DialogProps, 'visible' | 'title' | 'onClose' | 'button'> {
  options: readonly Choice<K>[];
  /** what to do first where there is nothing to choose from */
  empty?: string;
  /**
   * `NoInfer` lets `options` alone settle K, so with literal keys a key that no option has is a
   * type error.
   */
  chosen?: NoInfer<K>;
  onChoose(key: NoInfer<K>): void;
}

/**
 * Stand for the heights of the title bar and button area in `Dialog`, and have to follow its
 * styles.
 */
const BAR = 56;
const BUTTON = 76;

/** One row a choice, and the chosen one in sight. */
export const ChoiceDialog = <K extends string | number>(props: ChoiceDialogProps<K>) => {
  const {options, empty, chosen, onChoose, button, ...dialog} = props;
  const window = useWindowDimensions();
  const rows = useRef<ScrollView>(null);
  // A list in `Dialog` fills the room it is given and has no height of its own, hence this sum. At
  // least one row is counted, for the `empty` text. The cap keeps the dialog's two margins of 30
  // free: a window of 800 allows 740.
  const natural = BAR + (button ? BUTTON : space.l) + Math.max(1, options.length) * (size.field + space.xs) + space.s;
  return (
    <Dialog {...dialog} button={button} size="narrow" isList height={Math.min(natural, window.height - 60)}>
      <ScrollView ref={rows} role="menu" contentContainerStyle={styles.rows}>
        {!options.length && !!empty && (
          <Text color="soft" align="center">
            {empty}
          </Text>
        )}
        {options.map(({key, label, icon}) => {
          // The chosen row scrolls to about two rows above itself: at y 300 with height 50 the
          // list moves to 200, and at y 50 it stays at 0.
          const isChosen = key === chosen;
          return (
            <Press
              key={key}
              role="menuitem"
              label={label}
              aria-selected={isChosen}
              onPress={() => onChoose(key)}
              onLayout={({nativeEvent: {layout}}) =>
                isChosen && rows.current?.scrollTo({y: Math.max(0, layout.y - 2 * layout.height), animated: false})
              }
              style={[styles.row, isChosen && styles.chosen]}
            >
              {icon && <Icon name={icon} color={isChosen ? 'on' : 'ink'} />}
              <Text kind="strong" color={isChosen ? 'on' : 'ink'} numberOfLines={2} style={styles.label}>
                {label}
              </Text>
            </Press>
          );
        })}
      </ScrollView>
    </Dialog>
  );
};

/**
 * The row height, the gap and the bottom padding are counted in `natural`, so change them
 * together.
 */
const styles = StyleSheet.create({
  rows: {paddingHorizontal: 20, gap: space.xs, paddingBottom: space.s},
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-start',
    gap: space.m,
    minHeight: size.field,
    paddingHorizontal: space.l,
    borderRadius: radius.row,
  },
  chosen: {backgroundColor: colors.socket},
  label: {flexShrink: 1},
});
