// What goes out to a single light, and what the phone notes of it afterwards.

import type {Actions} from '../../../cloud/actions';
import {VorentaController} from '../../../cloud/vorenta';
import {noteLamp} from '../../../cloud/vorenta/lights';
import {goesByCloud} from '../../../cloud/vorenta/roadChoice';
import {getGroupOfNode} from '../../../common/groupQueries';
import {type LightState, nodeWith, stateOfNode} from '../../../common/lightState';
import {isKnownOn} from '../../../common/onlineQueries';
import type {MeshNode} from '../../../common/records';
import {untilDriver} from '../../../runtime/untilDriver';
import {cloudFlags} from '../../../store/cloudFlags';
import {lampsToldSince} from '../../../store/device/toldSince';
import type {RootState} from '../../../store/rootReducer';
import {say} from '../../../utils/say';
import {sleepMs} from '../../../utils/timing';
import {answerTo, type Target} from '../shared/answer';
import {type HomeState, homeState, REPORT_MS} from '../shared/homeState';
import type {Errand, Wishes} from '../shared/wishes';
import {keepSettings} from './keepSettings';

const {changeNodeBrightness, changeNodePower, getLightList, tryChangeNodeCIfNeeded} = VorentaController;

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
  {o: _, ...node}: ReturnType<typeof nodeWith>,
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
  return answerTo(update, {name: node.n, isByCloud: true, connected: true});
}

const onlineOf = (mac: string, {device}: RootState) => device.meshOnline.find(({macAddress}) => macAddress === mac);

/** Asks the server how the lamp is. */
async function readLight({getState, actions, mirror}: LightsContext, mac: string): Promise<MeshNode | undefined> {
  const {device: then} = getState();
  let isOld = false;
  const toldSince = () => {
    const isTold = lampsToldSince(then, getState().device);
    isOld = isTold(mac);
    return isTold;
  };
  const light = (await getLightList({actions, searchWord: mac, toldSince})).find(({m}) => m === mac);
  if (light && !isOld) mirror(light);
  return light;
}

/** A command that the server has agreed to shows in a report soon after. Without one nobody knows what came of it. */
export function confirm(context: LightsContext, mac: string): void {
  if (onlineOf(mac, context.getState())?.isUnconfirmed) readLight(context, mac).catch(() => undefined);
}

const targetOf = (context: LightsContext, node: ReturnType<typeof nodeWith>): Target => ({
  wanted: stateOfNode(node, !!node.o),
  now() {
    const light = context.find(node.m);
    return light && stateOfNode(light, onlineOf(node.m, context.getState())?.isOn);
  },
  read: () => readLight(context, node.m),
});

async function tell(
  context: LightsContext,
  home: HomeState,
  node: ReturnType<typeof nodeWith>,
  isSwitched: boolean,
): Promise<true | string> {
  const {connected} = home;
  const {actions} = context;
  const isByCloud = goesByCloud(home, node);
  const command = isSwitched ? changeNodePower : changeNodeBrightness;
  const result = await answerTo((callbacks) => command({...home, actions, node, ...callbacks}), {
    name: node.n,
    isByCloud,
    connected,
    ...(isByCloud && {target: targetOf(context, node)}),
  });
  if (isSwitched && node.o && node.l === 0) say('CurrentBrightnessIs0', {about: node.n});
  return result;
}

export const commandTo =
  (context: LightsContext, mac: string, {isKept}: Manner): Errand<LightState>['send'] =>
  async ({transitionMs: _, ...changes}, asked, isNewest) => {
    const {getState, actions, find, mirror} = context;
    if (!cloudFlags(getState()).isCloudCtrl) await untilDriver(getState);
    const light = find(mac);
    const known = light && (await complete(context, light, isKept));
    if (!known) return '';
    if (!isNewest()) return true;
    const home = homeState(getState());
    const isKnownToShine = () => isKnownOn(known, onlineOf(mac, getState())) ?? true;
    const node = nodeWith(known, {...asked, isOn: asked.isOn ?? isKnownToShine()});
    const isSwitched = changes.isOn !== undefined;

    let result: true | string = true;
    if (Object.keys(changes).length) {
      const isTold = isSwitched || !!node.o;
      result = await (isTold ? tell(context, home, node, isSwitched) : record(actions, home, node));
      // Somebody else may have switched it on just before.
      if (result === true && !isTold && home.isCloudCtrl) {
        await sleepMs(REPORT_MS);
        if (!isKnownToShine()) await readLight(context, mac).catch(() => undefined);
      }
      if (result === true && !isTold && isKnownToShine()) result = await tell(context, home, {...node, o: 1}, false);
    }
    if (result === true && isKept) result = await keepSettings(actions, home, node);
    // Of lamps in the open network the store knows what was said meanwhile.
    const stored = isKept ? undefined : homeState(getState()).meshFetched.find(({m}) => m === mac);
    if (result === true) mirror(stored ?? node);
    return result;
  };
