/*
 * Shows the two buttons for a selection of devices, one that ticks or clears all and one that
 * deletes, and leaves every decision to its owner.
 */
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {margin, size, space} from '../../../shell/theme';
import {Button, useLying} from '../../../shell/widgets';

interface SelectionBarProps {
  areAllTicked: boolean;
  onTickAll(): void;
  onDelete(): void;
}

/**
 * The hook stands first in its condition, so it runs on each render, as hooks must. Room for the
 * tab bar is left only when not lying.
 */
export const SelectionBar = ({areAllTicked, onTickAll, onDelete}: SelectionBarProps) => (
  <View style={[styles.bar, !useLying() && styles.aboveTabBar]}>
    <Button kind="smallOnWall" label={t(areAllTicked ? 'Clear' : 'SelectAll')} onPress={onTickAll} />
    <Button label={t('Delete')} onPress={onDelete} />
  </View>
);

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.m,
    paddingHorizontal: margin.page,
    paddingTop: space.s,
  },
  aboveTabBar: {paddingBottom: size.tabBarRoom},
});
