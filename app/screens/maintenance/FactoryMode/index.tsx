// Devices that come from the factory: how many bulbs they have, how they are built, and their firmware. The phone is in
// their mesh meanwhile, and goes back to the user's own at the end.

import {useEffect, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {t} from '../../../configs/t';
import {MeshWaiting} from '../../../shell/MeshWaiting';
import {margin, size} from '../../../shell/theme';
import {BluetoothOff, Button, Icon, ListFrame, Screen} from '../../../shell/widgets';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {say} from '../../../utils/say';
import {MeshNodeList, type MeshNodeListInstance, type MeshNodeListProps} from '../../nodes';

export interface FactoryModeProps {
  navigation: NonNullable<MeshNodeListProps['navigation']> & {
    goBack(): void;
    /**
     * `isClaimed: false` makes the version page list what a scan has found, as these devices are
     * not members of the user's mesh.
     */
    navigate(route: 'DeviceVersionUpdate', parameters: {isClaimed: false}): void;
  };
}

/**
 * The state of the phone picks what is drawn: without Bluetooth a page that says so, without a
 * driver a waiting sign, otherwise the node list. The foot offers the version page when connected,
 * and connecting to the factory mesh when not.
 */
export const LayoutComponent = ({navigation}: FactoryModeProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const isBluetoothOn = useSelector(({device}: RootState) => device.bluetoothEnabled);
  const isConnected = useSelector(({device}: RootState) => device.connected);
  // The module alone is not enough; its service has to be connected too before the list is drawn.
  const hasDriver = useSelector(({device}: RootState) => !!device.meshModule && device.meshModuleServiceConnected);
  const list = useRef<MeshNodeListInstance>(undefined);
  // Does nothing while there is no list, for instance as long as the driver is missing.
  const refresh = () => void list.current?.refreshMeshNodes();
  /** To any device of the user's mesh, or of the one that devices are in when they leave the factory. */
  const [reconnect] = useState(() => ({isUser}: {isUser: boolean}) => {
    // Read at the time of the call, so leaving the page goes back to the mesh that is current
    // then. The function itself is made once, in `useState`, and keeps its identity; a new one at
    // each drawing would run the cleanup below while the page is still open.
    const {user_mesh_name, user_mesh_pwd, agent_mesh_name, agent_mesh_pwd} =
      currentMesh(getState().device)?.c_client_config ?? {};
    say('Connecting');
    actions.setMeshConfigStatus(false);
    // Must come before `setReconnect`, so that the wanted mesh is in the store when the
    // reconnecting is asked for.
    actions.setAutoConnectParams({
      meshName: isUser ? user_mesh_name : agent_mesh_name,
      meshPwd: isUser ? user_mesh_pwd : agent_mesh_pwd,
      mac: null,
    });
    actions.setReconnect(true);
  });
  // Has no work on opening, just the cleanup: however the page is left, the phone is sent back to
  // the user's mesh.
  useEffect(() => () => reconnect({isUser: true}), [reconnect]);
  // Matches the conditions under which the list is drawn.
  const isListed = isBluetoothOn && hasDriver;
  useEffect(() => {
    // Effects run after the drawing, so the list can be there by now. When Bluetooth or the driver
    // goes and returns, the list is made anew, and the change of `isListed` fills it again.
    if (isListed) void list.current?.refreshMeshNodes();
  }, [isListed]);

  if (!isBluetoothOn) return <BluetoothOff title={t('FactoryMode')} onBack={navigation.goBack} />;
  return (
    <Screen
      title={t('FactoryMode')}
      onBack={navigation.goBack}
      right={{image: 'refresh', label: t('Refresh'), onPress: refresh}}
    >
      <ListFrame
        foot={
          <View style={styles.button}>
            {isConnected ? (
              <Button
                wide
                label={t('DeviceVersionUpdate')}
                onPress={() => navigation.navigate('DeviceVersionUpdate', {isClaimed: false})}
              />
            ) : (
              <Button wide label={t('StopScanToConnect')} onPress={() => reconnect({isUser: false})} />
            )}
          </View>
        }
      >
        {hasDriver ? (
          <MeshNodeList
            refThis={(made) => {
              list.current = made;
            }}
            navigation={navigation}
            noCheckBox
            isHeaderRefreshable={false}
            showBulbsNumber
            iconEditNodeAttr={<Icon name="pencil-outline" />}
          />
        ) : (
          <MeshWaiting />
        )}
      </ListFrame>
    </Screen>
  );
};

const styles = StyleSheet.create({
  button: {padding: margin.page, paddingBottom: size.tabBarRoom},
});
