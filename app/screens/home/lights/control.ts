// What happens to a single light when its row or its dialog is used.

import type {Actions} from '../../../cloud/actions';
import {VorentaController} from '../../../cloud/vorenta';
import {goesByCloud} from '../../../cloud/vorenta/roadChoice';
import {getGroupOfNode} from '../../../common/groupQueries';
import {type LightState, nodeWith} from '../../../common/lightState';
import {denyBlink} from '../../../common/nodeKinds';
import type {MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import type {RootState} from '../../../store/rootReducer';
import {say} from '../../../utils/say';
import {answerTo} from '../shared/answer';
import {homeState, REPORTS_MAY_BE_OLD_MS} from '../shared/homeState';
import {isDrivenByStrategy, strategyText} from '../shared/refusals';
import {whenSettled} from '../shared/whenSettled';
import type {Wishes} from '../shared/wishes';

const {blink, changeNodeBrightness, changeNodePower, tryChangeNodeCIfNeeded} = VorentaController;

export interface LightsContext {
  getState(): RootState;
  actions: Actions;
  wishes: Wishes<LightState>;
  /** the light's record as the page has it, by MAC */
  find(mac: string): MeshNode | undefined;
  /** The store knows the lights of the current mesh only; the list on the page may hold others. */
  mirror(light: MeshNode): void;
}

export type LightControl = ReturnType<typeof createLightControl>;

export function createLightControl({getState, actions, wishes, find, mirror}: LightsContext) {
  const look = (mac: string) => {
    const home = homeState(getState());
    const online = home.meshOnline.find(({macAddress}) => macAddress === mac);
    return {...home, online, isOffline: home.isCloudCtrl ? !online?.isOnline : !home.connected};
  };

  /** Gives the light with its channels, after asking the lamp for them where they are not known yet. */
  const complete = (node: MeshNode, mayBeUnknown = false) => {
    const {meshs, connected, isCloudCtrl, isCloudLogin, meshModule} = look(node.m);
    const group = getGroupOfNode({meshs, node});
    return tryChangeNodeCIfNeeded({
      node,
      actions,
      group,
      connected,
      isCloudCtrl,
      isCloudLogin,
      meshModule,
      mayBeUnknown,
    });
  };

  /** Says why a strategy of the web console keeps the user from the light, if one does. */
  function isRefused({isCloudCtrl, meshs}: ReturnType<typeof look>, light: MeshNode): boolean {
    const group = isCloudCtrl ? getGroupOfNode({meshs, node: light}) : undefined;
    if (!group || !isDrivenByStrategy(group)) return false;
    say(strategyText(group));
    return true;
  }

  /** Nothing goes to a lamp that is off: it shall not shine because its level was set. */
  const record = (node: MeshNode, isCloudLogin: boolean): Promise<true | string> => {
    say('CurrentPowerIsOff', {about: node.n});
    return answerTo(
      async (callbacks) => {
        actions.updateOneNode({node, isCloud: isCloudLogin && !!node.id, ...callbacks});
        return true;
      },
      {isByCloud: true, connected: true},
    );
  };

  /** `isShownAtOnce`: the store takes the answer over without delay. */
  const commandFor =
    (mac: string, isShownAtOnce: boolean) =>
    async (changes: Partial<LightState>, asked: Partial<LightState>): Promise<true | string> => {
      const light = find(mac);
      const known = light && (await complete(light));
      if (!known) return '';
      const {online, connected, meshModule, isCloudCtrl, isCloudLogin} = look(mac);
      const node = nodeWith(known, {...asked, isOn: asked.isOn ?? online?.isOn ?? true});
      const isSwitched = changes.isOn !== undefined;
      const road = {connected, isCloudCtrl, isCloudLogin, meshModule};
      const isByCloud = goesByCloud(road, node);

      if (!isSwitched && !node.o) {
        const result = await record(node, isCloudLogin);
        if (result === true) mirror(node);
        return result;
      }
      const delay = isShownAtOnce ? {} : {actionDelayMsInRedux: config.actionDelayMsInRedux};
      const command = isSwitched ? changeNodePower : changeNodeBrightness;
      const result = await answerTo((callbacks) => command({actions, node, ...road, ...delay, ...callbacks}), {
        isByCloud,
        connected,
      });
      if (changes.isOn && node.l === 0) say('CurrentBrightnessIs0', {about: node.n});
      if (result !== true) return result;
      if (isSwitched) actions.addMeshNodesOnline([{macAddress: mac, isOn: !!node.o}]);
      if (!isByCloud) actions.saveMeshNode(node);
      mirror(node);
      return true;
    };

  const ask = (light: MeshNode, changes: Partial<LightState>, {isAtOnce = false, isShownAtOnce = false} = {}) => {
    const holdMs = look(light.m).isCloudCtrl ? REPORTS_MAY_BE_OLD_MS : 0;
    wishes.ask(light.m, changes, {send: commandFor(light.m, isShownAtOnce), isAtOnce, holdMs});
  };

  return {
    /** Gives the light as it can be adjusted now, if it can. `showWaiting` while an earlier command is taken over. */
    async open(light: MeshNode, showWaiting: (isWaiting: boolean) => void): Promise<MeshNode | undefined> {
      const {m: mac, id} = light;
      const {isOffline} = look(mac);
      if (isOffline) {
        say('DeviceOffline', {about: light.n});
        return undefined;
      }
      await whenSettled({wishes, key: mac, timers: config.ctrlLightTimer, id, showWaiting});
      const latest = find(mac);
      return latest && complete(latest, true);
    },

    switchTo(light: MeshNode, isOn: boolean): void {
      const now = look(light.m);
      if (isRefused(now, light)) return;
      // It may hear the command all the same.
      if (now.isOffline) say('DeviceOffline', {about: light.n});
      ask(light, {isOn}, {isAtOnce: true});
    },

    dim(light: MeshNode, level: number): void {
      const now = look(light.m);
      if (now.isOffline) say('DeviceOffline', {about: light.n});
      else if (!isRefused(now, light)) ask(light, {level});
    },

    /** From the dialog, whose values are shown as soon as they are accepted. */
    adjust(light: MeshNode, changes: Partial<LightState>, isAtOnce: boolean): void {
      const now = look(light.m);
      if (!now.connected && !now.isCloudCtrl) say('NotConnect', {about: light.n});
      else if (!isRefused(now, light)) ask(light, changes, {isAtOnce, isShownAtOnce: true});
    },

    blink(light: MeshNode): void {
      if (denyBlink({node: light})) {
        say('ThisLightDoesNotSupportBlink', {ms: 3000, isError: true});
        return;
      }
      say('LightWillBlink', {ms: 1000, about: light.n});
      const {connected, meshModule, isCloudCtrl} = look(light.m);
      void blink({actions, connected, node: light, meshModule, isCloudCtrl});
    },
  };
}
