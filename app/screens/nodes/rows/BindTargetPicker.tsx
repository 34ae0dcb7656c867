/*
 * Offers the targets that nodes can be bound to as a snapping column of rows. The targets come
 * from the list context when the dialog is visible, and the result goes back through onClose, with
 * the pressed target or with nothing.
 */
import {ScrollView, StyleSheet} from 'react-native';
import {t} from '../../../configs/t';
import {radius} from '../../../shell/theme';
import {Dialog, Press, Text} from '../../../shell/widgets';
import type {ListContext} from '../list/context';
import {targetsOf} from '../list/dialogs';
import type {BindTarget} from '../list/types';
import {targetText} from './rowTexts';

/**
 * The snapping, the starting offset and the row style all use this height. If a row were drawn
 * higher, the wheel would stop between rows.
 */
const ITEM_HEIGHT = 40;
const WHEEL_HEIGHT = 200;
const CHOSEN = '#FFD5A2';

interface BindTargetPickerProps {
  visible: boolean;
  context: ListContext;
  chosen?: BindTarget;
  /** without a target all stays as it was */
  onClose(target?: BindTarget): void;
}

/** A wheel of groups that begins at the one chosen before. Turning it chooses nothing, a press does. */
export const BindTargetPicker = ({visible, context, chosen, onClose}: BindTargetPickerProps) => {
  // Not worked out while the dialog is hidden.
  const targets = visible ? targetsOf(context) : [];
  // findIndex gives -1 when nothing was chosen or the target is gone; the wheel then starts at the
  // first row, which is also marked as chosen.
  const start = Math.max(
    0,
    targets.findIndex(({shortId}) => shortId === chosen?.shortId),
  );
  return (
    <Dialog visible={visible} size="narrow" title={t('Bind')} onClose={() => onClose()}>
      <ScrollView
        style={styles.wheel}
        contentContainerStyle={styles.inside}
        contentOffset={{x: 0, y: start * ITEM_HEIGHT}}
        snapToInterval={ITEM_HEIGHT}
      >
        {targets.map((target, index) => (
          <Press
            key={target.shortId}
            label={targetText(target)}
            aria-selected={index === start}
            onPress={() => onClose(target)}
            style={[styles.item, index === start && styles.chosen]}
          >
            <Text align="center" numberOfLines={1}>
              {targetText(target)}
            </Text>
          </Press>
        ))}
      </ScrollView>
    </Dialog>
  );
};

/**
 * The padding is (200 - 40) / 2 = 80 above and below, so the first and last rows can reach the
 * middle. Row 3 starts at an offset of 120 and stands in the centre.
 */
const styles = StyleSheet.create({
  wheel: {height: WHEEL_HEIGHT},
  inside: {paddingVertical: (WHEEL_HEIGHT - ITEM_HEIGHT) / 2},
  item: {height: ITEM_HEIGHT, minHeight: ITEM_HEIGHT, borderRadius: radius.tile},
  chosen: {backgroundColor: CHOSEN},
});
