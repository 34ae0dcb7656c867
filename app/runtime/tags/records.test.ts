/*
 * Checks how the two records of a tag are laid out and sealed, against the memory of a simulated
 * tag. Records are made by the code under test, then opened by a decryption of the test's own or
 * read back through the same code. The tests share one nfc, so a tag must be held to it before
 * anything is read or written.
 */
import {createDecipheriv} from 'node:crypto';
import {expect, test} from 'vitest';
import {createBuilding} from '../../../simulator/building/building';
import {createNfc, type TagMemory} from '../../../simulator/building/doors/nfc';
import {createScenario} from '../../../simulator/building/scenarios';
import {createTag} from '../../../simulator/building/tag';
import {provide} from '../../platform/backing';
import {readNfcDeviceInfoRecord, writeNfcDeviceInfoRecord} from './deviceInfo';
import {meshInfoRecord} from './meshInfo';

const nfc = createNfc();
provide({nfc});

const hold = (tag: TagMemory) => {
  nfc.hold(tag);
  return {id: tag.id};
};
const blankTag = (id = 'A4C13800100102E0') => ({id, bytes: new Uint8Array(1024).fill(0xff)});

/** As the firmware opens it. */
function open(id: string, sealed: Uint8Array): Buffer {
  // The 16 characters of the identifier are the key as they stand, and the first 12 the vector.
  // The seal is cut to its last four bytes; final() throws if it does not fit the rest.
  const decipher = createDecipheriv('aes-128-gcm', Buffer.from(id), Buffer.from(id.slice(0, 12)), {authTagLength: 4});
  decipher.setAuthTag(sealed.slice(-4));
  return Buffer.concat([decipher.update(sealed.slice(0, -4)), decipher.final()]);
}

test('a factory record stands where devices look for it, and opens on its own tag alone', async () => {
  const record = {model: 'QM_T7_D1LX', sn: '0A1B2C3D4E5F'};
  const memory = blankTag();
  const tag = hold(memory);
  expect(await writeNfcDeviceInfoRecord(tag, new TextEncoder().encode(JSON.stringify(record)))).toBe('written');
  // The JSON takes 42 bytes and the seal 4, which makes 46; behind the length the sealed bytes run
  // from 8 to 54.
  expect([...memory.bytes.slice(4, 8)]).toEqual([46, 0, 0, 0]);
  expect(JSON.parse(open(memory.id, memory.bytes.slice(8, 54)).toString())).toEqual(record);
  expect(await readNfcDeviceInfoRecord(tag)).toEqual(record);
  await expect(readNfcDeviceInfoRecord(hold({...memory, id: 'A4C13800100202E0'}))).rejects.toThrow();
});

test('a mesh record holds both keys and the address, low byte first', async () => {
  const {id} = blankTag();
  const keys = {user_mesh_pwd: '5E1F9C04A7B2D683', user_mesh_name: 'SUNNYMORNING2024'};
  const record = await meshInfoRecord({id}, keys, 0x105);
  // Keys and address take 16 + 16 + 2 bytes, with the seal 38, and the four bytes of the length
  // make it 42.
  expect([record.length, ...record.slice(0, 4)]).toEqual([42, 38, 0, 0, 0]);
  const plain = open(id, Uint8Array.from(record.slice(4)));
  expect([plain.toString('latin1', 0, 32), ...plain.subarray(32)]).toEqual(['5E1F9C04A7B2D683SUNNYMORNING2024', 5, 1]);
});

const sealedLength = (bytes: Uint8Array, length: number) => bytes.set([length & 0xff, length >> 8, 0, 0], 4);

// A length of 3 has no room for the seal of four bytes; one of 505 ends at 8 + 505 = 513, just
// beyond byte 512. An identifier of 8 characters fails in keyOf, before any decryption.
test.each<[string, (tag: TagMemory) => void]>([
  ['is blank', ({bytes}) => bytes.fill(0xff)],
  ['says that it holds nothing', ({bytes}) => sealedLength(bytes, 3)],
  ['says to reach into the mesh record', ({bytes}) => sealedLength(bytes, 505)],
  ['has a flipped bit', ({bytes}) => bytes.fill(bytes[20] ^ 1, 20, 21)],
  ['belongs to another device', (tag) => Object.assign(tag, {id: 'A4C13899999902E0'})],
  ['has an identifier of another kind', (tag) => Object.assign(tag, {id: '04A1B2C3'})],
])('a device that was read is not found on a tag that %s', async (_, damage) => {
  const building = createBuilding(createScenario('furnished').building);
  const [device] = building.state.devices;
  const memory = await createTag(building, device);
  expect(await readNfcDeviceInfoRecord(hold(memory))).toMatchObject({sn: 'A4C138001001', hostPid: 0});
  // The damage may replace the identifier, so the tag has to be held anew: hold copies the id.
  damage(memory);
  await expect(readNfcDeviceInfoRecord(hold(memory))).rejects.toThrow();
});

test('a record that was sealed properly but describes no device is refused', async () => {
  const tag = hold(blankTag());
  for (const length of [0, 12, 31, 42]) {
    await writeNfcDeviceInfoRecord(tag, new Uint8Array(length).fill(1));
    await expect(readNfcDeviceInfoRecord(tag)).rejects.toThrow('too short');
  }
});
