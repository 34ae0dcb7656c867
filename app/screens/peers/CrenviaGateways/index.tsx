// The gateways of the current mesh: every phone and panel computer of the account is one.

import {useCallback, useEffect, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {connectedPeers, readPeers} from '../../../cloud/peers/connected';
import {HalvaneController} from '../../../cloud/peers/HalvaneController';
import {topicOfHouse} from '../../../cloud/peers/messages';
import {type PeerGateway, peerGatewaysOf, shortPeer} from '../../../common/busNodes';
import {t} from '../../../configs/t';
import {drawerButton, type InNavigator} from '../../../shell/drawer/drawerButton';
import {margin} from '../../../shell/theme';
import {List, Screen} from '../../../shell/widgets';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {LOG} from '../../../utils/log';
import {GatewayRow} from './GatewayRow';

/** Asks the node who belongs to the account and who is connected, and the gateways for their versions. */
function useSync() {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const [isSyncing, setSyncing] = useState(true);
  const isRunning = useRef(false);
  const sync = useCallback(async () => {
    if (isRunning.current) return;
    isRunning.current = true;
    setSyncing(true);
    try {
      await HalvaneController.textileAccountSync();
      const {textile} = getState();
      actions.textileAccountGet({needSave: textile.files.length > 0});
      const threadId = topicOfHouse({textile});
      void HalvaneController.getAppVersion({textileIpfsPeer: textile.ipfsPeer, threadId});
      await readPeers();
    } catch (failure) {
      LOG.extend('PEERS').warn('The connected peers cannot be read:', failure);
    } finally {
      isRunning.current = false;
      setSyncing(false);
    }
  }, [actions, getState]);
  useEffect(() => void sync(), [sync]);
  return {isSyncing, sync};
}

interface GatewaysProps {
  navigation: InNavigator & {navigate(route: 'CrenviaGateway', params: {data: PeerGateway}): void};
}

export const LayoutComponent = ({navigation}: GatewaysProps) => {
  const gateways = peerGatewaysOf(useSelector(({device}: RootState) => currentMesh(device)));
  const {ipfsPeer, peerConnecting, appOta} = useSelector(({textile}: RootState) => textile);
  // Who is connected stands outside the store; this number changes with it.
  useSelector(({device}: RootState) => device.gatewaysAvailableCount);
  const {isSyncing, sync} = useSync();
  const peers = connectedPeers();
  const refresh = {label: t('Refresh'), onPress: sync};

  return (
    <Screen title={t('Gateways')} left={drawerButton(navigation)} right={{...refresh, image: 'refresh'}}>
      <List
        rows
        underTabBar
        items={gateways}
        keyOf={({peer}) => peer}
        ListHeaderComponent={<View style={styles.top} />}
        refreshing={isSyncing && !!gateways.length}
        onRefresh={sync}
        hasRefreshButton
        loading={isSyncing ? t('Waiting data synced from gateway') : undefined}
        empty={{picture: 'man-add-mesh', title: `${t('Gateways')}: 0`, button: refresh}}
        draw={(gateway) => (
          <GatewayRow
            gateway={gateway}
            ownPeer={ipfsPeer}
            connecting={peerConnecting}
            addr={peers.find(({peer}) => peer === gateway.peer)?.addr}
            version={appOta.find((each) => each.shortPeer === shortPeer(gateway.peer))?.version}
            onPress={() => navigation.navigate('CrenviaGateway', {data: gateway})}
          />
        )}
      />
    </Screen>
  );
};

const styles = StyleSheet.create({top: {height: margin.page}});
