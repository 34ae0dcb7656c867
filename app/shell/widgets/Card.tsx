import {Children, type ReactNode} from 'react';
import {StyleSheet, View, type ViewStyle} from 'react-native';
import type {PictureName} from '../../images/pictures';
import {type ColorName, colors, margin, radius, shadow, size, space} from '../theme';
import type {IconName} from './glyphs';
import {Icon} from './Icon';
import {Picture} from './Picture';
import {Press, TouchArea} from './Press';
import {Text} from './Text';

interface CardProps {
  children: ReactNode;
  /** The whole card can be touched. Screen readers find the same under the name in its `CardHead`. */
  onPress?: () => void;
  style?: ViewStyle;
}

export const Card = ({children, onPress, style}: CardProps) =>
  onPress ? (
    <TouchArea onPress={onPress} style={[styles.card, style]}>
      {children}
    </TouchArea>
  ) : (
    <View style={[styles.card, style]}>{children}</View>
  );

interface TileProps {
  picture?: PictureName;
  icon?: IconName;
  /** at the lower right corner, as a status dot */
  badge?: ReactNode;
}

export const Tile = ({picture, icon, badge}: TileProps) => (
  <View style={styles.tile}>
    {picture && <Picture name={picture} width={32} height={32} />}
    {icon && <Icon name={icon} />}
    {badge && <View style={styles.badge}>{badge}</View>}
  </View>
);

interface CardHeadProps extends TileProps {
  name: string;
  /** one more line, only while something is wrong or under way */
  note?: string;
  noteColor?: ColorName;
  onPress?: () => void;
  /** the switch */
  right?: ReactNode;
}

export const CardHead = ({name, note, noteColor = 'soft', onPress, right, ...tile}: CardHeadProps) => {
  const words = (
    <View style={styles.head}>
      <Tile {...tile} />
      <View style={styles.words}>
        <Text kind="name" numberOfLines={2}>
          {name}
        </Text>
        {!!note && (
          <Text kind="second" color={noteColor}>
            {note}
          </Text>
        )}
      </View>
    </View>
  );
  return (
    <View style={styles.headRow}>
      {onPress ? (
        <Press label={note ? `${name}, ${note}` : name} onPress={onPress} style={styles.words}>
          {words}
        </Press>
      ) : (
        <View style={styles.words}>{words}</View>
      )}
      {right}
    </View>
  );
};

interface Count {
  label: string;
  value: number | string;
  color?: ColorName;
}

/** Labels above their numbers, as words differ much in length between languages. */
export const Counts = ({counts}: {counts: readonly Count[]}) => (
  <View style={styles.counts}>
    {counts.map(({label, value, color}) => (
      <View key={label} accessible aria-label={`${label} ${value}`}>
        <Text kind="second" color="soft">
          {label}
        </Text>
        <Text kind="count" color={color}>
          {value}
        </Text>
      </View>
    ))}
  </View>
);

interface RowFrameProps {
  first?: boolean;
  last?: boolean;
  /** as high as its content where absent */
  height?: number;
  children: ReactNode;
}

/** One row's piece of a card that many rows share. */
export const RowFrame = ({first, last, height, children}: RowFrameProps) => (
  <View style={[styles.frame, first && styles.first, last ? styles.last : styles.line, {height}]}>{children}</View>
);

/** Rows of one kind in one card, with hairlines between them. */
export const CardRows = ({children}: {children: ReactNode}) => {
  const rows = Children.toArray(children);
  return (
    <View>
      {rows.map((row, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows are fixed, and their own keys lie one level deeper
        <RowFrame key={index} first={index === 0} last={index === rows.length - 1}>
          {row}
        </RowFrame>
      ))}
    </View>
  );
};

const styles = StyleSheet.create({
  card: {
    padding: margin.card,
    borderRadius: radius.card,
    backgroundColor: colors.surface,
    boxShadow: shadow.card,
  },
  tile: {
    width: 40,
    height: 40,
    borderRadius: radius.tile,
    backgroundColor: colors.wall,
    alignItems: 'center',
    justifyContent: 'center',
  },
  badge: {position: 'absolute', right: -6, bottom: -6, padding: 2, borderRadius: 11, backgroundColor: colors.surface},
  headRow: {flexDirection: 'row', alignItems: 'center', gap: space.m},
  head: {flexDirection: 'row', alignItems: 'center', gap: space.m, minHeight: size.touch},
  words: {flex: 1},
  counts: {flexDirection: 'row', flexWrap: 'wrap', columnGap: 18, rowGap: space.xs, flexShrink: 1},
  frame: {backgroundColor: colors.surface, boxShadow: shadow.card},
  first: {borderTopLeftRadius: radius.card, borderTopRightRadius: radius.card},
  last: {borderBottomLeftRadius: radius.card, borderBottomRightRadius: radius.card},
  line: {borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: colors.line},
});
