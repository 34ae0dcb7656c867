import {expect, test} from 'vitest';
import {headFileOf} from '../../../common/headFile';
import type {MeshNode} from '../../../common/records';
import type {MeshNodeOnline} from '../../../store/device/state';
import {stranger} from './deviceOf';
import {addressRows, type InfoRow, profileRows, telemetryRows, uplinkRows, versionRows} from './rows';

const node = (t: number, p = {}) => ({...stranger('A4:C1:38:00:10:01'), a: 0x12, t, p}) as MeshNode;
const words = (rows: InfoRow[]) => rows.map(({label, value}) => `${label}: ${value}`);

test.each<[MeshNodeOnline, string[]]>([
  [{voltage: ['36V']}, []],
  [
    {inputFrequency: '50Hz', voltage: [], uptimeMin: 0, uptime: 90061, powerFactor: 0, activeEnergy: '', CO2: null},
    ['Voltage: ', 'Input frequency: 50Hz', 'Power factor: 0', 'Uptime: 00h 00m 00s', 'Uptime: 1d 01h 01m 01s'],
  ],
  [
    {uptime: 0, failureMode: ['7', 'No failure'], lampOnTime: 25, driverOpTime: 3},
    [
      'Failure information: 7, No failure',
      'Uptime: 00h 00m 00s',
      'Lamp on time: 1d 01h 00m 00s',
      'Driver total operation time: 3 Hour',
    ],
  ],
])('readings %j are told as %j', (online, told) => expect(words(telemetryRows(online))).toEqual(told));

test('what a device is comes from its record until it has told more', () => {
  expect(words(addressRows(stranger('A4:C1:38:00:10:01')))).toEqual([
    'SN: A4C138001001',
    'MAC address: A4:C1:38:00:10:01',
    'Short address: 0x0000',
  ]);
  expect(words(versionRows(node(64, {t: 67}), true))).toEqual([
    'Main model: GW_VELK_ESC1',
    'Main HWVR: ',
    'Main SWVR: ',
  ]);
  const online = {baseModelName: 'B', hwvr: '1.0', swvr: '2.0', proxyModelName: 'P', proxyHwvr: '', proxySwvr: '3.0'};
  expect(words(versionRows(node(48), false, online)).slice(3)).toEqual(['Profile model: P', 'Profile SWVR: 3.0']);
  expect(words(uplinkRows({ethInfo: {ip: '10.0.0.2', dhcp: false}})).filter((row) => !row.endsWith(': '))).toEqual([
    'ETH IP: 10.0.0.2',
    'ETH DHCP: false',
  ]);
});

test('driver types go by the age of the profile', () => {
  expect(words(profileRows({driverType: 2, channel: 1}))).toEqual(['Channel: 1', 'driver type: YFT_SINGLE']);
  const rs485Cfg = {baudRate: 9600, dataBits: 8, parity: 'none', stopBits: 1};
  expect(words(profileRows({driverType: 1, powerUpLevel: 255, autoDetect: 0, modbusAddress: 0, rs485Cfg}))).toEqual([
    'Power up level: 255',
    'Auto detect: No',
    'driver type: 0~10v',
    'Modbus Address: 0',
    'baud rate: 9600',
    'data bits: 8',
    'parity: none',
    'stop bits: 1',
  ]);
});

test.each([
  [node(0), undefined, 'light1'],
  [node(5), undefined, 'light3'],
  [node(6), 0, 'light1'],
  [node(6), 4, 'light3'],
  [node(6), 255, 'light'],
  [node(32), undefined, 'sensor2'],
  [node(64, {t: 67}), undefined, 'gateway2'],
  [node(64), undefined, 'gateway'],
])('readings of %j with driver type %s have the layout %s', (device, driverType, layout) =>
  expect(headFileOf(device, driverType)).toBe(layout),
);
