import {StyleSheet, View} from 'react-native';
import {colors, space} from '../theme';
import type {IconName} from './glyphs';
import {Icon} from './Icon';
import {Strip, type StripItem} from './Strip';
import {Text, useTypeScale} from './Text';

export interface GroupStripItem extends StripItem {
  icon: IconName;
  /** `framed`: one device of the group is meant */
  chosen?: boolean | 'framed';
  /** a group that only this phone has */
  isOwn?: boolean;
}

const ITEM = 68;
const TILE = 52;
const ICON = 26;

/** Groups side by side, each an icon with its name; they scroll sideways. `upright`: one below the other. */
export const GroupStrip = ({items, upright}: {items: readonly GroupStripItem[]; upright?: boolean}) => {
  const width = ITEM * Math.max(1, useTypeScale());
  return (
    <Strip
      items={items}
      upright={upright}
      gap={space.xs}
      // A long word makes its item wider where there is room.
      styleOf={() => [styles.item, upright ? {width} : {minWidth: width, maxWidth: 1.6 * width}]}
      draw={({name, icon, chosen, isOwn}) => (
        <>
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
        </>
      )}
    />
  );
};

const styles = StyleSheet.create({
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
