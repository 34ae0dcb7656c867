// What devices measure and count, in the order in which their page tells it. A new reading is a row here: lamps, servers
// and their reports may then name it, the store keeps it, and the page shows it.

import {t} from '../configs/t';
import type {TextKey} from '../i18n';
import {formatHours, formatMinutes, formatSeconds} from '../utils/dates';

interface Reading {
  label: TextKey;
  /** where the device names no other */
  unit?: string;
  /** The number as the store keeps it, for one that has more to it than its unit. */
  form?(value: unknown, unit?: string): unknown;
  /** What is kept as it is shown, for one that has no unit. */
  shown?(value: never): string;
  /** 0 and empty texts are readings too. */
  isShownEmpty?: boolean;
}

const withUnit = (value: unknown, unit = '') => (unit ? `${value}${unit}` : value);
/** Rounded first: 1.001 A is 1001 mA, although the product lies a trace below. */
const current = (amperes: unknown, unit?: string) =>
  unit ? withUnit(amperes, unit) : `${Math.trunc(Number((Number(amperes) * 1000).toFixed(6)))}mA`;
export const failureModeTxt = (code: unknown): string => String(Math.trunc(Number(code)) || t('NoFailure'));

const table = {
  voltage: {label: 'Voltage', unit: 'V', isShownEmpty: true},
  current: {label: 'Current', form: current, isShownEmpty: true},
  ledPower: {label: 'LedPower', unit: 'W', isShownEmpty: true},
  failureMode: {label: 'FailureInformation', form: failureModeTxt, isShownEmpty: true},
  inputVoltage: {label: 'InputVoltage', unit: 'V'},
  inputCurrent: {label: 'InputCurrent', form: current},
  inputPower: {label: 'InputPower', unit: 'W'},
  inputFrequency: {label: 'InputFrequency', unit: 'Hz'},
  powerFactor: {label: 'PowerFactor', isShownEmpty: true},
  uptimeMin: {label: 'Uptime', shown: formatMinutes, isShownEmpty: true},
  uptime: {label: 'Uptime', shown: formatSeconds, isShownEmpty: true},
  lampOnTime: {label: 'LampOnTime', shown: formatHours, isShownEmpty: true},
  driverOpTime: {
    label: 'DriverTotalOperationTime',
    shown: (hours: number) => `${hours} ${t('Hour')}`,
    isShownEmpty: true,
  },
  activeEnergy: {label: 'ActiveEnergy', unit: 'Wh'},
  temperature: {label: 'Temperature', unit: '℃'},
  internalTemperature: {label: 'InternalTemperature', unit: '℃'},
  externalTemperature: {label: 'ExternalTemperature', unit: '℃'},
  operativeMode: {label: 'OperativeMode', form: (mode) => Math.trunc(Number(mode)) || 0, isShownEmpty: true},
  humidity: {label: 'Humidity', unit: '%RH'},
  CO2: {label: 'CO2', unit: 'ppm'},
  illuminance: {label: 'Illuminance', unit: 'Lux'},
} satisfies Record<string, Reading>;

type ReadingName = keyof typeof table;
/** As the store keeps them, with their units; absent or null: not told yet. */
export type Readings = {[name in ReadingName]?: string | number | string[] | null};

export const readings: Record<ReadingName, Reading> = table;
export const readingNames = Object.keys(table) as ReadingName[];

/** What the store keeps of a number, or of a list with one for each channel. `unit`: as the device names it. */
export function keptReading(name: ReadingName, value: unknown, unit?: string): Readings[ReadingName] {
  const {form = withUnit, unit: byDefault, shown} = readings[name];
  const kept = (one: unknown) => (shown ? one : form(one, unit || byDefault));
  return (Array.isArray(value) ? value.map(kept) : kept(value)) as Readings[ReadingName];
}

/** What the page shows of it; nothing where there is nothing to show. */
export function shownReading(name: ReadingName, kept: Readings[ReadingName]): string | undefined {
  const {shown, isShownEmpty} = readings[name];
  if (kept === undefined || kept === null || !(kept || isShownEmpty)) return undefined;
  if (Array.isArray(kept)) return kept.join(', ');
  return shown ? shown(kept as never) : String(kept);
}
