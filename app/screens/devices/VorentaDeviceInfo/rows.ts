// What the page tells of a device, section by section, as pairs of words. Keys in capitals are the same in every language.

import {type DriverProfile, driverTypeLabel} from '../../../common/driverProfile';
import {checkNodeIsFlexModule, modelOf} from '../../../common/nodeKinds';
import {readingNames, readings, shownReading} from '../../../common/readings';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {asRecord} from '../../../store/device/input';
import type {MeshNodeOnline} from '../../../store/device/state';
import {toHex} from '../../../utils/hex';

export interface InfoRow {
  label: string;
  value: string;
}

const textOf = (value: unknown): string => (value === undefined || value === null ? '' : String(value));
const isHeld = (value: unknown) => value !== undefined && value !== null;

export const addressRows = ({m, a}: MeshNode): InfoRow[] => [
  {label: 'SN', value: m.replaceAll(':', '')},
  {label: t('MacAddress'), value: m},
  {label: t('ShortAddress'), value: toHex(a, 4)},
];

/** Models and versions of the device and of its second unit, where it has one; `isAwaited`: that is not known yet. */
export function versionRows(
  node: MeshNode,
  isGateway: boolean,
  online: MeshNodeOnline = {},
  isAwaited = false,
): InfoRow[] {
  const first = isGateway ? 'Main' : 'Dongle';
  const second = isGateway ? 'Component' : checkNodeIsFlexModule({node}) ? 'Profile' : 'Proxy';
  const {baseModelName, hwvr, swvr, proxyModelName, proxyHwvr, proxySwvr} = online;
  return [
    {label: `${first} model`, value: baseModelName || modelOf(node)},
    {label: `${first} HWVR`, value: textOf(hwvr)},
    {label: `${first} SWVR`, value: textOf(swvr)},
    ...[
      {label: `${second} model`, value: textOf(proxyModelName)},
      {label: `${second} HWVR`, value: textOf(proxyHwvr)},
      {label: `${second} SWVR`, value: textOf(proxySwvr)},
    ].filter(({value}) => value || isAwaited),
  ];
}

/** What most lamps tell. */
const usualReadings: readonly (typeof readingNames)[number][] = [
  'voltage',
  'current',
  'failureMode',
  'inputVoltage',
  'inputCurrent',
  'inputPower',
  'inputFrequency',
  'powerFactor',
  'uptime',
  'activeEnergy',
  'temperature',
  'operativeMode',
];

/** None for a device that tells next to nothing; `isAwaited`: what a lamp is about to tell has its place already. */
export function telemetryRows(online: MeshNodeOnline = {}, isAwaited = false): InfoRow[] {
  if (!online.inputFrequency && !online.CO2 && !isHeld(online.uptime))
    return isAwaited ? usualReadings.map((name) => ({label: t(readings[name].label), value: ''})) : [];
  return readingNames.flatMap((name) => {
    const value = shownReading(name, online[name]);
    return value === undefined ? [] : [{label: t(readings[name].label), value}];
  });
}

const uplinks = [
  ['ETH IP', 'ethInfo', 'ip'],
  ['ETH Mask', 'ethInfo', 'netmask'],
  ['ETH Gateway', 'ethInfo', 'gateway'],
  ['ETH DNS', 'ethInfo', 'dns'],
  ['ETH DHCP', 'ethInfo', 'dhcp'],
  ['WIFI SSID', 'wifiInfo', 'ssid'],
  ['WIFI IP', 'wifiInfo', 'ip'],
  ['WIFI MASK', 'wifiInfo', 'netmask'],
  ['WIFI Gateway', 'wifiInfo', 'gateway'],
  ['WIFI DNS', 'wifiInfo', 'dns'],
] as const;

export const uplinkRows = (online: MeshNodeOnline = {}): InfoRow[] =>
  uplinks.map(([label, uplink, field]) => ({
    label,
    value: textOf(asRecord<Record<string, unknown>>(online[uplink])[field]),
  }));

export function profileRows(profile: DriverProfile): InfoRow[] {
  const {powerUpLevel, autoDetect, channel, driverType, modbusAddress, rs485Cfg} = profile;
  const rows: [string, unknown][] = [
    [t('PowerUpLevel'), powerUpLevel],
    [t('AutoDetect'), isHeld(autoDetect) ? t(autoDetect ? 'Yes' : 'No') : undefined],
    [t('Channel'), channel],
    [t('driverType'), isHeld(driverType) ? driverTypeLabel(profile) : undefined],
    [`Modbus ${t('Address')}`, modbusAddress],
  ];
  if (rs485Cfg) {
    const {baudRate, dataBits, parity, stopBits} = rs485Cfg;
    rows.push(
      [t('baudRate'), textOf(baudRate)],
      [t('dataBits'), textOf(dataBits)],
      [t('parity'), textOf(parity)],
      [t('stopBits'), textOf(stopBits)],
    );
  }
  return rows.flatMap(([label, value]) => (isHeld(value) ? [{label, value: String(value)}] : []));
}
