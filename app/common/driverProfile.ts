// How the driver of a lamp is set up. Lamps and screens count the driver types, servers name them.

import {driver_type, driver_type_new} from './driverTypes';

export interface Rs485Cfg {
  baudRate: number;
  dataBits: number;
  parity: string;
  stopBits: number;
}

/** A profile without `powerUpLevel` is one of the older form, with driver types of its own. */
export interface DriverProfile {
  driverType?: number;
  channel?: number;
  /** percent; 255: as before */
  powerUpLevel?: number;
  autoDetect?: 0 | 1;
  rs485Cfg?: Rs485Cfg;
  modbusAddress?: number;
}

/** The same as servers have it. */
export interface CloudProfile extends Omit<DriverProfile, 'driverType' | 'autoDetect'> {
  /** a label */
  driverType?: string;
  /** percent; −1: as before */
  powerUpLevel?: number;
  autoDetect?: boolean;
}

const BEFORE = 255;
const BEFORE_IN_CLOUD = -1;
const UNKNOWN = 255;

export const isOldProfile = ({powerUpLevel}: Pick<DriverProfile, 'powerUpLevel'>) => typeof powerUpLevel !== 'number';
export const driverTypesOf = (profile: Pick<DriverProfile, 'powerUpLevel'>) =>
  isOldProfile(profile) ? driver_type : driver_type_new;
export const driverTypeLabel = (profile: DriverProfile): string =>
  driverTypesOf(profile).find(({value}) => value === profile.driverType)?.label ?? '';

export function profileCfg2Ascii({profileCfg}: {profileCfg: DriverProfile}): CloudProfile {
  const {driverType, powerUpLevel, autoDetect, ...rest} = profileCfg;
  return {
    ...rest,
    driverType: driverTypesOf(profileCfg).find(({value}) => value === driverType)?.label,
    ...(autoDetect !== undefined && {autoDetect: autoDetect === 1}),
    ...(typeof powerUpLevel === 'number' && {powerUpLevel: powerUpLevel === BEFORE ? BEFORE_IN_CLOUD : powerUpLevel}),
  };
}

export function profileOfCloud(profile: CloudProfile): DriverProfile {
  const {driverType, powerUpLevel, autoDetect, ...rest} = profile;
  return {
    ...rest,
    ...(driverType !== undefined && {
      driverType: driverTypesOf(profile).find(({label}) => label === driverType)?.value ?? UNKNOWN,
    }),
    ...(autoDetect !== undefined && {autoDetect: autoDetect === true ? 1 : 0}),
    ...(typeof powerUpLevel === 'number' && {powerUpLevel: powerUpLevel === BEFORE_IN_CLOUD ? BEFORE : powerUpLevel}),
  };
}
