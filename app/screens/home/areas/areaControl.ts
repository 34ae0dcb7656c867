// What happens to an area when its card or its dialog is used. Areas exist on the server alone, so every command goes
// there, however single lamps are controlled.

import type {Actions} from '../../../cloud/actions';
import {VorentaController} from '../../../cloud/vorenta';
import type {AreaRecord} from '../../../common/cloudRecords';
import {getNodesInCloudGroup} from '../../../common/groupQueries';
import {type LightState, stateOfGroup} from '../../../common/lightState';
import type {MeshGroup} from '../../../common/records';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {currentMesh} from '../../../store/device/meshes';
import {groupToldSince} from '../../../store/device/toldSince';
import type {RootState} from '../../../store/rootReducer';
import {isUnanswered} from '../../../store/serverFailure';
import {say} from '../../../utils/say';
import {sleepMs} from '../../../utils/timing';
import {keyOfGroup} from '../groups/groupsShown';
import {hasObeyedAfterAll, readIfRefused, type Target} from '../shared/answer';
import {homeState, REPORTS_MAY_BE_OLD_MS} from '../shared/homeState';
import {gatewaysText} from '../shared/refusals';
import {whyRefused} from '../shared/whyRefused';
import type {Wishes} from '../shared/wishes';
import {type Areas, areaWith} from './areaList';

const {changeAreaBrightness, changeAreaPower, fetchPutUpdateArea} = VorentaController;

interface AreasContext {
  getState(): RootState;
  actions: Pick<Actions, 'fakeCtrlGroupScreen'>;
  wishes: Wishes<LightState>;
  list: Areas;
}

export type AreaControl = ReturnType<typeof createAreaControl>;

const SHORT_MS = 1000;
const LONG_MS = 5000;
const MOST_MS = 9000;
/** The server passes the new channels on to the groups meanwhile. */
const TAKE_OVER_MS = 1000;

const reasons = {
  timeout: 'UpdateAreaOnServerTimeout',
  other: 'UpdateAreaOnServerFailed',
};

export const keyOfArea = ({id}: Pick<AreaRecord, 'id'>) => String(id);

