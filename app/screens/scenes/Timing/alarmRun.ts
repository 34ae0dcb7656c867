// Every lamp keeps two alarms: the first one switches it on, the second one off. They are written lamp by lamp, which takes
// a while; a run goes on when its page is closed.

import type {Actions} from '../../../cloud/actions';
import type {MeshModule} from '../../../common/meshModule';
import type {MeshNode} from '../../../common/records';
import type {TextKey} from '../../../i18n';
import {untilLinked} from '../../../runtime/untilDriver';
import type {RootState} from '../../../store/rootReducer';
import {type Observable, observable} from '../../../utils/observable';
import {say} from '../../../utils/say';
import {someNames} from '../../../utils/texts';
import {sleepMs} from '../../../utils/timing';
import type {Timing} from './timing';

interface AlarmRun {
  /** the run that is under way */
  id?: object;
  /** lamps that had their turn */
  done: number;
  total: number;
}

const runs = new WeakMap<Actions, Observable<AlarmRun>>();

export function alarmRunOf(actions: Actions): Observable<AlarmRun> {
  const known = runs.get(actions) ?? observable<AlarmRun>({done: 0, total: 0});
  runs.set(actions, known);
  return known;
}

const EVERY_WEEK_DAY = 127;

/** ids of the alarms */
const turns = [
  {alarmId: 1, key: 'on'},
  {alarmId: 2, key: 'off'},
] as const;

async function tell(actions: Actions, module: MeshModule, {a: meshAddress}: MeshNode, timing: Timing, today: Date) {
  const {isOn, isRepeated} = timing;
  const date = isRepeated
    ? {type: module.ALARM_TYPE_WEEK, month: undefined, dayOrweek: EVERY_WEEK_DAY}
    : {type: module.ALARM_TYPE_DAY, month: today.getMonth(), dayOrweek: today.getDate()};
  for (const {alarmId, key} of turns) {
    const action = key === 'on' ? module.ALARM_ACTION_TURN_ON : module.ALARM_ACTION_TURN_OFF;
    actions.setMeshAlarm({
      module,
      meshAddress,
      crud: module.ALARM_UPDATE,
      alarmId,
      status: isOn ? 1 : 0,
      action: isOn ? action : (module.ALARM_ACTION_NO ?? action),
      ...date,
      ...timing[key],
      isLastAlarm: key === 'off',
    });
    await sleepMs(2 * module.DELAY_MS_AFTER_UPDATE_MESH_COMPLETED);
  }
}

function resultOf(nodes: readonly MeshNode[], missed: readonly MeshNode[]): TextKey {
  if (!missed.length) return 'TimingSetSuccess';
  if (nodes.length === 1) return 'DeviceOfflineTimingSetFail';
  return missed.length === nodes.length ? 'AllDevicesOfflineTimingSetFail' : 'SomeOfflineDevicesTimingSetFail';
}

/** Takes the place of a run that is still under way: what was chosen last counts. */
export async function setAlarm(
  {getState, actions}: {getState(): RootState; actions: Actions},
  nodes: readonly MeshNode[],
  timing: Timing,
): Promise<void> {
  if (!nodes.length) return say('PleaseAddDevicesFirst');
  say('SettingTiming');
  const meshModule = await untilLinked(getState);
  if (!meshModule) return say('NotConnect');
  const run = alarmRunOf(actions);
  const today = new Date();
  const missed: MeshNode[] = [];
  const id = {};
  run.set({id, done: 0, total: nodes.length});
  for (const [done, node] of nodes.entries()) {
    const {device} = getState();
    const isOnline = device.meshOnline.some((entry) => entry.macAddress === node.m && entry.isOnline);
    if (device.connected && isOnline) await tell(actions, meshModule, node, timing, today);
    else missed.push(node);
    if (run.get().id !== id) return;
    run.set({done: done + 1});
  }
  run.set({id: undefined});
  say(resultOf(nodes, missed), missed.length ? {isError: true, ms: 4000, more: someNames(missed)} : {});
}
