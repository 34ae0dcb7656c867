// Readings of devices, as the server has them in base units, become the texts that screens show.

import {failureMode2IsFailure} from '../common/driverTypes';
import {keptReading, readingNames} from '../common/readings';
import {asRecord} from '../store/device/input';
import type {NodeReport} from './actions/changes';

type DynamicInfo = Record<string, unknown>;

/** Settings of its uplinks, which a gateway tells along with its readings. */
const uplinks = ['ethInfo', 'wifiInfo'];

/** From tenths of a volt. */
export const voltageTxt = (tenths: number) => `${Math.round(tenths * 0.1)}V`;
/** From hundredths of an ampere. */
export const currentTxt = (hundredths: number) => `${hundredths * 10}mA`;

/** Some answers hold the readings one level deeper. */
export const readingsOf = (dynamicInfo: unknown): DynamicInfo => {
  const info = asRecord<DynamicInfo>(dynamicInfo) as DynamicInfo;
  return asRecord<DynamicInfo>(info.keys ?? info) as DynamicInfo;
};

/** `unitName` holds units that differ from the usual ones, by the name of the reading. */
export function dynamicInfo2ReduxParam({
  dynamicInfo,
  unitName = {},
}: {
  dynamicInfo?: unknown;
  unitName?: Record<string, string | undefined>;
}): NodeReport {
  const readings = readingsOf(dynamicInfo);
  const isTold = (name: string) => readings[name] !== undefined && readings[name] !== null;
  const told = readingNames.filter(isTold).map((name) => [name, keptReading(name, readings[name], unitName[name])]);
  const {failureMode} = readings;
  return {
    ...Object.fromEntries([...told, ...uplinks.filter(isTold).map((name) => [name, readings[name]])]),
    isFailure: failureMode2IsFailure({failureMode: Array.isArray(failureMode) ? failureMode : []}),
  };
}
