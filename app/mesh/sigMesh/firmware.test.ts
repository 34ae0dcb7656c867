/*
 * Checks reading and writing of firmware versions against a simulated mesh. The first test works
 * on the node info as plain hex text; the others send commands and let time pass before they look,
 * as answers and updates come later than the call.
 */
import {expect, test} from 'vitest';
import {pass, startPhone, startWithLightString} from './testPhone';

test('the version of a node stands in its node info and can be replaced there', async () => {
  const {driver} = await startPhone();
  const {nodeInfo} = driver.devices[0];
  const withVersion = (newFwVer: string) => driver.getNodeInfoWithNewFwVer({nodeInfo, newFwVer});
  expect(driver.getFwVerInNodeInfo({nodeInfo})).toBe('60');
  expect(driver.getFwVerInNodeInfo({nodeInfo: withVersion('7b')})).toBe('7b');
  expect(driver.getFwVerInNodeInfo({nodeInfo: ''})).toBe('\0\0');
  // Neither call changes anything: '123' is not two characters long, and withBytes wants more than
  // 56 digits.
  expect([
    withVersion('123'),
    driver.getNodeInfoWithNewFwVer({nodeInfo: nodeInfo.slice(0, 56), newFwVer: '7b'}),
  ]).toEqual([nodeInfo, nodeInfo.slice(0, 56)]);
  // The type goes in at byte 24, low byte first, so 0xfcc8 turns digits 48 to 51 into C8FC.
  const changed = driver.getNodeInfoWithNewType({nodeInfo, newType: 0xfcc8});
  expect(changed).toBe(`${nodeInfo.slice(0, 48)}C8FC${nodeInfo.slice(52)}`);
});

test('strings tell their version, and take another', async () => {
  const {driver, device} = await startWithLightString();
  const versions: unknown[] = [];
  driver.addListener('notificationVendorResponse', (message) =>
    versions.push([message].flat().map(driver.parseVendorResponse)[0]),
  );
  driver.getFirmwareVersion({});
  await pass(500);
  expect(versions).toEqual([{opcode: 'notificationDataGetVersion', meshAddress: 4, version: '60'}]);
  // Bytes 4 and 5 hold the version as characters, 0x37 0x31 for '71'; the 0x38 put at index 4
  // below makes it '81'.
  const image = Uint8Array.of(0x26, 0x80, 0, 0, 0x37, 0x31, 0);
  expect([image, image.slice(1), image.slice(0, 6)].map(driver.isValidFirmware)).toEqual([true, false, false]);
  driver.startOta({meshAddresses: [4], firmware: image});
  await pass(10_000);
  expect(device.version).toBe('71');
  const update = driver.startOta({mac: device.mac, firmware: image.with(4, 0x38)});
  await pass(10_000);
  await update;
  expect(device.version).toBe('81');
});

test('nodes that nobody hears of fail no one who asked for versions', async () => {
  const {driver, building} = await startWithLightString();
  building.change(4, {isPowered: false});
  // Nothing is asserted here: a rejection that nobody catches would fail the run.
  driver.getFirmwareVersion({meshAddress: 4});
  await pass(10_000);
});
