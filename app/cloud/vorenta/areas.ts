// Areas exist on the server alone: sets of groups that act together.

import type {AreaRecord} from '../../common/cloudRecords';
import {say} from '../../utils/say';
import {isNum} from '../../utils/validators';
import {levelsToSend} from '../services/levels';
import {askForBody} from './request';

const LEVEL_UNKNOWN = 50;

/** The level at which a lamp, group or area is switched on. */
export const levelOrHalf = (level: number | undefined | null): number => (isNum(level) ? Number(level) : LEVEL_UNKNOWN);

/** The caller shows what has failed. */
interface AreaControl {
  /** as it shall be */
  area: AreaRecord;
  rejected?(failure: unknown): void;
}

const control = ({area, rejected}: AreaControl, change: {level?: number; levels?: number[]}) => {
  const {id, onOff, transitionTime} = area;
  return askForBody('areaCtrlPOST', {areaId: id, onOff: !!onOff, ...change, transitionTime}).then(
    () => true,
    (failure) => {
      rejected?.(failure);
      return false;
    },
  );
};

export async function changeAreaPower(request: AreaControl): Promise<boolean> {
  const {groups, onOff, level} = request.area;
  if (!groups?.length) {
    say('NoGroupInThisArea', {ms: 1000});
    return false;
  }
  return control(request, {level: onOff ? levelOrHalf(level) : undefined});
}

/** With `isChnCfg` the shares of the channels have changed, else the level. */
export function changeAreaBrightness({isChnCfg = false, ...request}: AreaControl & {isChnCfg?: boolean}) {
  const {chnCfg, level} = request.area;
  const {chn} = chnCfg ?? {};
  return control(request, isChnCfg ? {levels: levelsToSend(chn?.length === 1, chn)} : {level});
}
