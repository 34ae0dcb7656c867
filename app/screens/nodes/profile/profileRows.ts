// What of a driver profile can be chosen, and what a complete one has.

import {type DriverProfile, driverTypeLabel, driverTypesOf, type Rs485Cfg} from '../../../common/driverProfile';
import {baudrate, databits, driverTypesWithout0xff, parity, stopbits} from '../../../common/driverTypes';
import {t} from '../../../configs/t';
import type {PickerOption} from '../../../shell/widgets';

/**
 * Stands in the same field as the percentages, outside their range of 0 to 100.
 */
const PREVIOUS_STATE = 255;
const MOST_PERCENT = 100;
/**
 * The choices run from 0 to 6, since upTo starts at 0 here.
 */
const MODBUS_ADDRESSES = 7;
const defaultRs485: Rs485Cfg = {baudRate: 115200, dataBits: 8, parity: 'none', stopBits: 1};

const option = (value: number | string): PickerOption => ({label: String(value), value});
/**
 * Gives count consecutive numbers from first on: upTo(5, 1) gives 1 to 5, upTo(101) gives 0 to
 * 100.
 */
const upTo = (count: number, first = 0) => Array.from({length: count}, (_, i) => option(first + i));

export const powerUpLevels = (): PickerOption[] => [
  {label: t('PreviousState'), value: PREVIOUS_STATE},
  ...upTo(MOST_PERCENT + 1),
];
/**
 * Channels count from 1, so most is also the highest one offered.
 */
export const channels = (most: number): PickerOption[] => upTo(most, 1);

export const driverTypes = (profile: DriverProfile): PickerOption[] => [
  ...driverTypesWithout0xff({driverTypes: driverTypesOf(profile)}),
];
/**
 * Decided by the label's text, so a Modbus type whose label starts otherwise would lose its rows
 * and its completeness check.
 */
export const isModbus = (profile: DriverProfile): boolean => driverTypeLabel(profile).startsWith('modbus');

/**
 * The order of the keys is the order of the rows. The satisfies clause makes a new field of
 * Rs485Cfg fail to compile until it has a list here.
 */
const lineLists = {
  baudRate: baudrate,
  dataBits: databits,
  parity,
  stopBits: stopbits,
} satisfies Record<keyof Rs485Cfg, readonly (number | string)[]>;

const lineFields = Object.keys(lineLists) as (keyof Rs485Cfg)[];

interface ModbusRow {
  label: string;
  /**
   * Undefined means not chosen yet. An address of 0 counts as chosen.
   */
  value?: number | string;
  options: PickerOption[];
  change(value: number | string): Partial<DriverProfile>;
}

/** Whatever is chosen first, the rest of the line starts as usual. */
export function modbusRows({modbusAddress, rs485Cfg}: DriverProfile): ModbusRow[] {
  // The default goes only into what a change writes. The rows show rs485Cfg itself, so they stay
  // empty until something has been chosen.
  const line = rs485Cfg ?? defaultRs485;
  return [
    {
      label: `Modbus ${t('Address')}`,
      value: modbusAddress,
      options: upTo(MODBUS_ADDRESSES),
      // Writes the line along with the address, so one choice completes a fresh profile: address 3
      // also brings 115200, 8, none and 1.
      change: (value) => ({modbusAddress: Number(value), rs485Cfg: line}),
    },
    ...lineFields.map((field) => ({
      label: t(field),
      value: rs485Cfg?.[field],
      options: lineLists[field].map(option),
      // Choosing a line value first fills the other three, but the address stays missing and is
      // still asked for.
      change: (value: number | string) => ({rs485Cfg: {...line, [field]: value}}),
    })),
  ];
}

/** Names what a Modbus driver cannot do without. */
export const missingIn = (profile: DriverProfile): string | undefined =>
  isModbus(profile) ? modbusRows(profile).find(({value}) => value === undefined)?.label : undefined;