export function createAreaControl({getState, actions, wishes, list}: AreasContext) {
  /** Lamps in the groups of the area, as far as the phone knows the groups. */
  function countDevices({groups = []}: AreaRecord): number {
    const ids = new Set(groups.map(({id}) => id));
    const known = currentMesh(getState().device)?.b_screen_groups ?? [];
    return known.reduce((sum, {id, totalCnt = 0}) => sum + (id && ids.has(id) ? totalCnt : 0), 0);
  }

  const hasNoDevice = (area: AreaRecord) => area.chnCfg?.chn?.length === 1 && !countDevices(area);

  /** Says why nothing can be done with the area now, if so. */
  function isRefused(area: AreaRecord, ms?: number): boolean {
    const about = area.name;
    const counts = area as Pick<MeshGroup, 'gatewayOnlineCnt' | 'gatewayOfflineCnt'>;
    const gateways = gatewaysText(counts);
    if (!area.groups?.length) say('NoGroupInThisArea', {ms, about});
    else if (!counts.gatewayOnlineCnt && !counts.gatewayOfflineCnt) say('NoGatewayInThisArea', {ms, about});
    else if (gateways) say(gateways.text, {more: gateways.more, ms: LONG_MS});
    else if (hasNoDevice(area)) say('NoDeviceInThisArea', {about});
    else return false;
    return true;
  }

  /** The phone's own records of the groups follow, except for those of which something was said since `then`. */
  function tellGroups(
    {groups = []}: AreaRecord,
    fields: (group: Partial<MeshGroup>) => object,
    then = getState().device,
  ): void {
    const isTold = groups.map(({id}) => groupToldSince(then, getState().device, id));
    for (const [place, group] of groups.entries()) {
      if (!isTold[place]) actions.fakeCtrlGroupScreen({groupId: group.id, ...fields(group)});
    }
  }

  /** The area, its groups and their lamps, by the names that the other pages have for them. */
  function concernsOf({id, groups = []}: AreaRecord): ReadonlySet<string> {
    const {meshs, groups: known} = homeState(getState());
    const members = known.filter((group) => groups.some((each) => each.id === group.id));
    const lamps = members.flatMap((group) => getNodesInCloudGroup({meshs, group}));
    return new Set([`area ${id}`, ...members.map(keyOfGroup), ...lamps.map(({m}) => m)]);
  }

  /** The area as it was set last; a report that was on its way meanwhile may say otherwise. */
  function latest(id: number): AreaRecord | undefined {
    const known = list.find(id);
    const {level, ratios} = wishes.of(keyOfArea({id}))?.asked ?? {};
    return known && areaWith(known, {level, ratios});
  }

  const targetOf = (area: AreaRecord): Target => ({
    wanted: stateOfGroup(area),
    now: () => stateOfGroup(list.find(area.id) ?? {}),
    read: list.reload,
  });

  async function command(id: number, change: Partial<LightState>): Promise<true | string> {
    const known = latest(id);
    if (!known) return '';
    const area = areaWith(known, change);
    const {isOn, level, ratios} = change;
    const then = getState().device;
    const row = list.find(id);
    let failure: unknown;
    const rejected = (reason: unknown) => {
      failure = reason;
    };
    const isDone =
      isOn === undefined
        ? await changeAreaBrightness({area, isChnCfg: !!ratios, rejected})
        : await changeAreaPower({area, rejected});
    if (isOn && area.level === 0) say('CurrentBrightnessIs0', {about: area.name});
    if (!isDone) {
      if (!failure) return '';
      if (isUnanswered(failure) && (await hasObeyedAfterAll(targetOf(area)))) return true;
      readIfRefused(failure);
      const why = whyRefused(failure, reasons);
      say(why, {isError: true, about: area.name});
      return why;
    }
    // What was said of it meanwhile is newer.
    if (list.find(id) === row) list.change(id, (now) => areaWith(now, change));
    // The groups hear of their channels when all of them are set.
    const changes = {...(isOn !== undefined && {onOff: isOn}), ...(level !== undefined && {level})};
    if (!ratios) tellGroups(area, () => changes, then);
    return true;
  }

  /** One request carries one kind of change. */
  const commandFor =
    (id: number) =>
    async ({isOn, level, ratios, transitionMs}: Partial<LightState>): Promise<true | string> => {
      const withLevel = level !== undefined && {level};
      const changes = [
        !isOn && withLevel,
        isOn !== undefined && {isOn, ...(isOn && withLevel)},
        !!ratios && {ratios, transitionMs},
      ];
      for (const change of changes) {
        const result = change ? await command(id, change) : true;
        if (result !== true) return result;
      }
      return true;
    };

  const ask = (area: AreaRecord, changes: Partial<LightState>, isAtOnce = false) =>
    wishes.ask(keyOfArea(area), changes, {
      send: commandFor(area.id),
      isAtOnce,
      concerns: concernsOf(area),
      holdMs: REPORTS_MAY_BE_OLD_MS,
      records: () => [list.find(area.id)],
    });

  function dim(area: AreaRecord, changes: Partial<LightState>, isAtOnce?: boolean): void {
    const isOn = wishes.of(keyOfArea(area))?.asked.isOn ?? !!area.onOff;
    if (isRefused(area)) return;
    if (isOn) ask(area, changes, isAtOnce);
    else say('CurrentPowerIsOff', {about: area.name});
  }

  return {
    switchTo(area: AreaRecord, isOn: boolean): void {
      if (!isRefused(area, SHORT_MS)) ask(area, {isOn}, true);
    },

    dim: (area: AreaRecord, level: number, isStep?: boolean) => dim(area, {level}, !isStep),

    /** From the dialog. `isStep`: one of several presses, of which the next may follow at once. */
    adjust: (area: AreaRecord, changes: Pick<LightState, 'ratios' | 'transitionMs'>, isStep?: boolean) =>
      dim(area, changes, !isStep),

    /** Whether there is something to adjust; else it says what to do first. */
    canOpen(area: AreaRecord): boolean {
      if (!area.groups?.length) say(`${t('PleaseAddGroupInAreaFirstOnTheWebpage')}: ${config.domain}`);
      else if (hasNoDevice(area)) say('PleaseAddDeviceInSomeGroupOfThisAreaFirst');
      else return true;
      return false;
    },

    /** Makes what was set in the dialog the configuration of the area, after all its commands have been answered. */
    async keep({id, name}: AreaRecord, transitionMs: LightState['transitionMs']): Promise<void> {
      await wishes.finish(keyOfArea({id}));
      const area = latest(id);
      if (!area?.groups?.length) return;
      const {chnCfg} = area;
      try {
        await fetchPutUpdateArea({areaId: id, chnCfg, transitionTime: transitionMs, msTimeout: MOST_MS});
      } catch (failure) {
        say(whyRefused(failure, reasons), {isError: true, about: name});
        return;
      }
      list.change(id, (now) => areaWith(now, {transitionMs}));
      tellGroups(area, (group) => ({levels: [...stateOfGroup(group).ratios], transitionTime: transitionMs}));
      await sleepMs(TAKE_OVER_MS);
    },
  };
}
