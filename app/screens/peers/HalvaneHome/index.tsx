// The first page of every edition without cloud areas. It tells how many gateways there are and how many can be reached.

import {useEffect, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useSelector} from 'react-redux';
import {connectedPeers} from '../../../cloud/peers/connected';
import {gatewaysOn, gatewayWith, type PeerGateway, parseBusNodeAddress} from '../../../common/busNodes';
import type {MeshNode, ProgramList} from '../../../common/records';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {keepAwake} from '../../../platform/keepAwake';
import {drawerAround, drawerButton} from '../../../shell/drawer/drawerButton';
import {MovingBar} from '../../../shell/widgets';
import {isInUse} from '../../../store/device/mergeMeshes';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {BusHome} from '../home/BusHome';
import {radioCommands, wiredCommands} from '../home/busCommands';
import {useBuses} from '../home/useBuses';
import {type HomeProps, MeshHome} from './MeshHome';

/**
 * A scene without parts has no number unless the edition counts by place. `BusHome` then chooses
 * it on the page but sends nothing.
 */
const numberOf = ({b_program_parts: [part]}: ProgramList, index: number) =>
  config.hwGroupAddrEditOnly ? index : part?.m;

/** The buses of all gateways of an edition are of one kind. */
const isRadio = config.project === 'Dravel';
const commands = isRadio ? radioCommands : wiredCommands;

/** Tells why not everything can be reached. By itself: the search for gateways begins anew every few seconds. */
const LinkBar = ({isBusy}: {isBusy: boolean}) => {
  // Sending comes before connecting, and connecting before disconnected, for the colour as well as
  // for the label. The bar waits only when neither of the first two is going on.
  const isConnecting = useSelector(({textile}: RootState) => !!textile.peerConnecting);
  return (
    <View style={styles.bar}>
      <MovingBar
        color={isBusy ? 'okText' : isConnecting ? 'warning' : 'infoText'}
        waits={!isBusy && !isConnecting}
        label={t(isBusy ? 'SendingRequest' : isConnecting ? 'Connecting' : 'Disconnected')}
      />
    </View>
  );
};

/**
 * Lamps do not tell anything here; only their gateways can be missed. A press goes through
 * `useBuses`, which reports by `setBusy` and `missed`, and from these two the bar and the offline
 * lamps are drawn.
 */
const PeerHome = ({navigation}: HomeProps) => {
  const mesh = useSelector(({device}: RootState) => currentMesh(device));
  const available = useSelector(({device}: RootState) => device.gatewaysAvailableCount);
  const hasConfig = useSelector(({device}: RootState) => device.configDate > 0);
  const hasFiles = useSelector(({textile}: RootState) => textile.files.length > 0);
  // Counted anew only when the title is pressed, so it reads 0 until then.
  const [peers, setPeers] = useState(0);
  // A count and not a flag, since sendings can overlap: when two are under way and one ends, 1 is
  // left and the bar still says that it is sending.
  const [underWay, setUnderWay] = useState(0);
  /** peers of gateways that the last press did not reach */
  const [missed, setMissed] = useState<readonly string[]>([]);
  useEffect(() => keepAwake.activate('home'), []);

  const gateways = gatewaysOn(mesh);
  const setBusy = (isOne: boolean) => setUnderWay((count) => count + (isOne ? 1 : -1));
  const send = useBuses({
    gateways,
    commands,
    looksFirst: true,
    setBusy,
    // Adds to the newest list and not to that of this render, so two gateways missed in quick
    // succession are both kept.
    missed: ({peer}: PeerGateway) => setMissed((before) => [...before, peer]),
  });
  // A lamp is away when no gateway of this mesh is found for its address, or when its gateway
  // missed the last press.
  const isAway = ({a}: MeshNode) => {
    const gateway = gatewayWith(gateways, parseBusNodeAddress(a)?.p ?? '');
    return !gateway || missed.includes(gateway.peer);
  };
  const hasData = hasFiles || !!gateways.length || config.isIotDevice;
  // All of these together: the edition has gateways to wait for, no configuration has come yet,
  // and there is a mesh that is not in use. The hint then stands where the lamps would be.
  const isWaiting = !config.isIotDevice && !hasConfig && !!mesh && !isInUse(mesh);
  const isBusy = underWay > 0;
  // With 1 of 2 gateways available the bar stays even when nothing is sent; with 2 of 2 it shows
  // only while something is under way.
  const hasBar = !config.isIotDevice && (isBusy || available < gateways.length);
  // Inside a drawer the button appears once there is something to show. Before that this is false,
  // which becomes undefined below, so the title bar has no left button.
  const left = drawerAround(navigation)
    ? hasData && drawerButton(navigation)
    : {image: 'cog-outline' as const, label: t('Setting'), onPress: () => navigation.navigate('MeshSetting')};

  return (
    <BusHome
      title={`${peers}@${t('Gateway')}${available}/${gateways.length}`}
      onTitle={() => setPeers(connectedPeers().length)}
      left={left || undefined}
      send={(command, meant) => {
        // Cleared before sending, so that the list holds the misses of this press alone. The other
        // way round, a miss reported at once would be wiped out.
        setMissed([]);
        send(command, meant);
      }}
      stateOf={(lamp) => (isAway(lamp) ? 'offline' : undefined)}
      numberOf={numberOf}
      hasSlider={!config.isIotDevice}
      levelOn={isRadio ? undefined : 100}
      toGateways={() => navigation.navigate('CrenviaGateways')}
      notices={hasBar && <LinkBar isBusy={isBusy} />}
      hint={isWaiting ? t('Waiting data synced from gateway') : undefined}
    />
  );
};

/**
 * Chosen once when the module loads. The component stays the same from render to render, so
 * neither home loses its state.
 */
export const LayoutComponent = config.ipfsBackend ? PeerHome : MeshHome;

/**
 * The bar lies over the page without moving it, and touches go through to what is below.
 */
const styles = StyleSheet.create({
  bar: {position: 'absolute', top: 4, left: 0, right: 0, alignItems: 'center', pointerEvents: 'none'},
});
