// Every lamp keeps two alarms: the first one switches it on, the second one off. They are written lamp by lamp, which takes
// a while; a run goes on when its page is closed.

import type {Actions} from '../../../cloud/actions';
import type {MeshModule} from '../../../common/meshModule';
import type {MeshNode} from '../../../common/records';
import type {TextKey} from '../../../i18n';
import {untilLinked} from '../../../runtime/untilDriver';
import {outcome} from '../../../store/outcome';
import type {RootState} from '../../../store/rootReducer';
import {type Observable, observable} from '../../../utils/observable';
import {say} from '../../../utils/say';
import {someNames} from '../../../utils/texts';
import {sleepMs, sleepWhile} from '../../../utils/timing';
import type {Timing} from './timing';

interface AlarmRun {
  /** the run that is under way */
  id?: object;
  /** lamps that had their turn */
  done: number;
  total: number;
  /** the lamp that is being told, again and again until it answers */
  turn?: Promise<unknown>;
}

const runs = new WeakMap<Actions, Observable<AlarmRun>>();

export function alarmRunOf(actions: Actions): Observable<AlarmRun> {
  const known = runs.get(actions) ?? observable<AlarmRun>({done: 0, total: 0});
  runs.set(actions, known);
  return known;
}

const EVERY_WEEK_DAY = 127;
/** Over a new link the phone has heard by then who is there. */
const HEARD_MS = 6000;
const LOOK_MS = 100;

/** ids of the alarms */
const turns = [
  {alarmId: 1, key: 'on'},
  {alarmId: 2, key: 'off'},
] as const;

/** Gives whether the lamp has taken both. */
async function tell(actions: Actions, module: MeshModule, {a: meshAddress}: MeshNode, timing: Timing, today: Date) {
  const {isOn, isRepeated} = timing;
  const date = isRepeated
    ? {type: module.ALARM_TYPE_WEEK, month: undefined, dayOrweek: EVERY_WEEK_DAY}
    : {type: module.ALARM_TYPE_DAY, month: today.getMonth(), dayOrweek: today.getDate()};
  for (const {alarmId, key} of turns) {
    const action = key === 'on' ? module.ALARM_ACTION_TURN_ON : module.ALARM_ACTION_TURN_OFF;
    const isTaken = await outcome(actions.setMeshAlarm, {
      module,
      meshAddress,
      crud: module.ALARM_UPDATE,
      alarmId,
      status: isOn ? 1 : 0,
      action: isOn ? action : (module.ALARM_ACTION_NO ?? action),
      ...date,
      ...timing[key],
      isLastAlarm: key === 'off',
    }).then(
      () => true,
      () => false,
    );
    if (!isTaken) return false;
    await sleepMs(module.DELAY_MS_AFTER_UPDATE_MESH_COMPLETED);
  }
  return true;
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
  const isOnline = ({m}: MeshNode) =>
    getState().device.meshOnline.some((entry) => entry.macAddress === m && entry.isOnline);
  const isLinked = () => !!getState().device.connected;
  /** Over a new link the phone has yet to hear who is there. */
  async function findLink() {
    const wasLinked = isLinked();
    const driver = await untilLinked(getState);
    if (driver && !wasLinked) await sleepWhile(() => !nodes.every(isOnline), HEARD_MS, LOOK_MS);
    return driver;
  }
  if (!(await findLink())) return say('NotConnect');
  const run = alarmRunOf(actions);
  const today = new Date();
  const missed: MeshNode[] = [];
  const id = {};
  run.set({id, done: 0, total: nodes.length});
  await run.get().turn;
  if (run.get().id !== id) return;
  /** Whoever walks away while a lamp is told comes back: it is told once more. */
  const cut = new Set<MeshNode>();
  for (let left = [...nodes]; left.length; ) {
    const driver = await findLink();
    if (run.get().id !== id) return;
    // Of the others some are only yet to be heard.
    const node = left.find(isOnline) ?? left[0];
    left = left.filter((other) => other !== node);
    const turn = driver && isOnline(node) ? tell(actions, driver, node, timing, today) : undefined;
    run.set({turn});
    const isTold = await turn;
    if (run.get().id !== id) return;
    if (!driver) missed.push(node, ...left.splice(0));
    else if (!isTold && (isLinked() || cut.has(node))) missed.push(node);
    else if (!isTold) {
      cut.add(node);
      left.push(node);
    }
    run.set({done: nodes.length - left.length});
  }
  run.set({id: undefined});
  say(resultOf(nodes, missed), missed.length ? {isError: true, ms: 4000, more: someNames(missed)} : {});
}
