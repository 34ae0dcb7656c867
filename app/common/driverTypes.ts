// What a lamp drives its channels with, as its profile and its settings byte tell it.

import {type ModelIdEntry, model_id_without_gateway, modelLabel} from './models';

const UNKNOWN_DRIVER = 0xff;

/** The label is stored by the server, the value by the device. Older profiles, those without `powerUpLevel`: */
export const driver_type: readonly ModelIdEntry[] = [
  {label: 'BLD', value: 0},
  {label: 'YFT_MULTIPLE', value: 1},
  {label: 'YFT_SINGLE', value: 2},
  {label: 'UNSET', value: UNKNOWN_DRIVER},
];

export const driver_type_new: readonly ModelIdEntry[] = [
  {label: 'modbus-bld', value: 0},
  {label: '0~10v', value: 1},
  {label: 'mocdd-bld', value: 2},
  {label: 'mocdd-yft', value: 3},
  {label: 'dd-yft', value: 4},
  {label: 'raw-laser', value: 5},
  {label: 'dmx512-rdm-bld', value: 6},
  {label: 'unknown', value: UNKNOWN_DRIVER},
];

/** RS-485 parameters; the settings byte of a driver holds indexes into these lists. */
export const baudrate = [1200, 2400, 4800, 9600, 19200, 38400, 57600, 115200] as const;
export const databits = [7, 8] as const;
export const parity = ['none', 'even', 'odd'] as const;
export const stopbits = [1, 2] as const;

interface OfNode {
  node: {t?: number} | null | undefined;
}

export const canModifyDriverType = ({node}: OfNode) => modelLabel(node?.t)?.endsWith('LX') ?? false;

export function isDriverTypeSelectable({node}: OfNode): boolean {
  const label = model_id_without_gateway.find(({value}) => value === node?.t)?.label;
  return label !== undefined && (label.endsWith('X') || label === 'QM_T7_B2S0');
}

export const driverTypesWithout0xff = ({driverTypes = []}: {driverTypes?: readonly ModelIdEntry[]}) =>
  driverTypes.filter(({value}) => value !== UNKNOWN_DRIVER);

export const getMaxChannelByDriverType = ({driverType}: {driverType?: number | null}) => (driverType === 1 ? 2 : 5);

/** Number at the end of the name of the firmware's head file. */
export function getFwHeadFileNumberByDriverType({driverType}: {driverType?: number | null}): number | undefined {
  if (driverType === undefined || driverType === null || driverType === UNKNOWN_DRIVER) return undefined;
  return Math.min(driverType, 2) + 1;
}

/** The same for a device of this type and model. Some lamps tell their readings as their driver wants it. */
export const headFileNumber = (t: number | undefined, model: string, driverType?: number): number | undefined =>
  (isDriverTypeSelectable({node: {t}}) ? getFwHeadFileNumberByDriverType({driverType}) : Number(model.at(-1)) + 1) ||
  undefined;

export const failureMode2IsFailure = ({
  failureMode,
  noFailureValue = 0,
}: {
  failureMode?: readonly unknown[] | null;
  noFailureValue?: unknown;
}) => (failureMode ?? []).some((mode) => mode !== noFailureValue);
