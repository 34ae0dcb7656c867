// Driver profiles as the server keeps them, and as the drivers themselves tell and take them.

import {baudrate, databits, driver_type, driver_type_new, parity, stopbits} from '../../app/common/driverTypes';
import type {ModelIdEntry} from '../../app/common/models';
import {type Layout, readFields, type Values, writeFields} from '../../app/mesh/packets/fields';
import {profileForm, profileLayouts} from '../../app/mesh/packets/vorenta';
import {anyText, flag, oneOf, optional, record, whole} from './fields';
import type {Profile} from './state';

const UNKNOWN = 255;
/** power-up level "as before", on the server and in the driver */
const BEFORE = -1;
const BEFORE_IN_DRIVER = 255;

export const profileField = record({
  driverType: optional(anyText),
  channel: optional(whole(1, 5)),
  powerUpLevel: optional(whole(BEFORE, 100)),
  autoDetect: optional(flag),
  rs485Cfg: optional(
    record({
      baudRate: whole(baudrate[0], baudrate[7]),
      dataBits: whole(databits[0], databits[1]),
      parity: oneOf(...parity),
      stopBits: whole(stopbits[0], stopbits[1]),
    }),
  ),
  modbusAddress: optional(whole(0, 255)),
});

const labelOf = (types: readonly ModelIdEntry[], value: number | undefined) =>
  types.find((type) => type.value === value)?.label;
const typeNamed = (types: readonly ModelIdEntry[], label: string | undefined) =>
  types.find((type) => type.label === label)?.value ?? UNKNOWN;

export const driverTypeOf = ({driverType}: Profile = {}) => (driverType ? typeNamed(driver_type_new, driverType) : 0);

const readRs485 = (byte: number): Profile['rs485Cfg'] => ({
  baudRate: baudrate[byte & 15] ?? 115200,
  dataBits: databits[(byte >> 4) & 1],
  parity: parity[(byte >> 5) & 3] ?? 'none',
  stopBits: stopbits[byte >> 7],
});

const indexIn = (values: readonly unknown[], value: unknown) => Math.max(0, values.indexOf(value));
const writeRs485 = (cfg: NonNullable<Profile['rs485Cfg']>) =>
  indexIn(baudrate, cfg.baudRate) |
  (indexIn(databits, cfg.dataBits) << 4) |
  (indexIn(parity, cfg.parity) << 5) |
  (indexIn(stopbits, cfg.stopBits) << 7);

type AnyProfile = Partial<Values<typeof profileLayouts.current>>;

export function readProfile(params: number[]): Profile {
  const form = profileForm(params.length);
  const {driverType, channel, powerUpLevel, autoDetect, rs485, modbusAddress} = readFields(
    profileLayouts[form] as Layout,
    params,
  ) as AnyProfile;
  return {
    driverType: labelOf(form === 'current' ? driver_type_new : driver_type, driverType),
    channel,
    ...(form === 'current' && {
      powerUpLevel: powerUpLevel === BEFORE_IN_DRIVER ? BEFORE : powerUpLevel,
      autoDetect: autoDetect === 1,
    }),
    ...(rs485 !== undefined && {rs485Cfg: readRs485(rs485), modbusAddress}),
  };
}

/** A profile without a power-up level is one of the old form. */
export function writeProfile({
  driverType,
  channel = 1,
  powerUpLevel,
  autoDetect,
  rs485Cfg,
  modbusAddress = 0,
}: Profile) {
  const rs485 = rs485Cfg && writeRs485(rs485Cfg);
  if (powerUpLevel !== undefined) {
    return writeFields(profileLayouts.current, {
      driverType: typeNamed(driver_type_new, driverType),
      channel,
      powerUpLevel: powerUpLevel === BEFORE ? BEFORE_IN_DRIVER : powerUpLevel,
      autoDetect: Number(autoDetect ?? false),
      ...(rs485 !== undefined && {rs485, modbusAddress}),
    });
  }
  if (rs485 !== undefined) return writeFields(profileLayouts.oldRs485, {channel, rs485, modbusAddress});
  return writeFields(profileLayouts.old, {
    channel,
    driverType: driverType ? typeNamed(driver_type, driverType) : undefined,
  });
}
