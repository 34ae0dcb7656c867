// What goes out to a single light, and what the phone notes of it afterwards.

import type {Actions} from '../../../cloud/actions';
import {VorentaController} from '../../../cloud/vorenta';
import {noteLamp} from '../../../cloud/vorenta/lights';
import {goesByCloud} from '../../../cloud/vorenta/roadChoice';
import {getGroupOfNode} from '../../../common/groupQueries';
import {type LightState, nodeWith} from '../../../common/lightState';
import {isKnownOffline, isKnownOn} from '../../../common/onlineQueries';
import type {MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {untilDriver} from '../../../runtime/untilDriver';
import {cloudFlags} from '../../../store/cloudFlags';
import {cancelPending, pendingLights} from '../../../store/device/debounce';
import type {RootState} from '../../../store/rootReducer';
import {say} from '../../../utils/say';
import {answerTo} from '../shared/answer';
import {type HomeState, homeState} from '../shared/homeState';
import type {Errand, Wishes} from '../shared/wishes';
import {keepSettings} from './keepSettings';

const {changeNodeBrightness, changeNodePower, tryChangeNodeCIfNeeded} = VorentaController;

export interface LightsContext {
  getState(): RootState;
  actions: Actions;
  wishes: Wishes<LightState>;
  /** the light's record as the page has it, by MAC */
  find(mac: string): MeshNode | undefined;
  /** The store knows the lights of the current mesh only; the list on the page may hold others. */
  mirror(light: MeshNode): void;
}

export interface Manner {
  /** the store takes the answer over without delay */
  isShownAtOnce?: boolean;
  /** how the light is set then becomes its configuration */
  isKept?: boolean;
}

/** Gives the light with its channels, after asking the lamp for them where they are not known yet. */
export function complete({getState, actions}: LightsContext, node: MeshNode, mayBeUnknown = false) {
  const home = homeState(getState());
  return tryChangeNodeCIfNeeded({...home, actions, node, group: getGroupOfNode({...home, node}), mayBeUnknown});
}

/** Nothing goes to a lamp that is off: it shall not shine because its level was set. */
async function record(
  actions: Actions,
  {isCloudLogin, isCloudCtrl}: HomeState,
  node: MeshNode,
): Promise<true | string> {
  say('CurrentPowerIsOff', {about: node.n});
  if (!isCloudCtrl) {
    noteLamp({node, actions, isCloudLogin});
    return true;
  }
  const update = async (callbacks: object) => {
    actions.updateOneNode({node, isCloud: !!node.id, ...callbacks});
    return true;
  };
  const result = await answerTo(update, {name: node.n, isByCloud: true, connected: true});
  // What it was told before it went off may still wait for the store, and would undo this.
  if (result === true) cancelPending(pendingLights, Number(node.id));
  return result;
}

async function tell(
  actions: Actions,
  home: HomeState,
  node: ReturnType<typeof nodeWith>,
  {isSwitched, isShownAtOnce}: Manner & {isSwitched: boolean},
): Promise<true | string> {
  const {connected} = home;
  const isByCloud = goesByCloud(home, node);
  const delay = isShownAtOnce ? {} : {actionDelayMsInRedux: config.actionDelayMsInRedux};
  const command = isSwitched ? changeNodePower : changeNodeBrightness;
  const result = await answerTo((callbacks) => command({...home, actions, node, ...delay, ...callbacks}), {
    name: node.n,
    isByCloud,
    connected,
  });
  if (isSwitched && node.o && node.l === 0) say('CurrentBrightnessIs0', {about: node.n});
  if (result !== true) return result;
  // Of a lamp in the mesh the phone has noted what it said itself. One that the server does not hear has hardly obeyed.
  const isSilent = isKnownOffline(home.meshOnline.find(({macAddress}) => macAddress === node.m));
  if (isSwitched && isByCloud && !isSilent) actions.addMeshNodesOnline([{macAddress: node.m, isOn: !!node.o}]);
  return true;
}

export const commandTo =
  (context: LightsContext, mac: string, {isShownAtOnce, isKept}: Manner): Errand<LightState>['send'] =>
  async ({transitionMs: _, ...changes}, asked, isNewest) => {
    const {getState, actions, find, mirror} = context;
    if (!cloudFlags(getState()).isCloudCtrl) await untilDriver(getState);
    const light = find(mac);
    const known = light && (await complete(context, light, isKept));
    if (!known) return '';
    if (!isNewest()) return true;
    const home = homeState(getState());
    const online = home.meshOnline.find(({macAddress}) => macAddress === mac);
    const node = nodeWith(known, {...asked, isOn: asked.isOn ?? isKnownOn(known, online) ?? true});
    const isSwitched = changes.isOn !== undefined;

    let result: true | string = true;
    if (Object.keys(changes).length) {
      result = await (isSwitched || node.o
        ? tell(actions, home, node, {isSwitched, isShownAtOnce})
        : record(actions, home, node));
    }
    if (result === true && isKept) result = await keepSettings(actions, home, node);
    if (result === true) mirror(node);
    return result;
  };
