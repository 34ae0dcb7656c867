// Who is in the current mesh, and in which groups.

import {useEffect, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {shallowEqual, useSelector} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {colors, margin, radius, space} from '../../../shell/theme';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {BluetoothOff, Press, Screen, Text} from '../../../shell/widgets';
import {StateLine} from '../../../shell/widgets/StateLine';
import type {RootState} from '../../../store/rootReducer';
import type {MeshNodeListProps} from '../../nodes';
import {MeshSettingScene} from '../../scenes';
import {BusSetting, type BusSettingProps} from './BusSetting';
import {MeshSettingGroup} from './MeshSettingGroup';
import {MeshSettingNode} from './MeshSettingNode';

/** What the user may do with the devices that were looked for, else whether the phone is in the mesh. */
function stateOf({device, deviceUI}: RootState): {text: string | false; waits?: boolean} {
  // The order decides: when both flags are set, "Remove" is shown. Only when neither is set does
  // the connection count, and then a connected phone gives text false.
  if (deviceUI.meshClaimRefreshed) return {text: t('Remove'), waits: true};
  if (deviceUI.meshUnclaimRefreshed) return {text: t('Claim'), waits: true};
  return {text: !device.connected && t('Connecting')};
}

/**
 * The keys serve three ends: they name the tab in the state, are the keys of its translated title,
 * and give by their order the order on the page.
 */
const tabs = {Device: MeshSettingNode, Group: MeshSettingGroup, Scene: MeshSettingScene} as const;

/**
 * The navigation object is passed on to the tabs, to BusSetting and to useHiddenTabBar, so its
 * type must meet the needs of each of them.
 */
interface MeshSettingProps {
  navigation: NonNullable<MeshNodeListProps['navigation']> &
    Parameters<typeof useHiddenTabBar>[0] &
    BusSettingProps['navigation'] & {goBack(): void};
}

export const LayoutComponent = ({navigation}: MeshSettingProps) => {
  const actions = useActions();
  const isBluetoothOn = useSelector(({device}: RootState) => device.bluetoothEnabled);
  // stateOf gives a new object each time; shallowEqual compares text and waits, so that an equal
  // state causes no redraw.
  const state = useSelector(stateOf, shallowEqual);
  const [chosen, choose] = useState<keyof typeof tabs>('Device');
  // Two lists share the window.
  useHiddenTabBar(navigation);
  // The effect does nothing on entry. Its cleanup sets the config status to false when the page
  // goes, whichever tab was open.
  useEffect(() => () => actions.setMeshConfigStatus(false), [actions]);
  // This return must stay below all the hooks, since React needs the same hooks in each render.
  // The page itself stays mounted while Bluetooth is off, so the chosen tab is still chosen when
  // it comes back.
  if (!isBluetoothOn) return <BluetoothOff title={t('Setting')} onBack={navigation.goBack} />;
  // JSX takes a lower-case name for a built-in element, hence the capital. Another tab is another
  // component, so a switch unmounts the old one and its local state is lost.
  const Tab = tabs[chosen];
  return (
    <Screen title={t('Setting')} onBack={navigation.goBack}>
      {config.ipfsBackend ? (
        <BusSetting navigation={navigation} />
      ) : (
        <>
          <StateLine {...state} />
          <View role="tablist" style={styles.tabs}>
            {(Object.keys(tabs) as (keyof typeof tabs)[]).map((name) => (
              <Press
                key={name}
                role="tab"
                label={t(name)}
                aria-selected={name === chosen}
                onPress={() => choose(name)}
                style={[styles.tab, name === chosen && styles.chosen]}
              >
                <Text kind="strong" color={name === chosen ? 'surface' : 'ink'} align="center">
                  {t(name)}
                </Text>
              </Press>
            ))}
          </View>
          <Tab navigation={navigation} />
        </>
      )}
    </Screen>
  );
};

const styles = StyleSheet.create({
  tabs: {flexDirection: 'row', flexWrap: 'wrap', gap: space.s, padding: margin.page},
  tab: {flexGrow: 1, paddingHorizontal: space.m, borderRadius: radius.pill, backgroundColor: colors.surface},
  chosen: {backgroundColor: colors.ink},
});
