/*
 * Draws one network as a row that can be pressed, with its title, an id, and a badge and footer
 * where there are any. The title comes from the network's name, or from `product_id` when there is
 * no `c_client_config`.
 */
import {StyleSheet, View} from 'react-native';
import type {MeshConfig} from '../../../common/records';
import {colors, space} from '../../../shell/theme';
import {Press, Text} from '../../../shell/widgets';
import {subString} from '../../../utils/displayWidth';

/** Fields that servers of earlier versions sent. */
export type ListedNetwork = Partial<MeshConfig> & {
  product_id?: string;
  active?: {status?: number};
  status?: string | number;
};

/** Widths in Latin letters. */
export const titleOf = ({c_client_config, product_id = ''}: ListedNetwork): string =>
  c_client_config ? subString(c_client_config.name ?? '', 30, true) : subString(product_id, 20, true);

/**
 * The place in this array is the status number: 0 is offline and 1 is online, so the order must
 * stay.
 */
const badges = [
  {text: '离线', look: 'offline'},
  {text: '在线', look: 'online'},
] as const;

interface DeviceRowProps {
  data: ListedNetwork;
  onPress: (data: ListedNetwork) => void;
  footer?: string;
}

export const DeviceRow = ({data, onPress, footer}: DeviceRowProps) => {
  const title = titleOf(data);
  // Without an id the bare `id2: ` remains, so the row keeps its second line.
  const id = `id2: ${data.c_client_attribute?.fpga_id ?? ''}`;
  // A missing status becomes -1, which no array entry has, so `badge` is undefined and none is
  // drawn. A status of 2 ends the same way.
  const badge = badges[data.active?.status ?? -1];
  // `filter(Boolean)` leaves out a missing badge or footer, which would otherwise put stray commas
  // into the label.
  return (
    <Press
      label={[title, badge?.text, id, footer].filter(Boolean).join(', ')}
      onPress={() => onPress(data)}
      style={styles.row}
    >
      <View style={styles.words}>
        <View style={styles.title}>
          <Text kind="name" numberOfLines={1}>
            {title}
          </Text>
          {badge && (
            <Text kind="model" color="white" style={[styles.badge, styles[badge.look]]}>
              {badge.text}
            </Text>
          )}
        </View>
        <Text kind="model" color="soft">
          {id}
        </Text>
      </View>
      {!!footer && (
        <Text kind="model" color="soft">
          {footer}
        </Text>
      )}
    </Press>
  );
};

const styles = StyleSheet.create({
  row: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-start',
    gap: space.m,
    paddingHorizontal: space.l,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.line,
    backgroundColor: colors.surface,
  },
  words: {flex: 1},
  title: {flexDirection: 'row', alignItems: 'center', gap: space.s},
  badge: {paddingHorizontal: 6, borderRadius: 8},
  offline: {backgroundColor: colors.soft},
  online: {backgroundColor: colors.okText},
});
