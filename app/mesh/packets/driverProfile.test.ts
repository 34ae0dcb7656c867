/*
 * Pins down how the bytes of a driver profile and the profile object turn into each other. The
 * rows of the first table must hold for reading, writing and the form that the server keeps; those
 * of the second are only read. Two more tests cover values that cannot be written and identities
 * that end early.
 */
import {expect, test} from 'vitest';
import {type DriverProfile, profileCfg2Ascii, profileOfCloud} from '../../common/driverProfile';
import {readDriverProfile, writeDriverProfile} from './driverProfile';
import {readStaticInfo} from './staticInfo';

/**
 * Packs into 0x33: rate index 3 in the low four bits, then 1 for 8 data bits, 1 for even parity, 0
 * for one stop bit.
 */
const rs485Cfg = {baudRate: 9600, dataBits: 8, parity: 'even', stopBits: 1};

// The length tells the forms apart: from four bytes on the driver type comes first, with fewer the
// channel does.
test.each<[number[], DriverProfile]>([
  [[0, 3, 100, 1, 0x33, 7], {driverType: 0, channel: 3, powerUpLevel: 100, autoDetect: 1, rs485Cfg, modbusAddress: 7}],
  [[4, 3, 255, 0], {driverType: 4, channel: 3, powerUpLevel: 255, autoDetect: 0}],
  [[4, 0x33, 1], {channel: 4, rs485Cfg, modbusAddress: 1}],
  [[2, 1], {channel: 2, driverType: 1}],
  [[2], {channel: 2}],
])('%j is the profile %j, in both directions and on the server', (bytes, profile) => {
  expect(readDriverProfile(bytes)).toEqual(profile);
  expect(writeDriverProfile(profile)).toEqual(bytes);
  expect(profileOfCloud(profileCfg2Ascii({profileCfg: profile}))).toEqual(profile);
});

// Type 5 reads as channel 2 whatever its byte says, and type 255 drops all that follows it.
test.each([
  [[5, 3, 100, 1], {driverType: 5, channel: 2, powerUpLevel: 100, autoDetect: 1}],
  [[255, 3, 100, 1, 0], {driverType: 255}],
  [
    [3, 0xe9, 1],
    {channel: 3, rs485Cfg: {baudRate: 115200, dataBits: 7, parity: 'none', stopBits: 2}, modbusAddress: 1},
  ],
  [[], {}],
])('%j reads %j', (bytes, profile) => {
  expect(readDriverProfile(bytes)).toEqual(profile);
});

test('a value that a lamp has no number for is not written, and an unknown driver of the server is unknown here', () => {
  const profile = {channel: 1, powerUpLevel: 0, rs485Cfg: {...rs485Cfg, baudRate: 300}};
  expect(writeDriverProfile(profile)).toBeUndefined();
  expect(profileOfCloud({driverType: 'newer', powerUpLevel: -1})).toEqual({driverType: 255, powerUpLevel: 255});
});

test('what a device leaves out at the end of its identity is missing, not made up', () => {
  const bytes = [0, 1, 2, 1, 0, 0, 1, 0, 5, 5, 0x1f, 0, 60, 0, 36, 3, 0];
  expect(readStaticInfo(bytes)).toMatchObject({
    lightSn: '',
    series: '0x5',
    model: '0x1F',
    maxPower: 60,
    maxVoltage: 36,
    channel: 3,
    commType: '0x0',
    manuDate: 0,
    version: [
      {type: 'BASE', model: 'QM_T7_D0L1', swvr: '2.1.0.0', hwvr: '1.0', deltaOtaSupport: true, secureBootEnable: false},
    ],
  });
  // The model is the hex of the bytes at 9 to 16.
  expect(readStaticInfo([...bytes, ...Array(25).fill(1)]).version?.[1].model).toBe('051F003C00240300');
  expect(readStaticInfo([])).toMatchObject({series: '', commType: '', version: []});
});
