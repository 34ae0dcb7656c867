// What happens to a single light when its row or its dialog is used.

import {VorentaController} from '../../../cloud/vorenta';
import {getGroupOfNode} from '../../../common/groupQueries';
import {type LightState, stateOfNode} from '../../../common/lightState';
import {denyBlink} from '../../../common/nodeKinds';
import {isKnownOffline, isKnownOn} from '../../../common/onlineQueries';
import type {MeshNode} from '../../../common/records';
import {untilDriver} from '../../../runtime/untilDriver';
import {say} from '../../../utils/say';
import {homeState, REPORTS_MAY_BE_OLD_MS} from '../shared/homeState';
import {isDrivenByStrategy, strategyText} from '../shared/refusals';
import {whenSettled} from '../shared/whenSettled';
import {commandTo, complete, confirm, type LightsContext, type Manner} from './tellLight';

export type LightControl = ReturnType<typeof createLightControl>;

export function createLightControl(context: LightsContext) {
  const {getState, actions, wishes, find} = context;

  const look = (mac: string) => {
    const home = homeState(getState());
    const online = home.meshOnline.find(({macAddress}) => macAddress === mac);
    // Without a link of its own the phone does not know yet; the command waits for one.
    return {...home, online, isOffline: home.isCloudCtrl && isKnownOffline(online)};
  };

  /** Says why a strategy of the web console keeps the user from the light, if one does. */
  function isRefused({isCloudCtrl, meshs}: ReturnType<typeof look>, light: MeshNode): boolean {
    const group = isCloudCtrl ? getGroupOfNode({meshs, node: light}) : undefined;
    if (!group || !isDrivenByStrategy(group)) return false;
    say(strategyText(group));
    return true;
  }

  /** Whoever raises the level of a lamp that is off wants light. A lower one is noted for the next time. */
  function withPower(light: MeshNode, {online}: ReturnType<typeof look>, changes: Partial<LightState>) {
    const now = {...stateOfNode(light, isKnownOn(light, online)), ...wishes.of(light.m)?.asked};
    const isRaised = changes.isOn === undefined && !now.isOn && (changes.level ?? 0) > now.level;
    return isRaised ? {...changes, isOn: true} : changes;
  }

  function ask(
    light: MeshNode,
    changes: Partial<LightState>,
    {isAtOnce, ...manner}: Manner & {isAtOnce?: boolean} = {},
  ): void {
    const {m: mac} = light;
    const now = look(mac);
    const overServer = {
      concerns: new Set([mac]),
      // Of a lamp that nobody hears no report will come, so nothing speaks for the wish once it is sent.
      holdMs: now.isOffline ? 0 : REPORTS_MAY_BE_OLD_MS,
      held: () => confirm(context, mac),
      records: () => [find(mac), look(mac).online],
    };
    const road = now.isCloudCtrl ? overServer : {overtakes: true};
    wishes.ask(mac, withPower(light, now, changes), {send: commandTo(context, mac, manner), isAtOnce, ...road});
  }

  return {
    switchTo(light: MeshNode, isOn: boolean): void {
      const now = look(light.m);
      if (isRefused(now, light)) return;
      // It may hear the command all the same.
      if (now.isOffline) say('DeviceOffline', {about: light.n});
      ask(light, {isOn}, {isAtOnce: true});
    },

    /** `isStep`: one of several presses, of which the next may follow at once. */
    dim(light: MeshNode, level: number, isStep?: boolean): void {
      const now = look(light.m);
      if (now.isOffline) say('DeviceOffline', {about: light.n});
      else if (!isRefused(now, light)) ask(light, {level}, {isAtOnce: !isStep});
    },

    blink(light: MeshNode): void {
      if (denyBlink({node: light})) {
        say('ThisLightDoesNotSupportBlink', {ms: 3000, isError: true});
        return;
      }
      say('LightWillBlink', {ms: 1000, about: light.n});
      void untilDriver(getState).then(() => VorentaController.blink({...look(light.m), actions, node: light}));
    },

    // The dialog

    /** Gives the light as it can be adjusted now, if it can. `showWaiting` while an earlier command is taken over. */
    async open(light: MeshNode, showWaiting: (isWaiting: boolean) => void): Promise<MeshNode | undefined> {
      const {m: mac} = light;
      if (look(mac).isOffline) {
        say('DeviceOffline', {about: light.n});
        return undefined;
      }
      await whenSettled({wishes, key: mac, showWaiting});
      const latest = find(mac);
      return latest && complete(context, latest, true);
    },

    adjust(light: MeshNode, changes: Partial<LightState>, isStep?: boolean): void {
      if (!isRefused(look(light.m), light)) ask(light, changes, {isAtOnce: !isStep});
    },

    /** When it has closed after a change: what still waits goes to the lamp first. */
    async keep(light: MeshNode, transitionMs: LightState['transitionMs']): Promise<void> {
      await wishes.finish(light.m);
      ask(light, {transitionMs}, {isAtOnce: true, isKept: true});
    },
  };
}
