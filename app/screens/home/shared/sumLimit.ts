import type {MeshGroup} from '../../../common/records';

/** Percent that all channels of the group may have together. The phone's own groups have none that anybody has set. */
export const sumLimitOf = ({id, chnCfg}: MeshGroup, isCloudCtrl: boolean): number =>
  (isCloudCtrl && id && chnCfg?.chnSumLimit) || Number.POSITIVE_INFINITY;

/** The value that a channel can have beside the others. It may always go down, and is never taken down by the limit. */
export function withinSum(ratios: readonly number[], channel: number, value: number, limit: number): number {
  const old = ratios[channel] ?? 0;
  if (value <= old) return value;
  const others = ratios.reduce((sum, ratio) => sum + ratio, 0) - old;
  return Math.max(old, Math.min(value, limit - others));
}
