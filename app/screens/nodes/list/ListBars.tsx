/*
 * Draws the two bars around a node list: a heading with a count, and a tick box for all rows with
 * a sign of progress. Neither keeps state; the list passes in what to show and gets the presses
 * back through callbacks.
 */
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {size, space} from '../../../shell/theme';
import {IconButton, MovingBar, Press, Text, TickBox} from '../../../shell/widgets';

interface HeaderProps {
  title: string;
  count: number;
  /** absent: nothing can be looked for */
  onRefresh?: () => void;
}

export const ListHeader = ({title, count, onRefresh}: HeaderProps) => (
  <View style={styles.bar}>
    <Text kind="strong" color="barText" role="heading">
      {title}
    </Text>
    <Text kind="count" color="barText" style={styles.grow}>
      {count}
    </Text>
    {onRefresh && <IconButton icon="refresh" label={t('Refresh')} color="barText" onPress={onRefresh} />}
  </View>
);

interface CheckAllProps {
  isTicked: boolean;
  onTickAll: () => void;
  /** absent: nothing can be looked for */
  onRefresh?: () => void;
  /**
   * Disables the refresh button but leaves it in place, whereas a missing `onRefresh` removes it.
   * Ticking all stays possible meanwhile.
   */
  isBusy: boolean;
  /**
   * Shows the moving bar and has no effect on the button.
   */
  refreshing: boolean;
}

/**
 * The label sits on the whole pressable area, so a press on the words ticks as well as one on the
 * box.
 */
export const CheckAllBar = ({isTicked, onTickAll, onRefresh, isBusy, refreshing}: CheckAllProps) => (
  <View style={styles.bar}>
    <Press role="checkbox" label={t('SelectAll')} aria-checked={isTicked} onPress={onTickAll} style={styles.all}>
      <View>
        <TickBox checked={isTicked} />
      </View>
      <Text kind="strong" style={styles.label}>
        {t('SelectAll')}
      </Text>
    </Press>
    <View style={styles.progress}>{refreshing && <MovingBar label={t('Refreshing')} />}</View>
    {onRefresh && <IconButton icon="refresh" label={t('Refresh')} disabled={isBusy} onPress={onRefresh} />}
  </View>
);

const styles = StyleSheet.create({
  bar: {flexDirection: 'row', alignItems: 'center', gap: space.s, minHeight: size.touch},
  all: {flexDirection: 'row', flexShrink: 1, alignItems: 'center', gap: space.m, paddingLeft: space.l},
  label: {flexShrink: 1},
  // The bar has its room also while it rests, so that the words stay as they are when it comes.
  progress: {flex: 1, minWidth: 50},
  grow: {flex: 1},
});
