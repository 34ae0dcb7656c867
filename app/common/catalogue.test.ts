/*
 * Pins lookup results as tables of inputs and expected values: what kind a node type is, what a
 * product calls its types, which bytes a command becomes, what a light string advertises and what
 * a driver type allows. Cases pass bare literals, so they need no device. Only the product id
 * cases choose an edition, and they do so before the lookup.
 */
import {describe, expect, it} from 'vitest';
import {editionOf} from '../configs/editions';
import {buildWith} from '../configs/testBuild';
import {failureMode2IsFailure, getFwHeadFileNumberByDriverType, isDriverTypeSelectable} from './driverTypes';
import * as commands from './lightCommands';
import {
  calcUsPerBulb,
  parseParticularBtsigChipLightString,
  productId2BulbAddrBitsLength,
  productId2BulbColorBitsLength,
  productId2BulbsNumber,
} from './lightStrings';
import {
  checkNodeIsFlexModuleUnconfigured,
  checkNodeIsLaserLight,
  checkNodeIsLight,
  cpsDataPid2Type,
  getModelIdStringType,
} from './nodeKinds';
import {devAttrParams} from './products';

describe('node types', () => {
  it.each([
    [0, 'light', true],
    [8, 'light', true],
    [31, 'light', true],
    [32, 'sensor', false],
    [48, 'flexModule', false],
    [50, 'sensor', false],
    [64, 'gateway', false],
    [128, 'gateway', false],
    [200, 'gateway', false],
    [0xff00, 'light', true],
    [0xff40, 'gateway', false],
    [0xffff, 'gateway', false],
    [0xfcc8, 'light', false],
    [0x7a00, 'light', false],
    [0xfe00, 'gateway', false],
  ])('%i is a %s', (t, kind, isLight) => {
    // Kind and light check are separate answers: 0xfcc8 and 0x7a00 are of kind "light", yet
    // `checkNodeIsLight` denies them. Of these rows, 8 alone is a laser.
    expect(getModelIdStringType({node: {t}})).toBe(kind);
    expect(checkNodeIsLight({node: {t}})).toBe(isLight);
    expect(checkNodeIsLaserLight({node: {t}})).toBe(t === 8);
  });

  it('of a flexible module count by its setting', () => {
    // The type stays 48 throughout; the setting `p.t` decides. 1 makes the module a light, 2 does
    // not, and an empty `p` means unconfigured.
    expect(checkNodeIsLight({node: {t: 48, p: {t: 1}}})).toBe(true);
    expect(checkNodeIsLight({node: {t: 48, p: {t: 2}}})).toBe(false);
    expect(checkNodeIsFlexModuleUnconfigured({node: {t: 48, p: {}}})).toBe(true);
    expect(checkNodeIsFlexModuleUnconfigured({node: {t: 48, p: {t: 2}}})).toBe(false);
  });

  it.each([
    ['vorenta', 0x20, 0xff00, 32],
    ['vorenta', 1, 0xff00, 0xff00],
    ['vorenta', 0x20, 7, 7],
    ['tvorenta', 0x140, 0xffff, 64],
    ['vorenta', undefined, 0xff00, 0],
    ['orvik', 0, 5, 5],
    ['orvik', 0x20, 5, 32],
  ])('in %s come from product id %s and scan type %i', (edition, cpsDataPid, typeWhenScan, type) => {
    // The edition must be set before the lookup. In vorenta, id 0x20 gives 32 if the scan saw
    // 0xff00, but a scanned 7 stays 7; in orvik the same id replaces a scanned 5.
    buildWith(editionOf(edition));
    expect(cpsDataPid2Type({cpsDataPid, typeWhenScan})).toBe(type);
  });
});

