// Readings of devices, as the server has them in base units, become the texts that screens show.

import {failureMode2IsFailure} from '../common/driverTypes';
import {t} from '../configs/t';
import {asInteger, asRecord} from '../store/device/input';
import type {NodeReport} from './actions/changes';

export type DynamicInfo = Record<string, unknown>;

const copied = ['uptimeMin', 'uptime', 'lampOnTime', 'driverOpTime', 'ethInfo', 'wifiInfo'];

const defaultUnits: Record<string, string> = {
  voltage: 'V',
  ledPower: 'W',
  inputVoltage: 'V',
  inputPower: 'W',
  inputFrequency: 'Hz',
  temperature: '℃',
  internalTemperature: '℃',
  externalTemperature: '℃',
  activeEnergy: 'Wh',
  CO2: 'ppm',
  humidity: '%RH',
  illuminance: 'Lux',
};

/** Rounded first: 1.001 A is 1001 mA, although the product lies a trace below. */
const milliamperes = (amperes: unknown) => `${Math.trunc(Number((Number(amperes) * 1000).toFixed(6)))}mA`;

/** From tenths of a volt. */
export const voltageTxt = (tenths: number) => `${Math.round(tenths * 0.1)}V`;
/** From hundredths of an ampere. */
export const currentTxt = (hundredths: number) => `${hundredths * 10}mA`;
export const failureModeTxt = (code: unknown) => String(asInteger(code) || t('NoFailure'));

const forms: Record<string, (value: unknown, unit?: string) => unknown> = {
  ...Object.fromEntries(copied.map((name) => [name, (value: unknown) => value])),
  ...Object.fromEntries(
    Object.entries(defaultUnits).map(([name, byDefault]) => [
      name,
      (value: unknown, unit = byDefault) => `${value}${unit}`,
    ]),
  ),
  current: (value, unit) => (unit ? `${value}${unit}` : milliamperes(value)),
  inputCurrent: (value, unit) => (unit ? `${value}${unit}` : milliamperes(value)),
  powerFactor: (value, unit) => (unit ? `${value}${unit}` : value),
  failureMode: failureModeTxt,
  operativeMode: asInteger,
};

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
  const texts = Object.entries(forms).flatMap(([name, form]) => {
    const value = readings[name];
    if (value === undefined || value === null) return [];
    const unit = unitName[name] || undefined;
    return [[name, Array.isArray(value) ? value.map((one) => form(one, unit)) : form(value, unit)]];
  });
  const {failureMode} = readings;
  return {
    ...Object.fromEntries(texts),
    isFailure: failureMode2IsFailure({failureMode: Array.isArray(failureMode) ? failureMode : []}),
  };
}
