// The pages of groups and of single lights by themselves, in place of the home that will hold them: open the development
// build with "?pages".

import {useEffect, useRef, useState} from 'react';
import {View} from 'react-native';
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../app/cloud/actions';
import {t} from '../app/configs/t';
import {GroupsPage} from '../app/screens/home/groups';
import {LightsPage, type LightsPageHandle} from '../app/screens/home/lights';
import {provideScreens, type ScreenProps} from '../app/shell/routeTable';
import {Button, OpenBlueTooth, Screen} from '../app/shell/widgets';
import {cloudFlags} from '../app/store/cloudFlags';
import type {RootState} from '../app/store/rootReducer';

/**
 * Shows the page of groups or that of single lights, switched by two buttons. `refresh` fills the
 * store in a chain, where each request starts the next from its success callback: devices, then
 * the settings of the mesh, then groups. Both pages wait for `gotDataFromServer` and then stay
 * mounted side by side, the one not chosen hidden by its style, so switching keeps their state.
 */
const Pages = ({navigation}: ScreenProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const isBluetoothOn = useSelector(({device}: RootState) => device.bluetoothEnabled);
  const isReady = useSelector(({device}: RootState) => device.gotDataFromServer);
  const [isGroups, setGroups] = useState(false);
  const lights = useRef<LightsPageHandle>(null);

  const refresh = () => {
    // Called without a cloud login, after the last request and after one that is rejected, so a
    // failed load still lets the pages appear.
    const end = () => actions.saveGotDataFromServer(true);
    const {isCloudLogin} = cloudFlags(getState());
    actions.saveIsCloudLogin(isCloudLogin);
    if (!isCloudLogin) return end();
    // Takes the state anew when it runs: `ndata` and `current` read at the start of `refresh`
    // would be those from before the devices came.
    const readMesh = () => {
      const {ndata, current} = getState().device;
      const readGroups = () => actions.updateDisGroup({}, {}, end, end);
      actions.getDevConfig({meshCloudId: ndata[current]?.cloudId, resolved: readGroups, rejected: end});
    };
    actions.updateDevices({resolved: () => setTimeout(readMesh, 100), rejected: end});
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: once
  useEffect(refresh, []);

  // Stands below the hooks, since React needs the same hooks in each render.
  if (!isBluetoothOn) return <OpenBlueTooth />;
  return (
    <Screen>
      <View style={{flexDirection: 'row'}}>
        <Button kind="plain" label={t('GroupC')} onPress={() => setGroups(true)} />
        <Button kind="plain" label={t('SingleC')} onPress={() => setGroups(false)} />
      </View>
      {isReady && (
        <View style={{flex: 1, paddingBottom: 70}}>
          <View style={{flex: 1, display: isGroups ? 'flex' : 'none'}}>
            <GroupsPage navigation={navigation} onRefresh={refresh} isShown={isGroups} />
          </View>
          <View style={{flex: 1, display: isGroups ? 'none' : 'flex'}}>
            <LightsPage ref={lights} navigation={navigation} isShown={!isGroups} />
          </View>
        </View>
      )}
    </Screen>
  );
};

provideScreens({Vorenta: {LayoutComponent: Pages}});
