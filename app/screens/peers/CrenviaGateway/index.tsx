// One gateway: its buses, a switch that takes it out of use, and a new version of the app on it.

import {useRef, useState, useSyncExternalStore} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {isConnected} from '../../../cloud/peers/connected';
import {HalvaneController} from '../../../cloud/peers/HalvaneController';
import {topicOfHouse} from '../../../cloud/peers/messages';
import {type GatewayBus, type PeerGateway, peerGatewaysOf} from '../../../common/busNodes';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {colors, margin, radius, size, space} from '../../../shell/theme';
import {Button, Card, CardRows, MenuRow, MovingBar, Screen, Switch, Text, Tile} from '../../../shell/widgets';
import {ChoiceDialog} from '../../../shell/widgets/ChoiceDialog';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {observable} from '../../../utils/observable';
import {sleepMs} from '../../../utils/timing';
import {idlePorts, newBus} from './newBus';
import {sendPackage} from './upgrade';

/** ms that the gateway gets to put the package in its place */
const SETTLE = 2000;

/** until a gateway has the new version */
const UPGRADE = 120_000;

/** By peer; they go on when the page is left. */
const upgrades = observable<Record<string, 'sending' | 'sent' | undefined>>({});

function useUpgrade(peer: string) {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const upgrade = useSyncExternalStore(upgrades.subscribe, upgrades.get)[peer];
  /** Without a thread of the mesh nobody could tell the gateway what to do with a package. */
  const send = async (): Promise<boolean> => {
    if (topicOfHouse(getState())) {
      if (!(await sendPackage(peer, actions.toast))) return false;
      await sleepMs(SETTLE);
      const threadId = topicOfHouse(getState());
      const {ipfsPeer} = getState().textile;
      if (await HalvaneController.upgradeApp({gatewayPeer: peer, textileIpfsPeer: ipfsPeer, threadId})) return true;
    }
    actions.toast(t('NotConnect'));
    return false;
  };
  const start = async () => {
    if (upgrades.get()[peer] === 'sending') return;
    upgrades.set({[peer]: 'sending'});
    const isSent = await send().catch(() => false);
    upgrades.set({[peer]: isSent ? 'sent' : undefined});
    if (isSent) setTimeout(() => upgrades.get()[peer] === 'sent' && upgrades.set({[peer]: undefined}), UPGRADE);
  };
  return {upgrade, start};
}

const nobody: PeerGateway = {peer: '', name: '', buses: [], status: 1};

interface GatewayProps {
  navigation: {goBack(): void; navigate(route: 'CrenviaBus', params: {bus: GatewayBus; peer: string}): void};
  /** as it was in the list */
  route: {params: {data?: PeerGateway}};
}

export const LayoutComponent = ({navigation, route}: GatewayProps) => {
  const {data = nobody} = route.params;
  const {peer} = data;
  const actions = useActions();
  const mesh = useSelector(({device}: RootState) => currentMesh(device));
  const ownPeer = useSelector(({textile}: RootState) => textile.ipfsPeer);
  const {name, buses, status} = peerGatewaysOf(mesh).find((each) => each.peer === peer) ?? data;
  const {upgrade, start} = useUpgrade(peer);
  const [isChoosing, setChoosing] = useState(false);

  // One that is switched off may have buses, or be in reach again: it can always be switched on, and shows that it is.
  const wasOff = useRef(false);
  wasOff.current ||= !status;
  const canSwitch = peer !== ownPeer && (wasOff.current || (!isConnected(peer) && !buses.length));
  const open = (bus: GatewayBus) => navigation.navigate('CrenviaBus', {bus, peer});
  const add = (port: number) => {
    setChoosing(false);
    const bus = newBus(port);
    actions.saveGateway({peer, buses: [...buses, bus]});
    open(bus);
  };

  return (
    <Screen
      title={t('BusesOnGateway')}
      onBack={navigation.goBack}
      right={
        canSwitch ? (
          <Switch
            label={name || t('Gateway')}
            value={status > 0}
            onChange={(isOn) => actions.saveGateway({peer, status: isOn ? 1 : 0})}
          />
        ) : undefined
      }
    >
      <ScrollView contentContainerStyle={styles.page}>
        <Card style={styles.card}>
          <View style={styles.head}>
            <Tile picture="device-gateway" />
            <View style={styles.words}>
              <Text kind="second" color="soft">{`${t('GatewayName')}:`}</Text>
              <Text kind="name">{name}</Text>
            </View>
          </View>
          {upgrade === 'sent' ? (
            <View style={styles.upgrading}>
              <MovingBar kind="inSocket" width={32} />
              <Text kind="strong" color="warning" style={styles.words}>
                {t('UpgradingAutoWillCompleteIn2m')}
              </Text>
            </View>
          ) : (
            <Button kind="small" label={t('Upgrade')} busy={upgrade === 'sending'} onPress={start} />
          )}
        </Card>
        {!!buses.length && (
          <CardRows>
            {buses.map((bus) => (
              <MenuRow
                key={bus.port}
                start={<Tile icon="transit-connection-horizontal" />}
                label={`${bus.type}(${bus.port})`}
                minHeight={60}
                onPress={() => open(bus)}
              />
            ))}
          </CardRows>
        )}
        {buses.length < config.gatewayBusesLength && (
          <View style={styles.add}>
            <Button kind="smallOnWall" icon="plus" label={t('AddBus')} onPress={() => setChoosing(true)} />
          </View>
        )}
      </ScrollView>
      <ChoiceDialog
        visible={isChoosing}
        title={t('SelectOneBus')}
        onClose={() => setChoosing(false)}
        options={idlePorts(buses).map((port) => ({key: port, label: String(port)}))}
        onChoose={add}
      />
    </Screen>
  );
};

const styles = StyleSheet.create({
  page: {padding: margin.page, paddingBottom: size.tabBarRoom, gap: margin.between},
  card: {gap: space.m},
  head: {flexDirection: 'row', alignItems: 'center', gap: space.m},
  words: {flex: 1},
  upgrading: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: size.touch,
    padding: space.m,
    borderRadius: radius.row,
    backgroundColor: colors.socket,
  },
  add: {alignItems: 'flex-end'},
});