describe('products', () => {
  const nameOf = (product: string, type: number) => {
    // An entry's `type` function gets the entry's own name table back as its second argument. A
    // product without an entry yields undefined.
    const entry = devAttrParams.qrCodes[product];
    return entry?.type(type, entry.type2NameByParam);
  };

  // Names depend on the product: 0xfcc8 is "DC" for kq4m0031 but has no name for kq4m0070.
  it.each([
    ['kq4m0070', 0, 'Light'],
    ['kq4m0070', 7, 'PanelRemote'],
    ['kq4m0070', 2, 'DC'],
    ['kq4m0070', 0xfcc8, undefined],
    ['kq4m0031', 0xfc00, 'LongDC'],
    ['kq4m0031', 0xfcc8, 'DC'],
    ['kq4m0031', 0xfbc8, undefined],
    ['kq4m0007', 10343, 'PanelRemote'],
    ['kq4m0002', 8, 'LightRGBCW'],
    ['kq4m0002', 2, undefined],
  ])('%s names type %i', (product, type, expected) => expect(nameOf(product, type)).toBe(expected));

  it('encode their commands', () => {
    expect(commands.opdataChangeColor({hue: 120, saturation: 100, value: 100})).toEqual([0, 255, 0]);
    // 80% of 255 is 204, the largest part; half saturation makes the smallest 102. Hue 330 lies
    // midway between magenta and red, so blue is halfway, 153.
    expect(commands.opdataChangeColor({hue: 330, saturation: 50, value: 80})).toEqual([204, 102, 153]);
    // The first byte is twice the address, plus 1 for a command: address 3 gives 7 here and 6 for
    // a plain brightness.
    expect(commands.opdataChangePowerDali({meshAddress: 3, value: 1})).toEqual([7, 5]);
    expect(commands.opdataChangeBrightnessDali({meshAddress: 3, value: 300})).toEqual([6, 44]);
    expect(commands.opdataChangeSceneDali({meshAddress: 3, scene: 17})).toEqual([7, 17]);
  });
});

describe('light strings', () => {
  it('tell their attributes in what they advertise', () => {
    // Two zeros go in front because the parser expects its fields from index 2 of `rsvUser`.
    const read = (...bytes: number[]) => parseParticularBtsigChipLightString({rsvUser: [0, 0, ...bytes]});
    const line = {n: 5, t: 1, u: 2, o: 1, f: 360, p: 80, x: 456, y: 1, l: 456, s: 9, h: 9};
    expect(read(5, 1, 0x41, 0, 120, 200, 1, 9, 9)).toEqual(line);
    // With 5 as second byte, 20 and 30 are width and height, so `l` is 600. With 1, as above, 200
    // and 1 form one number, low byte first: 200 + 256 = 456.
    expect(read(5, 5, 0x41, 0, 60, 20, 30, 9, 9)).toMatchObject({p: 60, x: 20, y: 30, l: 600});
    expect(read(3, 1, 0x41, 0, 120, 200, 1, 9, 9)).toBeUndefined();
    expect(read(5)).toBeUndefined();
  });

  it.each([
    [0x8028, 40, 8, 24, 360],
    [0x4028, 200, 9, 32, 450],
  ])('of product id %i', (pid, bulbs, bulbAddrBitsLength, bulbColorBitsLength, us) => {
    expect(productId2BulbsNumber(pid)).toBe(bulbs);
    expect(productId2BulbAddrBitsLength(pid)).toBe(bulbAddrBitsLength);
    expect(productId2BulbColorBitsLength(pid)).toBe(bulbColorBitsLength);
    // Takes the bit lengths expected above as input: 8 + 24 bits give 360, 9 + 32 give 450.
    expect(calcUsPerBulb({bulbAddrBitsLength, bulbColorBitsLength})).toBe(us);
  });
});

it('knows what a driver type allows', () => {
  // Types from 2 up share file 3, so 6 gives min(6, 2) + 1 = 3; 255 and undefined have no file.
  expect([0, 1, 6, 255, undefined].map((driverType) => getFwHeadFileNumberByDriverType({driverType}))).toEqual([
    1,
    2,
    3,
    undefined,
    undefined,
  ]);
  expect([5, 6, 32, 64, 99].map((t) => isDriverTypeSelectable({node: {t}}))).toEqual([false, true, true, false, false]);
  // One code that differs from the no-failure value is enough; that value is 0 unless given.
  expect(failureMode2IsFailure({failureMode: [0, 4]})).toBe(true);
  expect(failureMode2IsFailure({failureMode: [1], noFailureValue: 1})).toBe(false);
});
