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
import {services} from './services';

/** No answer is on its way for longer. */
const LATE_MS = 2500;
/** until a lamp that was asked or told again is asked once more */
const AGAIN_MS = 800;
const ASKS = 4;
const REPEATS = 2;
/** One question to everybody takes less air time than so many to single lamps. */
const MANY = 5;
/** The answers of more lamps than this would fill the air for seconds. */
const CROWD = 100;
const NAMES = 3;

interface Choice {
  isOn: boolean;
  /** Until then what the lamp says may be older than the choice. */
  due: number;
  /** what it has said since; 'mixed' needs a question */
  heard?: 'agrees' | 'mixed';
  isAsked: boolean;
  asks: number;
  repeats: number;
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
    const {device, isCloudCtrl, nodesFetched} = view();
    // Lamps that tell their state by themselves need no questions.
    if (isReporting || isCloudCtrl || device.meshModule?.hasOnlineStatusNotify) return;
    const old = new Map(before.map((entry) => [entry.macAddress, entry]));
    const chosen = new Map<string, boolean>();
    for (const entry of after) {
      const {macAddress, isOn} = entry;
      const known = old.get(macAddress);
      if (macAddress && isOn !== undefined && entry !== known && isOn !== known?.isOn) chosen.set(macAddress, isOn);
    }
    const nodes = nodesFetched.filter(({m}) => chosen.has(m));
    if (!nodes.length || nodes.length > CROWD) return;
    const due = Date.now() + LATE_MS + transitionMs(nodes);
    for (const {m} of nodes) choices.set(m, {isOn: !!chosen.get(m), due, isAsked: false, asks: 0, repeats: 0});
    if (!timers.isRunning('choices')) timers.set('choices', 0, look);
  }

  /** One question an interval: a queue of them would be cleared by the next press. */
  function ask(unclear: [string, Choice][]): void {
    const {device, nodesFetched} = view();
    const {meshModule: driver} = device;
    const all = driver?.defaultAllGroupAddress;
    const isForAll =
      all !== undefined && nodesFetched.length <= CROWD && unclear.filter(([, {asks}]) => !asks).length >= MANY;
    const asked = isForAll ? unclear : unclear.slice(0, 1);
    for (const [, choice] of asked) {
      Object.assign(choice, {due: Date.now() + AGAIN_MS, isAsked: true, asks: choice.asks + 1});
    }
    const address = isForAll ? all : nodesFetched.find(({m}) => m === asked[0][0])?.a;
    if (address) driver?.sendCommand({opcode: meshOpcodes.G_ONOFF_GET, meshAddress: address, valueArray: []});
  }

  function look(): void {
    const {device, isCloudCtrl} = view();
    if (!device.connected || isCloudCtrl) choices.clear();
    if (!choices.size) return;
    timers.set('choices', device.meshModule?.DELAY_MS_COMMAND ?? 0, look);
    // Questions give way to everything else.
    if (device.meshConfiging || device.meshModule?.getCommandQueueLength?.()) return;

    const due = [...choices].filter(([, choice]) => choice.due <= Date.now());
    const isSettled = ({heard, asks}: Choice) => heard === 'agrees' || asks === ASKS;
    for (const [mac, choice] of due) if (isSettled(choice)) choices.delete(mac);
    const unclear = due.filter(([, choice]) => !isSettled(choice));
    if (unclear.length) ask(unclear.sort(([, one], [, other]) => one.due - other.due));
  }

  /** The report as it may be shown; `failed` takes the lamps that did not obey. */
  function judge(report: Report, failed: string[]): Report {
    const {macAddress = '', isOn} = report;
    const choice = choices.get(macAddress);
    if (!choice || isOn === undefined) return report;
    const agrees = isOn === choice.isOn;
    const asChosen = {...report, isOn: choice.isOn};
    if (!choice.isAsked) {
      choice.heard = agrees && choice.heard !== 'mixed' ? 'agrees' : 'mixed';
      return asChosen;
    }
    choice.isAsked = false;
    if (agrees) {
      // An answer from before may still come.
      Object.assign(choice, {due: Date.now() + LATE_MS, heard: 'agrees'});
      return report;
    }
    if (choice.repeats < REPEATS && services.repeatLevels?.(report.meshAddress, choice.isOn)) {
      Object.assign(choice, {due: Date.now() + AGAIN_MS, heard: 'mixed', repeats: choice.repeats + 1});
      return asChosen;
    }
    choices.delete(macAddress);
    failed.push(macAddress);
    return report;
  }

  function tellFailure(macs: string[]): void {
    const names = view().nodesFetched.flatMap(({m, n}) => (macs.includes(m) ? n : []));
    const others = names.length > NAMES ? ` +${names.length - NAMES}` : '';
    say(names.slice(0, NAMES).join(', ') + others, {isError: true, more: t('TimeoutPleaseTryAgain')});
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
