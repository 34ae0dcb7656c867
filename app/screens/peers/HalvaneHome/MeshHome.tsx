// The same home where there is an account, and lamps that the phone reaches itself.

import {useEffect, useState} from 'react';
import {useSelector, useStore} from 'react-redux';
import {isValid, nodesOf} from '../../../common/nodeStatus';
import {isKnownOffline, isKnownOn} from '../../../common/onlineQueries';
import type {ProgramList} from '../../../common/records';
import {t} from '../../../configs/t';
import {ordersOf} from '../../../mesh/orders';
import {keepAwake} from '../../../platform/keepAwake';
import type {InNavigator} from '../../../shell/drawer/drawerButton';
import {useWatchedLamps} from '../../../shell/useLamps';
import {Screen} from '../../../shell/widgets';
import {StateLine} from '../../../shell/widgets/StateLine';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {EmptyHome, useCloudData, useUnfinishedChanges} from '../../home';
import {createControl} from '../../scenes';
import {BusHome} from '../home/BusHome';
import type {LampCommand} from '../home/busCommands';

/**
 * Shared with the page for gateways, so one navigator can open either home. The routes are those
 * that the two pages and `EmptyHome` lead to.
 */
export interface HomeProps {
  navigation: InNavigator & {navigate(route: 'MeshSetting' | 'TabNodes' | 'CrenviaGateways'): void};
}

/** By then strings have answered, or the user reads which one has not. */
const WISHED_MS = 4000;
/**
 * One shared map that stands for "no wish". It is compared by identity, so a new empty map in its
 * place would start the timer below for nothing.
 */
const nobody: ReadonlyMap<number, boolean> = new Map();

/** Whether strings, by address, are to be on: a press shows at once, and for as long as it waits for a link. */
function useWished(isAwaited: () => boolean) {
  const [wished, setWished] = useState(nobody);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it reads the store alone
  useEffect(() => {
    // No wish, no timer. Since the effect hangs on `wished`, each new press starts the 4 seconds
    // afresh.
    if (wished === nobody) return undefined;
    // An interval and not a single timeout, because a link may take longer: an order still awaited
    // after 4 seconds keeps its wish, which is looked at again after 8, 12 and so on.
    const timer = setInterval(() => isAwaited() || setWished(nobody), WISHED_MS);
    return () => clearInterval(timer);
  }, [wished]);
  return [wished, setWished] as const;
}

/**
 * Turns the commands of `BusHome` into calls of one control. Scenes do not come through `send`: as
 * `playProgram` is given, `BusHome` calls that and sends no scene number.
 */
function createHome(getState: () => RootState) {
  const control = createControl(getState);
  return {
    send(command: LampCommand): void {
      if (command.name === 'changePower') control.changePower(command.value === 1);
      else if (command.name === 'changeBrightness') control.changeBrightness(command.value);
    },
    /** A lamp that is chosen shows its part alone. */
    playProgram({b_program_parts: parts, ...scene}: ProgramList): Promise<void> {
      // The choice is read from the store at the moment of the press. With lamp 2 chosen, a scene
      // for lamps 1, 2 and 3 is played with the part of lamp 2 alone; with none chosen, all parts
      // go out.
      const {nodeSelected: node} = getState().device;
      return control.playProgram({...scene, b_program_parts: node ? parts.filter(({a}) => a === node.a) : parts});
    },
  };
}

export const MeshHome = ({navigation}: HomeProps) => {
  const {getState} = useStore<RootState>();
  const mesh = useSelector(({device}: RootState) => currentMesh(device));
  const isConnected = useSelector(({device}: RootState) => device.connected);
  const online = useSelector(({device}: RootState) => device.meshOnline);
  const cloud = useCloudData();
  useUnfinishedChanges();
  useWatchedLamps(false);
  // The module is looked up at each tick, as it can come or change while a wish stands. Without a
  // module nothing counts as awaited, and the wish ends at the next tick.
  const [wished, setWished] = useWished(() => {
    const {meshModule} = getState().device;
    return !!meshModule && ordersOf(meshModule).isAwaited();
  });
  // Made once and kept for as long as the page lives, so all presses go through the same control.
  const [home] = useState(() => createHome(getState));
  useEffect(() => keepAwake.activate('home'), []);

  // Comes after all hooks, because React needs the same ones in every render, whether there are
  // lamps or not.
  if (!mesh || !nodesOf(mesh).some(isValid)) {
    return (
      <Screen name={t('Dimming')}>
        <EmptyHome {...{cloud, navigation}} />
      </Screen>
    );
  }
  return (
    <BusHome
      title={mesh.c_client_config.name}
      left={{image: 'cog-outline', label: t('Setting'), onPress: () => navigation.navigate('MeshSetting')}}
      send={(command, {node, members}) => {
        home.send(command);
        // A change of brightness leaves the wishes of an earlier press as they are.
        if (command.name !== 'changePower') return;
        // Takes the place of the former wishes. OFF for a group of strings 1 and 2 gives 1: false
        // and 2: false, and string 3 is again drawn by what it has told.
        setWished(new Map((node ? [node] : members).map(({a}) => [a, command.value === 1])));
      }}
      playProgram={(scene) => {
        // A scene may light some lamps and put out others, so each part says by its own `o` what
        // is wished of its lamp.
        setWished(new Map(scene.b_program_parts.map(({a, o}) => [a, o === 1])));
        return home.playProgram(scene);
      }}
      hasSlider
      stateOf={(lamp) => {
        // The order decides: a lamp known to be offline is drawn so whatever was pressed, then
        // comes the wish, then what the lamp has told. Where none of them knows, undefined leaves
        // it to `BusHome`.
        const entry = online.find(({macAddress}) => macAddress === lamp.m);
        if (isKnownOffline(entry)) return 'offline';
        const isOn = wished.get(lamp.a) ?? isKnownOn(lamp, entry);
        return isOn === undefined ? undefined : isOn ? 'on' : 'off';
      }}
      notices={<StateLine text={!isConnected && t('Connecting')} />}
    />
  );
};
