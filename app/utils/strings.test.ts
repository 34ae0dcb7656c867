/*
 * Pins the exact results of the text, byte, version and validator helpers, mostly at their edges:
 * odd lengths, wide characters, overflow and empty texts. Cases of one kind stand in tables, so
 * another case is another row. Nothing is replaced or shared between the tests, so they may run in
 * any order.
 */
import {describe, expect, it} from 'vitest';
import {esp32QrToBtMac} from './bluetoothNames';
import {compareVersion} from './compareVersion';
import {padEnd, subString} from './displayWidth';
import {hasEmoji, isEmojiCharacter} from './emoji';
import {byteArray2HexString, hexString2ByteArray, hexString2String, string2HexString, toHex} from './hex';
import {numberToBytes, toBytes} from './textBytes';
import {addr2Domain, autoRenameLikeWeb, decrypt, encrypt, expandString, removeZoreAtTheEnd} from './texts';
import * as validators from './validators';

describe('bytes and hex', () => {
  it('reads hex of either case and writes it in upper case', () => {
    expect(hexString2ByteArray('00fFa1')).toEqual([0, 255, 161]);
    // An odd count of digits leaves the last one to make a byte by itself.
    expect(hexString2ByteArray('12b')).toEqual([0x12, 0xb]);
    // Of a number above 255 only the low byte is written: 0x1a1 gives A1.
    expect(byteArray2HexString([0, 255, 0x1a1])).toBe('00FFA1');
    expect(hexString2String(string2HexString('Key 09'))).toBe('Key 09');
    expect(toHex(0xa1, 4)).toBe('0x00A1');
  });

  it('writes numbers in both byte orders', () => {
    expect(numberToBytes({num: 258})).toEqual([2, 1, 0, 0]);
    // This number is past the signed 32-bit range, yet must not come out negative or cut short.
    expect(numberToBytes({num: 0xfffffffe, isLittleEndian: false})).toEqual([255, 255, 255, 254]);
    expect(() => numberToBytes({num: Number.NaN})).toThrow('Input must be a valid number');
    // The emoji is one character to Array.from, so it gives one code, the first half of its pair,
    // which is larger than a byte.
    expect(toBytes('a😀')).toEqual([0x61, 0xd83d]);
  });
});

describe('texts', () => {
  it('cuts and pads by the width on the screen', () => {
    // Each of these characters is two columns wide, so two fit into 5. The dots come on top of
    // that width.
    expect(subString('灯光组', 5, true)).toBe('灯光...');
    expect(subString('灯光组', 6, true)).toBe('灯光组');
    expect(subString('a😀', 3)).toBe('a');
    expect(padEnd('灯光', 6)).toBe('灯光  ');
  });

  it.each([
    ['1.500', '1.5'],
    ['2.000', '2'],
    ['1.050', '1.05'],
    ['100', '100'],
    ['000', '000'],
  ])('cuts the idle zeros of %s', (number, short) => expect(removeZoreAtTheEnd(number)).toBe(short));

  it('takes the host out of an address', () => {
    expect(addr2Domain('https://a.example:8080/path')).toBe('a.example');
    expect(addr2Domain('a.example:80')).toBe('a.example');
  });

  it('finds a free file name', () => {
    expect(autoRenameLikeWeb(['a.txt', 'a (1).txt'], 'a', 'txt')).toBe('a (2).txt');
    // A base that ends in a number counts on from it, instead of becoming "a (9) (1)".
    expect(autoRenameLikeWeb(['a (9).txt'], 'a (9)', 'txt')).toBe('a (10).txt');
    expect(autoRenameLikeWeb([], 'a (9)', 'txt')).toBe('a (9).txt');
  });

  it('stretches and shifts texts', () => {
    // Three repeats make 9 characters, of which the first 7 stay.
    expect(expandString('abc', 7)).toBe('abcabca');
    expect(expandString('', 7)).toBe('');
    expect(encrypt('az', 1)).toBe('b{');
    // Codes wrap at 16 bits: 0xffff + 3 becomes 2, and 2 - 3 becomes 0xffff again.
    expect(decrypt(encrypt('灯\uffff', 3), 3)).toBe('灯\uffff');
  });

  it('tells emoji from letters', () => {
    expect([hasEmoji('Lamp 灯'), hasEmoji('Lamp 😀')]).toEqual([false, true]);
    expect(['a', '☀', 'x😀', '1\u20e3', '灯光'].map(isEmojiCharacter)).toEqual([false, true, true, true, false]);
  });
});

// The MAC starts after four characters, and its last byte goes up by 2 without a carry: 0F gives
// 11, FF gives 01. Letters keep their case.
it.each([
  ['0000AABBCCDDEE0F-more', 'AA:BB:CC:DD:EE:11'],
  ['0000aabbccddeeFF', 'aa:bb:cc:dd:ee:01'],
])('reads the Bluetooth MAC in the module code %s', (code, mac) => expect(esp32QrToBtMac(code)).toBe(mac));

it('makes no MAC of a short module code', () => {
  expect(validators.isMacAddress(esp32QrToBtMac('0000AABBCCDDE'))).toBe(false);
});

// Parts count as numbers, so 10 is above 9, and an absent part equals 0.
it.each([
  ['1.10', '1.9', 1],
  ['1.0', '1', 0],
  ['1.2', '1.2.0', 0],
  ['2.0.0', '2.1.0', -1],
  ['1.2a', '1.0', 0],
  ['1.b', '1.A', 1],
  ['1.É', '1.e', 0],
])('compares version %s with %s', (a, b, order) => expect(compareVersion(a, b)).toBe(order));

// Each row holds a check, the texts it must accept and those it must refuse. The sixty digits
// before an "x" would keep a pattern busy for ages if its separator could match a digit too.
it.each<[(text: string) => boolean, string[], string[]]>([
  [validators.isMacAddress, ['AA:bb-01:23:45:67'], ['AABBCC001122', 'AA:BB:CC:DD:EE', 'AA:BB:CC:DD:EE:FF:00']],
  [validators.isNum, ['12abc', ' 3.5', '-.5e3', 'Infinity'], ['', 'abc', '.e1']],
  [validators.isNumeric, ['', ' 12 ', '1e3'], ['12abc', 'Infinity']],
  [validators.isPositiveIntegerNum, ['12', '007'], ['000', '', '1.5', '-1']],
  [validators.isIp, ['0.10.200.255'], ['1.2.3', '1.2.3.256', '01.2.3.4', '1.2.3.4.5']],
  [validators.isDomain, ['a-1.example', 'a.example.'], ['localhost', '-a.example', 'a..example']],
  [validators.isJson, ['{"a":1}', '[{}]'], ['[]', '{', '"{"x']],
  [validators.checkPhone, ['13800000000', '013800000000'], ['23800000000', '1380000000']],
  [validators.isPasswordFormatCorrect, ['abcdefg1'], ['abcdefgh', '12345678', 'abc1', 'abcdefg1!']],
  [validators.isVersionCorrect, ['1.2', '1.2.3', '1-2', '123'], ['12', '1.', '.12', '1..2', `${'1'.repeat(60)}x`]],
  [validators.isPicture, ['a.b.PNG'], ['png', 'a.txt']],
])('%o tells good from bad', (check, good, bad) => {
  // Filtering to the wrongly judged texts makes a failure name them, where a plain boolean would
  // not.
  expect(good.filter((text) => !check(text))).toEqual([]);
  expect(bad.filter(check)).toEqual([]);
});
