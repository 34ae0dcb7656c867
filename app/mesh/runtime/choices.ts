// Screens write what the user has chosen into the store at once. The lamp answers later, and an answer to the choice
// before may come later still. So a choice stands until the lamp has had time to obey; then the truth does.

import {getNodesInGroup} from '../../common/groupQueries';
import type {MeshNode} from '../../common/records';
import {t} from '../../configs/t';
import type {MeshNodeOnline} from '../../store/device/state';
import {say} from '../../utils/say';
import {meshOpcodes} from '../opcodes';
import type {Context} from './context';
import type {Report} from './reports';

/** No answer is on its way for longer. */
const STANDS_MS = 3000;
const LOOK_MS = 250;
const ANSWER_MS = 1000;
const ASKS = 2;
/** One question to everybody takes less air time than so many to single lamps. */
const MANY = 5;

interface Choice {
  isOn: boolean;
  /** when to ask the lamp, unless all that it has said agrees */
  due: number;
  isConfirmed: boolean;
  isDoubtful: boolean;
  asked: number;
}

export type Choices = ReturnType<typeof createChoices>;

export function createChoices({view, actions, timers}: Context) {
  const choices = new Map<string, Choice>();
  let isReporting = false;

  /** Until then a lamp that switches off slowly still says that it is on. */
  function transitionMs(nodes: readonly MeshNode[]): number {
    const groups = view().mesh?.b_screen_groups.filter((group) => getNodesInGroup({group, nodesFetched: nodes}).length);
    return Math.max(0, ...nodes.map(({d}) => d ?? 0), ...(groups ?? []).map(({transitionTime}) => transitionTime ?? 0));
  }

  /** Looks for what somebody else than the lamps has written. */
  function noteChanges(before: readonly MeshNodeOnline[], after: readonly MeshNodeOnline[]): void {
    const {isCloudCtrl, nodesFetched} = view();
    if (isReporting || isCloudCtrl) return;
    const old = new Map(before.map((entry) => [entry.macAddress, entry]));
    const chosen = new Map<string, boolean>();
    for (const entry of after) {
      const {macAddress, isOn} = entry;
      const known = old.get(macAddress);
      if (macAddress && isOn !== undefined && entry !== known && isOn !== known?.isOn) chosen.set(macAddress, isOn);
    }
    const nodes = nodesFetched.filter(({m}) => chosen.has(m));
    if (!nodes.length) return;
    const due = Date.now() + STANDS_MS + transitionMs(nodes);
    for (const {m} of nodes) {
      choices.set(m, {isOn: !!chosen.get(m), due, isConfirmed: false, isDoubtful: false, asked: 0});
    }
    if (!timers.isRunning('choices')) timers.set('choices', LOOK_MS, look);
  }

  function look(): void {
    const {device, isCloudCtrl, nodesFetched} = view();
    if (!device.connected || isCloudCtrl) choices.clear();
    if (!choices.size) return;
    timers.set('choices', LOOK_MS, look);
    if (device.meshConfiging) return;

    const unclear = new Set<string>();
    for (const [mac, choice] of choices) {
      if (choice.due > Date.now()) continue;
      if ((choice.isConfirmed && !choice.isDoubtful) || choice.asked === ASKS) {
        choices.delete(mac);
        continue;
      }
      choice.asked++;
      choice.due = Date.now() + ANSWER_MS;
      unclear.add(mac);
    }
    const addresses = nodesFetched.filter(({m}) => unclear.has(m)).map(({a}) => a);
    const all = device.meshModule?.defaultAllGroupAddress;
    for (const meshAddress of all !== undefined && addresses.length >= MANY ? [all] : addresses) {
      device.meshModule?.sendCommand({opcode: meshOpcodes.G_ONOFF_GET, meshAddress, valueArray: []});
    }
  }

  /** The report as it may be shown; `failed` takes the lamps that did not obey. */
  function judge(report: Report, failed: string[]): Report {
    const {macAddress = '', isOn} = report;
    const choice = choices.get(macAddress);
    if (!choice || isOn === undefined) return report;
    const agrees = isOn === choice.isOn;
    if (choice.asked) {
      choices.delete(macAddress);
      if (!agrees) failed.push(macAddress);
      return report;
    }
    if (agrees) choice.isConfirmed = true;
    else choice.isDoubtful = true;
    return {...report, isOn: choice.isOn};
  }

  function tellFailure(macs: string[]): void {
    const names = view().nodesFetched.flatMap(({m, n}) => (macs.includes(m) ? n : []));
    say(names.join(', '), {isError: true, more: t('TimeoutPleaseTryAgain')});
  }

  return {
    noteChanges,
    /** Hands what lamps say of themselves to the store. */
    report(reports: Report[]): void {
      const failed: string[] = [];
      const sound = reports.map((report) => judge(report, failed));
      isReporting = true;
      try {
        actions.addMeshNodesOnline(sound);
      } finally {
        isReporting = false;
      }
      if (failed.length) tellFailure(failed);
    },
  };
}
