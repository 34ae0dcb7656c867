/*
 * Device compositions and node records are taken from bytes to objects and back, and must come out
 * unchanged. The built-in compositions serve as samples: they are parsed, looked up by product,
 * and packed into a `NodeInfo` whose bytes are checked by position. Records that are too short,
 * too long or tell a false length are read as well, since stored bytes cannot be relied on to fit.
 */
import {expect, test} from 'vitest';
import {byteArray2HexString} from '../utils/hex';
import {CompositionData} from './compositionData';
import {BasicPrivateDevice, PrivateDevice} from './deviceCompositions';
import {MeshSigModel} from './models';
import {NodeInfo} from './nodeInfo';

const {PANEL, CT, HSL, LPN} = BasicPrivateDevice.allList;

// Columns: bytes in all, the version as two ASCII digits, and the number of models in each
// element, SIG and vendor ones together.
test.each([
  [PANEL, 92, '27', [19, 6, 6]],
  [CT, 76, '27', [26, 2]],
  [HSL, 68, '31', [18, 2, 2]],
  [LPN, 28, '33', [6]],
  [PrivateDevice.allList.FC00, 56, '12', [20]],
])('the built-in composition of $name has its length, version and models', ({cpsData}, length, version, models) => {
  expect(cpsData).toHaveLength(length);
  expect(String.fromCharCode(cpsData[4], cpsData[5])).toBe(version);
  const parsed = CompositionData.from(cpsData);
  expect(parsed.elements?.map(({sigModels, vendorModels}) => sigModels.length + vendorModels.length)).toEqual(models);
  expect(CompositionData.toBytes(parsed)).toEqual(cpsData);
});

// The low byte does not matter: 0xfb23 finds FB00. Without a match the optional chain gives
// undefined.
test.each([
  [0xfb23, 'FB00'],
  [0x7a01, '7A00'],
  [0xfe00, undefined],
  [0x0007, undefined],
])('product %i is the light string %s', (pid, key) => {
  expect(PrivateDevice.filterWithPid(pid)?.pid.toString(16).toUpperCase()).toBe(key);
});

test('a device is known by the head of its composition', () => {
  expect(BasicPrivateDevice.filter([0x11, 0x02, 0x07])?.name).toBe('panel');
  expect(BasicPrivateDevice.filter([0x11, 0x02])).toBeNull();
  // The product stands low byte first: 0x10, 0x7c is 0x7c10, which belongs to 0x7c00.
  expect(PrivateDevice.filter([0x11, 0x02, 0x10, 0x7c])?.pid).toBe(0x7c00);
  expect(PrivateDevice.filter([0x12, 0x02, 0x10, 0x7c])).toBeNull();
});

/**
 * `cpsDataLen` stays 0 here, as writing takes the length from the composition itself.
 */
const panel = (deviceKey: number[]) =>
  Object.assign(new NodeInfo(), {
    nodeAdr: 5,
    elementCnt: 3,
    deviceKey,
    cpsData: CompositionData.from(PANEL.cpsData),
  });
/**
 * Each byte is its place counted from 1, so a shifted or cut key shows at once.
 */
const key = Array.from({length: 16}, (_, index) => index + 1);

test('node information keeps its bytes, whatever follows them', () => {
  const bytes = panel(key).toVCNodeInfo();
  // 22 bytes of head (address 2, element count 1, reserve 1, key 16, length 2) and 92 of
  // composition.
  expect(bytes).toHaveLength(114);
  expect(byteArray2HexString(bytes.slice(0, 4))).toBe('05000300');
  expect(byteArray2HexString(bytes.slice(20, 22))).toBe('5C00');
  const fill = Array<number>(290).fill(0xff);
  expect(NodeInfo.from([...bytes, ...fill])).toEqual(NodeInfo.from(bytes));
  expect(NodeInfo.from(bytes).toVCNodeInfo()).toEqual(bytes);
});

test('a made-up length costs no more than a composition can have', () => {
  const bytes = panel(key).toVCNodeInfo();
  // The length now says 65535, but reading stops at 380 bytes: the 92 real ones and 288 zeros. An
  // empty element takes four bytes, so at most 72 join the three real ones.
  const {cpsData} = NodeInfo.from([...bytes.slice(0, 20), 0xff, 0xff, ...bytes.slice(22)]);
  expect(cpsData.elements?.length).toBeLessThan(100);
});

test('a device key takes 16 bytes', () => {
  // The key fills bytes 4 to 19. One of 15 bytes ends with 16 at byte 18 and is filled up with
  // 0xff; the length must still begin at byte 20.
  expect(panel(key.slice(1)).toVCNodeInfo().slice(18, 21)).toEqual([16, 0xff, 0x5c]);
  expect(
    panel([...key, 99])
      .toVCNodeInfo()
      .slice(18, 21),
  ).toEqual([15, 16, 0x5c]);
});

test('a group address goes to the element that holds the model', () => {
  const info = Object.assign(new NodeInfo(), {nodeAdr: 0x10, cpsData: CompositionData.from(HSL.cpsData)});
  const {SIG_MD_LIGHT_HSL_SAT_S, VENDOR_MD_LIGHT_S, SIG_MD_SENSOR_S} = MeshSigModel.allList;
  // Saturation sits in the third element, so its offset 2 is added to 0x10.
  expect(info.getTargetEleAdr(SIG_MD_LIGHT_HSL_SAT_S.modelId)).toBe(0x12);
  expect(info.getTargetEleAdr(VENDOR_MD_LIGHT_S.modelId)).toBe(0x10);
  // A missing model gives −1 itself, not the node address less one, 0x0f.
  expect(info.getTargetEleAdr(SIG_MD_SENSOR_S.modelId)).toBe(-1);
});

test('a composition that is cut off reads the rest as 0', () => {
  const header = PANEL.cpsData.slice(0, 10);
  expect(CompositionData.from(header).elements).toEqual([]);
  // Location 9 and a count of two models, then nothing: both models are still listed, with id 0.
  expect(CompositionData.from([...header, 9, 0, 2]).elements).toMatchObject([{location: 9, sigModels: [0, 0]}]);
});

test('models that need the device key can be left out', () => {
  const string = CompositionData.from(PrivateDevice.allList.FB00.cpsData);
  expect(string.getAllModels(false)).toHaveLength(20);
  expect(string.getAllModels(true)).toHaveLength(18);
  expect(string.getAllModels(true)).not.toContain(4);
  expect(MeshSigModel.getById(0xbf30)?.group).toBe('df cfg server');
});
