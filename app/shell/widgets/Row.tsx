import type {ReactNode} from 'react';
import {StyleSheet, View} from 'react-native';
import {type ColorName, colors, margin, radius, size, space, type TypeName} from '../theme';
import {Icon} from './Icon';
import {MovingBar} from './MovingBar';
import {Press} from './Press';
import {Text} from './Text';

export interface RowProps {
  label: string;
  labelKind?: TypeName;
  labelColor?: ColorName;
  /** below the label, only while something is wrong or under way */
  note?: string;
  noteColor?: ColorName;
  /** where rows have to keep their height */
  noteLines?: number;
  /** in place of the note: what is being done with it */
  busy?: string;
  /** stands at the right, and wraps below the label where the row is narrow */
  value?: string;
  valueColor?: ColorName;
  /** all of it where absent */
  valueLines?: number;
  /** The value can be marked and copied. */
  selectable?: boolean;
  /** picture, tile or tick box */
  start?: ReactNode;
  /** before all that: a control of its own */
  lead?: ReactNode;
  /** status dot, switch or button */
  end?: ReactNode;
  /** what `end` says, where it is a sign alone */
  state?: string;
  onPress?: () => void;
  onLongPress?: () => void;
  /** leads to another page */
  leads?: boolean;
  /** stands apart from its neighbours on a ground of its own; `marked` while it is the one meant */
  ground?: 'apart' | 'marked';
  /** ticked or not, where a press ticks the row */
  checked?: boolean;
  disabled?: boolean;
  minHeight?: number;
}

export const Row = (props: RowProps) => {
  const {label, labelKind = 'strong', labelColor, note, noteColor = 'soft', noteLines, busy} = props;
  const {
    value,
    valueColor,
    valueLines,
    selectable,
    lead,
    start,
    end,
    state,
    onPress,
    onLongPress,
    leads,
    ground,
    checked,
    disabled,
    minHeight = size.deviceRow,
  } = props;
  const inside = (
    <>
      {start}
      <View style={styles.words}>
        <View style={styles.line}>
          <View style={styles.label}>
            <Text kind={labelKind} color={disabled ? 'hint' : labelColor}>
              {label}
            </Text>
            {!!busy && (
              <View style={styles.busy}>
                <MovingBar width={39} label={busy} />
              </View>
            )}
          </View>
          {!!value && (
            <Text
              kind="strong"
              color={valueColor}
              align="right"
              numberOfLines={valueLines}
              selectable={selectable}
              style={styles.value}
            >
              {value}
            </Text>
          )}
        </View>
        {!!note && !busy && (
          <Text kind="second" color={noteColor} numberOfLines={noteLines}>
            {note}
          </Text>
        )}
      </View>
    </>
  );
  const style = [styles.row, {minHeight}];
  const spoken = [label, value, note, state].filter(Boolean).join(', ');
  return (
    <View style={[styles.outer, ground && styles[ground]]}>
      {lead}
      {onPress || onLongPress ? (
        <Press
          label={spoken}
          role={checked === undefined ? 'button' : 'checkbox'}
          aria-checked={checked}
          onPress={onPress}
          onLongPress={onLongPress}
          disabled={disabled}
          style={style}
        >
          {inside}
        </Press>
      ) : (
        <View accessible aria-label={spoken} style={style}>
          {inside}
        </View>
      )}
      {end && <View style={styles.end}>{end}</View>}
      {leads && (
        <View style={styles.end}>
          <Icon name="chevron-right" color="edge" />
        </View>
      )}
    </View>
  );
};

/** The box of a row that can be ticked; the row itself is the control. */
export const TickBox = ({checked}: {checked: boolean}) => (
  <Icon name={checked ? 'checkbox-marked' : 'checkbox-blank-outline'} />
);

const styles = StyleSheet.create({
  outer: {flexDirection: 'row', alignItems: 'center'},
  apart: {borderRadius: radius.row, backgroundColor: colors.rowApart},
  marked: {borderRadius: radius.row, backgroundColor: colors.rowMarked},
  row: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-start',
    gap: space.m,
    paddingHorizontal: margin.card,
    // Leaves the row as high as it was when a note comes.
    paddingVertical: 2,
  },
  words: {flex: 1, justifyContent: 'center'},
  line: {flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: space.m},
  label: {flexShrink: 1},
  busy: {paddingVertical: 3},
  value: {marginLeft: 'auto', flexShrink: 1},
  end: {paddingRight: margin.card, minHeight: size.touch, justifyContent: 'center'},
});
