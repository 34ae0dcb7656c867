// Driver profiles as lamps tell and take them.

import {type DriverProfile, isOldProfile, type Rs485Cfg} from '../../common/driverProfile';
import {baudrate, databits, driver_type_new, parity, stopbits} from '../../common/driverTypes';
import {readFields, writeFields} from './fields';
import {profileForm, profileLayouts} from './vorenta';

/**
 * Bits 0 to 3 choose the rate, 4 the data bits, 5 and 6 the parity, 7 the stop bits. So 0xe9 has
 * rate index 9, 7 data bits, parity index 3, which comes out as none, and 2 stop bits.
 */
const readRs485 = (byte: number): Rs485Cfg => ({
  baudRate: baudrate[byte & 15] ?? 115200,
  dataBits: databits[(byte >> 4) & 1],
  parity: parity[(byte >> 5) & 3] ?? 'none',
  stopBits: stopbits[byte >> 7],
});

/** Nothing when the byte has no place for a value. */
function writeRs485({baudRate, dataBits, parity: parityName, stopBits}: Rs485Cfg): number | undefined {
  // Must stand in the same order as the values in the next line, which are looked up by place.
  const lists: readonly (readonly unknown[])[] = [baudrate, databits, parity, stopbits];
  const indexes = [baudRate, dataBits, parityName, stopBits].map((value, place) => lists[place].indexOf(value));
  // A -1 shifted into the byte would set the bits of its neighbours too.
  if (indexes.includes(-1)) return undefined;
  const [baud, data, parityIndex, stop] = indexes;
  // Nothing is masked here, so a list must not outgrow its bits: 16 rates, 4 parities, 2 of the
  // others.
  return baud | (data << 4) | (parityIndex << 5) | (stop << 7);
}

const SERIAL_DRIVER = 'modbus-bld';
const LASER_DRIVER = 'raw-laser';
const LASER_CHANNELS = 2;

function readCurrent(bytes: readonly number[]): DriverProfile {
  const {driverType, channel, powerUpLevel, autoDetect, rs485, modbusAddress} = readFields(
    profileLayouts.current,
    bytes,
  );
  const label = driver_type_new.find(({value}) => value === driverType)?.label;
  // Without a known driver the other bytes have no sure meaning, so only the type is kept.
  if (!label || label === 'unknown') return {driverType};
  return {
    driverType,
    channel: label === LASER_DRIVER ? LASER_CHANNELS : channel,
    powerUpLevel,
    autoDetect: autoDetect & 1 ? 1 : 0,
    ...(label === SERIAL_DRIVER && rs485 !== undefined && {rs485Cfg: readRs485(rs485), modbusAddress}),
  };
}

export function readDriverProfile(bytes: readonly number[]): DriverProfile {
  // Missing bytes read as 0, so an empty answer would otherwise look like a real profile.
  if (!bytes.length) return {};
  const form = profileForm(bytes.length);
  if (form === 'current') return readCurrent(bytes);
  if (form === 'old') return readFields(profileLayouts.old, bytes);
  const {channel, rs485, modbusAddress} = readFields(profileLayouts.oldRs485, bytes);
  return {channel, rs485Cfg: readRs485(rs485), modbusAddress};
}

/** Nothing when the lamp cannot be told a value. */
export function writeDriverProfile(profile: DriverProfile): number[] | undefined {
  const {driverType = 0, channel = 0, powerUpLevel = 0, autoDetect = 0, rs485Cfg, modbusAddress = 0} = profile;
  const rs485 = rs485Cfg && writeRs485(rs485Cfg);
  // Tells settings that do not fit the byte from a profile that has none, which goes on without
  // the serial part.
  if (rs485Cfg && rs485 === undefined) return undefined;
  const serial = rs485 === undefined ? undefined : {rs485, modbusAddress};
  if (!isOldProfile(profile)) {
    return writeFields(profileLayouts.current, {driverType, channel, powerUpLevel, autoDetect, ...serial});
  }
  // An old profile with serial settings goes out without its driver type. Otherwise type 0 is left
  // out like a missing one, so {channel: 2} becomes [2].
  return serial
    ? writeFields(profileLayouts.oldRs485, {channel, ...serial})
    : writeFields(profileLayouts.old, {channel, driverType: driverType || undefined});
}
