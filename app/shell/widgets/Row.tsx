import type {ReactNode} from 'react';
import {StyleSheet, View} from 'react-native';
import {type ColorName, colors, largeType, margin, radius, size, space, type TypeName} from '../theme';
import {Icon} from './Icon';
import {MovingBar} from './MovingBar';
import {Press} from './Press';
import {breakable, FittingText, Text, useLargeType, useTypeScale} from './Text';

interface Words {
  label: string;
  labelKind?: TypeName;
  labelColor?: ColorName;
  /** stands at the right, and wraps below the label where the row is narrow */
  value?: string;
  /** below the label, only while something is wrong or under way */
  note?: string;
  noteColor?: ColorName;
  /** where rows have to keep their height */
  noteLines?: number;
  valueLines?: number;
  /** what is being done with it; a note tells why it is done again, say */
  busy?: string;
}

interface WordsProps extends Words {
  valueColor?: ColorName;
  selectable?: boolean;
}

const RowWords = ({label, labelKind = 'strong', labelColor, note, noteColor = 'soft', busy, ...rest}: WordsProps) => (
  <View style={styles.words}>
    {/* A note takes the line that a long value would have. */}
    <View style={[styles.line, !!note && !!rest.valueLines && styles.single]}>
      <View style={!(note && rest.valueLines) && styles.label}>
        <Text kind={labelKind} color={labelColor}>
          {breakable(label)}
        </Text>
      </View>
      {!!rest.value &&
        (rest.selectable ? (
          // Without places to break at, which would be copied along.
          <FittingText
            kind="strong"
            smaller="smallStrong"
            color={rest.valueColor}
            numberOfLines={rest.valueLines}
            selectable
            style={styles.value}
          >
            {rest.value}
          </FittingText>
        ) : (
          <Text kind="strong" color={rest.valueColor} numberOfLines={rest.valueLines} style={styles.value}>
            {breakable(rest.value)}
          </Text>
        ))}
    </View>
    {!!busy && (
      <View style={[styles.busy, !!note && styles.besideNote]}>
        <MovingBar width={39} height={4} />
      </View>
    )}
    {!!note && (
      <Text kind="second" color={noteColor} numberOfLines={rest.noteLines}>
        {breakable(note)}
      </Text>
    )}
  </View>
);

const spoken = (...words: (string | undefined)[]) => words.filter(Boolean).join(', ');

interface MenuRowProps extends Pick<Words, 'label' | 'labelKind' | 'value'> {
  start?: ReactNode;
  minHeight?: number;
  onPress: () => void;
}

/** Lines of large type would touch the hairlines. */
const useRoomAround = () => useLargeType() && styles.large;

/** Leads to another page. */
export const MenuRow = ({start, minHeight = size.deviceRow, onPress, ...words}: MenuRowProps) => (
  <View style={styles.outer}>
    <Press
      label={spoken(words.label, words.value)}
      onPress={onPress}
      style={[styles.row, useRoomAround(), {minHeight}]}
    >
      {start}
      <RowWords {...words} />
      <Icon name="chevron-right" color="edge" />
    </Press>
  </View>
);

interface FactRowProps extends Pick<Words, 'label' | 'value' | 'note'> {
  /** may have changed since */
  isOld?: boolean;
  /** a name, which may be long */
  isOneLine?: boolean;
  /** a button that changes it, say */
  end?: ReactNode;
  minHeight?: number;
}

/** What is known of something; the value can be marked and copied. */
export const FactRow = ({isOld, isOneLine, end, minHeight = size.deviceRow, ...words}: FactRowProps) => {
  const isLarge = useLargeType();
  return (
    <View style={styles.outer}>
      <View
        accessible
        aria-label={spoken(words.label, words.value, words.note)}
        style={[styles.row, useRoomAround(), {minHeight}]}
      >
        <RowWords
          {...words}
          labelKind="body"
          labelColor="soft"
          valueColor={isOld ? 'hint' : 'ink'}
          valueLines={isOneLine && !isLarge ? 1 : undefined}
          selectable
        />
      </View>
      {end && <View style={styles.end}>{end}</View>}
    </View>
  );
};

interface RowProps extends Words {
  /** before all that: a control of its own */
  lead?: ReactNode;
  /** picture, tile or tick box */
  start?: ReactNode;
  /** a status dot, say, and `state` what it says */
  sign?: ReactNode;
  state?: string;
  /** at the end, a control of its own */
  end?: ReactNode;
  onPress?: () => void;
  onLongPress?: () => void;
  /** ticked or not, where a press ticks the row */
  checked?: boolean;
  /** chosen or not, where a press chooses one of the rows */
  chosen?: boolean;
  disabled?: boolean;
  /** stands apart from its neighbours on a ground of its own; `marked` while it is the one meant */
  ground?: 'apart' | 'marked';
  minHeight?: number;
}

/** Words that get less than this send the controls at the end of the row below them. */
const leastWords = (typeScale: number) => (typeScale < largeType ? 80 : 130 * typeScale);

/** One of many of its kind: a device, a group, a network. */
export const Row = (props: RowProps) => {
  const {lead, start, sign, state, end, onPress, onLongPress, checked, chosen, disabled, ground, minHeight, ...words} =
    props;
  const inside = (
    <>
      {start}
      <RowWords {...words} labelColor={disabled ? 'hint' : words.labelColor} />
      {sign}
    </>
  );
  const flexBasis = leastWords(useTypeScale());
  const style = [styles.row, useRoomAround(), {minHeight: minHeight ?? size.deviceRow}, !!end && {flexBasis}];
  const label = spoken(words.label, words.value, words.busy || words.note, state);
  return (
    <View style={[styles.outer, !!end && styles.wrapping, ground && styles[ground]]}>
      {lead}
      {onPress || onLongPress ? (
        <Press
          label={label}
          role={checked === undefined ? 'button' : 'checkbox'}
          aria-checked={checked}
          aria-pressed={chosen}
          onPress={onPress}
          onLongPress={onLongPress}
          disabled={disabled}
          style={style}
        >
          {inside}
        </Press>
      ) : (
        <View accessible aria-label={label} style={style}>
          {inside}
        </View>
      )}
      {end && <View style={styles.end}>{end}</View>}
    </View>
  );
};

/** The box of a row that can be ticked; the row itself is the control. */
export const TickBox = ({checked}: {checked: boolean}) => (
  <Icon name={checked ? 'checkbox-marked' : 'checkbox-blank-outline'} />
);

const styles = StyleSheet.create({
  outer: {flexDirection: 'row', alignItems: 'center'},
  wrapping: {flexWrap: 'wrap', justifyContent: 'flex-end'},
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
  large: {paddingVertical: space.s},
  words: {flex: 1, alignSelf: 'stretch', justifyContent: 'center'},
  // What does not fit beside the label stands below its beginning.
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    columnGap: space.m,
  },
  single: {flexWrap: 'nowrap'},
  label: {flexShrink: 1},
  // At the lower edge, where it moves no text.
  busy: {position: 'absolute', left: 0, bottom: 1},
  besideNote: {bottom: -1},
  value: {flexShrink: 1, minWidth: 0},
  end: {paddingRight: margin.card, minHeight: size.touch, justifyContent: 'center'},
});
