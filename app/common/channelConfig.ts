/*
 * Brings a partial or absent channel setting to a fixed width, filling missing levels with 100 and
 * missing limits with 50.
 */
import {padArrayToLength} from '../utils/lists';
import type {ChnCfg} from './records';

/** Levels and limits for exactly `maxChannel` channels. */
export function padChnCfgByMaxChannel({
  chnCfg,
  maxChannel,
}: {
  chnCfg?: Partial<ChnCfg> | null;
  maxChannel: number;
}): ChnCfg {
  const resized = (arr: number[] | undefined, fillValue: number) =>
    padArrayToLength({arr: arr ?? [], targetLength: maxChannel, fillValue});
  // The sum limit ignores a stored one: 4 channels give 200.
  return {
    chn: resized(chnCfg?.chn, 100),
    chnMaxLimit: resized(chnCfg?.chnMaxLimit, 50),
    chnSumLimit: 50 * maxChannel,
  };
}
