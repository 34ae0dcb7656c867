/*
 * Draws a fixed menu whose rows each lead to another page through the navigation that the caller
 * hands in. The rows come from one table, and the Route type binds that table to what navigate
 * accepts, so a further page needs an entry in both.
 */
import {ScrollView, StyleSheet} from 'react-native';
import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {margin} from '../../../shell/theme';
import {CardRows, type IconName, MenuRow, Tile} from '../../../shell/widgets';

type Route = 'CrenviaGateways' | 'CrenviaGroups' | 'IpfsRelaysManual';

/**
 * The order here is the order on the screen. The route also serves as the React key, so no route
 * may appear twice.
 */
const pages: {route: Route; key: TextKey; icon: IconName}[] = [
  {route: 'CrenviaGateways', key: 'Gateways', icon: 'router-wireless'},
  {route: 'CrenviaGroups', key: 'Groups', icon: 'lightbulb-outline'},
  {route: 'IpfsRelaysManual', key: 'IpfsSetting', icon: 'server'},
];

export interface BusSettingProps {
  navigation: {navigate(route: Route): void};
}

/** Lamps on buses are neither claimed nor released: they come and go with the buses of their gateways. */
export const BusSetting = ({navigation}: BusSettingProps) => (
  <ScrollView contentContainerStyle={styles.page}>
    <CardRows>
      {pages.map(({route, key, icon}) => (
        <MenuRow
          key={route}
          start={<Tile icon={icon} />}
          label={t(key)}
          minHeight={60}
          onPress={() => navigation.navigate(route)}
        />
      ))}
    </CardRows>
  </ScrollView>
);

const styles = StyleSheet.create({page: {padding: margin.page}});
