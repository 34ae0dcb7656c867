import {ScrollView, StyleSheet, View} from 'react-native';
import {colors, margin, space} from '../theme';
import type {IconName} from './glyphs';
import {Icon} from './Icon';
import {Press} from './Press';
import {Text, useTypeScale} from './Text';
import {useCentred} from './useCentred';

export interface GroupStripItem {
  key: string;
  name: string;
  /** the whole name, where `name` was cut */
  label?: string;
  icon: IconName;
  /** `framed`: one device of the group is meant */
  chosen?: boolean | 'framed';
  /** a group that only this phone has */
  isOwn?: boolean;
  onPress(): void;
  onLongPress?: () => void;
}

const ITEM = 68;
const TILE = 52;
const ICON = 26;

/** Groups side by side, each an icon with its name; they scroll sideways. `upright`: one below the other. */
export const GroupStrip = ({items, upright}: {items: readonly GroupStripItem[]; upright?: boolean}) => {
  const width = ITEM * Math.max(1, useTypeScale());
  const {strip, placeOf} = useCentred(items.find(({chosen}) => chosen)?.key, upright);
  return (
    <ScrollView
      {...strip}
      horizontal={!upright}
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={styles.strip}
      contentContainerStyle={[styles.items, upright ? styles.upright : styles.lying]}
    >
      {items.map(({key, name, label = name, icon, chosen, isOwn, onPress, onLongPress}) => (
        <Press
          key={key}
          label={label}
          aria-pressed={!!chosen}
          onPress={onPress}
          onLongPress={onLongPress}
          onLayout={placeOf(key)}
          style={[styles.item, {width}]}
        >
          <View
            style={[
              styles.tile,
              isOwn && styles.own,
              chosen === true && styles.chosen,
              chosen === 'framed' && styles.framed,
            ]}
          >
            <Icon name={icon} size={ICON} color={chosen === true ? 'surface' : 'ink'} />
          </View>
          <Text kind="second" color="barText" align="center" numberOfLines={2} style={chosen ? styles.bold : undefined}>
            {name}
          </Text>
        </Press>
      ))}
    </ScrollView>
  );
};

const styles = StyleSheet.create({
  strip: {flexGrow: 0},
  items: {gap: space.xs},
  lying: {paddingHorizontal: margin.page},
  upright: {paddingVertical: margin.page},
  item: {justifyContent: 'flex-start', alignItems: 'center', gap: 6, paddingVertical: space.xs},
  tile: {
    width: TILE,
    height: TILE,
    borderRadius: 18,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.raised,
  },
  own: {backgroundColor: colors.rowMarked},
  chosen: {backgroundColor: colors.ink},
  framed: {borderWidth: 2, borderColor: colors.ink},
  bold: {fontWeight: '700'},
});
