/*
 * Checks the light string by sending it packets and reading its newest vendor report.
 * `claimedString` prepares both tests: it claims the string of a fresh building, links the phone
 * to it and returns the helpers. One test loses part of a file and repairs it, the other follows
 * the reports on a scene. Time is simulated, so a packet has its effect only after a `pass`.
 */
import {expect, test} from 'vitest';
import {readFields} from '../../../app/mesh/packets/fields';
import {bigDataSteps, dataReports, lightStringPackets as packets} from '../../../app/mesh/packets/lightString';
import type {StackVendorMessage} from '../../../app/platform/meshStack/types';
import {pass, start} from './testPhone';

const ADDRESS = 4;

async function claimedString() {
  const phone = await start('fresh', {isLinked: false});
  const device = phone.building.state.devices.find(({string}) => string);
  if (!device?.string) throw new Error('no light string');
  const claim = phone.stack.configNode({macAddress: device.mac, meshAddress: ADDRESS}, [], 0, true);
  phone.stack.autoConnect();
  // The time has to pass before the claim is awaited; the other way round, the await would wait
  // for timers that nobody moves on.
  await pass(3000);
  await claim;
  // A function, so that each call reads the latest report instead of the one at the time of the
  // claim.
  const params = () => (phone.events('notificationVendorResponse').flat() as StackVendorMessage[]).at(-1)?.params ?? [];
  return {...phone, device, string: device.string, params};
}

test('a light string names the chunks of a file that it misses, and keeps the whole one', async () => {
  const {building, tell, device, string, params} = await claimedString();
  const chunks = [[1, 2, 3], [4, 5, 6], [7]];
  const transfer = (chunksIndex: number, lostRetry: number) =>
    tell({opcode: packets.scene.opcode, request: bigDataSteps.transfer}, ADDRESS, {
      scene: 161,
      speed: 0,
      reserve: 0,
      r: 0,
      g: 0,
      b: 0,
      lostRetry,
      datasIndex: 0,
      datasCount: 1,
      chunksIndex,
      chunksCount: chunks.length,
      sceneMode: 0,
      fileType: 2,
      length: chunks[chunksIndex].length,
      chunk: chunks[chunksIndex],
    });
  const save = (lostRetry: number) =>
    tell(packets.saveData, ADDRESS, {lostRetry, maxChunkLength: 3, fileType: 2, fileVersion: 9, name: '7.bmp'});

  transfer(0, 0);
  // Lets the first chunk go out before the loss is ordered. Otherwise the order would hit chunk 0
  // instead of chunk 1.
  await pass(300);
  building.order({kind: 'lost', mac: device.mac, times: 1});
  transfer(1, 0);
  transfer(2, 0);
  // The name travels only with the save, and this is also what makes the string report its gaps.
  save(0);
  await pass(1000);
  expect(readFields(dataReports.lostChunks, params())).toMatchObject({fileName: '7.bmp', lostChunks: [1]});
  transfer(1, 0x80);
  save(0x80);
  await pass(1000);
  expect(readFields(dataReports.files, params())).toMatchObject({fileType: 2, files: [{version: 9, name: '7.bmp'}]});
  // Only chunk 1 was sent again, so [1, 2, 3, 4, 5, 6, 7] shows that chunks 0 and 2 were kept from
  // the first round.
  expect(string.files[0].content).toEqual(chunks.flat());
});

test('the string that was chosen for it reports what is shown', async () => {
  const {tell, string, params, device} = await claimedString();
  tell(packets.syncSelect, ADDRESS, {address: ADDRESS});
  tell(packets.scene, ADDRESS, {scene: 5, speed: 6, rest: [1, 0, 255, 0, 0]});
  await pass(1000);
  expect([string.scene, string.speed, device.isOn]).toEqual([5, 6, true]);
  expect(readFields(packets.syncSelect.reply, params())).toEqual({onOff: 1, scene: 5});
  // Sent to the string at address 4, but the list inside names only address 5, so the string has
  // to stay on.
  tell(packets.onOff, ADDRESS, {onOff: 0, addresses: [ADDRESS + 1]});
  await pass(500);
  expect(device.isOn).toBe(true);
});
