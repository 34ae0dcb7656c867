// What the page tells of a device, section by section, as pairs of words. Keys in capitals are the same in every language.

import {type DriverProfile, driverTypeLabel} from '../../../common/driverProfile';
import {checkNodeIsFlexModule, modelOf} from '../../../common/nodeKinds';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {asRecord} from '../../../store/device/input';
import type {MeshNodeOnline} from '../../../store/device/state';
import {formatHours, formatMinutes, formatSeconds} from '../../../utils/dates';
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

/** Models and versions of the device and of its second unit, where it has one. */
export function versionRows(node: MeshNode, isGateway: boolean, online: MeshNodeOnline = {}): InfoRow[] {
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
    ].filter(({value}) => value),
  ];
}

type Form = (value: never) => string;
const listed = (values: readonly string[]) => values.join(', ');

/** In the order of the page. `isShownEmpty`: 0 and empty texts are readings too. */
const telemetry: readonly [TextKey, keyof MeshNodeOnline, (Form | 'isShownEmpty')?][] = [
  ['Voltage', 'voltage', listed],
  ['Current', 'current', listed],
  ['LedPower', 'ledPower', listed],
  ['FailureInformation', 'failureMode', listed],
  ['InputVoltage', 'inputVoltage'],
  ['InputCurrent', 'inputCurrent'],
  ['InputPower', 'inputPower'],
  ['InputFrequency', 'inputFrequency'],
  ['PowerFactor', 'powerFactor', 'isShownEmpty'],
  ['Uptime', 'uptimeMin', formatMinutes],
  ['Uptime', 'uptime', formatSeconds],
  ['LampOnTime', 'lampOnTime', formatHours],
  ['DriverTotalOperationTime', 'driverOpTime', (hours: number) => `${hours} ${t('Hour')}`],
  ['ActiveEnergy', 'activeEnergy'],
  ['Temperature', 'temperature'],
  ['InternalTemperature', 'internalTemperature'],
  ['ExternalTemperature', 'externalTemperature'],
  ['OperativeMode', 'operativeMode', 'isShownEmpty'],
  ['Humidity', 'humidity'],
  ['CO2', 'CO2'],
  ['Illuminance', 'illuminance'],
];

/** None for a device that tells next to nothing. */
export function telemetryRows(online: MeshNodeOnline = {}): InfoRow[] {
  if (!online.inputFrequency && !online.CO2 && !isHeld(online.uptime)) return [];
  return telemetry.flatMap(([key, field, form]) => {
    const value = online[field];
    if (form ? !isHeld(value) : !value) return [];
    return [{label: t(key), value: typeof form === 'function' ? form(value as never) : String(value)}];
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
