import {StyleSheet, View} from 'react-native';
import {colors, margin, radius} from '../theme';
import {Tile} from './Card';
import type {IconName} from './glyphs';
import {List, type ListProps} from './List';
import {MenuRow} from './Row';

interface GroupRow {
  key: string;
  name: string;
  icon: IconName;
  /** a group that only this phone has */
  isOwn?: boolean;
}

interface GroupRowsProps<G extends GroupRow> extends Pick<ListProps<G>, 'empty'> {
  groups: readonly G[];
  onPress(group: G): void;
}

const ROW = 60;

/** The groups of a mesh, each of which leads to a page of its own. */
export const GroupRows = <G extends GroupRow>({groups, empty, onPress}: GroupRowsProps<G>) => (
  <List
    rows
    underTabBar
    items={groups}
    keyOf={({key}) => key}
    empty={empty}
    ListHeaderComponent={<View style={styles.top} />}
    draw={(group, index) => (
      <View
        style={group.isOwn && [styles.own, index === 0 && styles.first, index === groups.length - 1 && styles.last]}
      >
        <MenuRow start={<Tile icon={group.icon} />} label={group.name} minHeight={ROW} onPress={() => onPress(group)} />
      </View>
    )}
  />
);

const styles = StyleSheet.create({
  top: {height: margin.page},
  own: {backgroundColor: colors.rowMarked},
  // As the card that the rows share.
  first: {borderTopLeftRadius: radius.card, borderTopRightRadius: radius.card},
  last: {borderBottomLeftRadius: radius.card, borderBottomRightRadius: radius.card},
});
