// Areas exist on the server alone: sets of groups that act together.

import type {ChnCfg, MeshGroup} from '../../common/records';
import {say} from '../../utils/say';
import {isNum} from '../../utils/validators';
import {levelsToSend} from '../services/levels';
import {askForBody} from './request';

export interface AreaRecord {
  id: number;
  name?: string;
  onOff?: boolean | 0 | 1;
  /** percent */
  level?: number;
  chnCfg?: Partial<ChnCfg>;
  /** ms */
  transitionTime?: number | null;
  groupIntervalTime?: number;
  groups?: Partial<MeshGroup>[];
  [more: string]: unknown;
}

const LEVEL_UNKNOWN = 50;

/** The level at which a lamp, group or area is switched on. */
export const levelOrHalf = (level: number | undefined | null): number => (isNum(level) ? Number(level) : LEVEL_UNKNOWN);

/** The caller shows what has failed. */
const control = ({id, onOff, transitionTime}: AreaRecord, change: {level?: number; levels?: number[]}) =>
  askForBody('areaCtrlPOST', {areaId: id, onOff: !!onOff, ...change, transitionTime}).then(
    () => true,
    () => false,
  );

export async function changeAreaPower({area}: {area: AreaRecord}): Promise<boolean> {
  if (!area.groups?.length) {
    say('NoGroupInThisArea', {ms: 1000});
    return false;
  }
  return control(area, {level: area.onOff ? levelOrHalf(area.level) : undefined});
}

export function changeAreaBrightness({area, isChnCfg = false}: {area: AreaRecord; isChnCfg?: boolean}) {
  const {chn} = area.chnCfg ?? {};
  return control(area, isChnCfg ? {levels: levelsToSend(chn?.length === 1, chn)} : {level: area.level});
}
