/*
 * Checks helpers for addresses, names, dates, colours, images and geometry against results worked
 * out by hand. Where chance plays a part, a test overwrites members of the shared `random` object,
 * so the helpers must look these up when called, not keep copies. A hook puts the real members
 * back after each test.
 */
import {afterEach, expect, it} from 'vitest';
import {padChnCfgByMaxChannel} from '../common/channelConfig';
import {mergeBySrcKeepMaxSno} from '../common/snoEntries';
import {random} from '../platform/random';
import {allocAddress, getGroupAddress} from './addresses';
import {wholeHsv} from './colors';
import {
  colorTemperature2Rgbw,
  colorTemperature2W,
  rgbw2ColorTemperature,
  w2ColorTemperature,
  w2Rgb,
} from './colorTemperature';
import {formatHours, formatSeconds, getDate, getTime} from './dates';
import {calculateIntersectionAngle, getFlatternDistance, segmentsIntr} from './geometry';
import {imageDataSwapChannels, rotateImageData90, rotateImageData180, rotateImageData270} from './imageData';
import {genNewGroupName, languageSelect} from './localisedNames';
import {generateRandomNumber, randomWord} from './randomValues';

/**
 * Taken while the file loads, before a test can replace them.
 */
const {fraction, uuid} = random;
afterEach(() => Object.assign(random, {fraction, uuid}));

it('allocates the lowest free address', () => {
  expect(allocAddress([1, 2, 4], 1, 5)).toBe(3);
  // A full range gives -1, and so does one whose start lies above its end.
  expect(allocAddress([1, 2, 3], 1, 3)).toBe(-1);
  expect(allocAddress([], 5, 4)).toBe(-1);
});

it('finds a free group address past the end of the range, and says when there is none', () => {
  // Just below 1, this puts the draw at the top of the range, where the search has to wrap round
  // to find a free address.
  random.fraction = () => 1 - Number.EPSILON;
  expect(getGroupAddress([{group_address: 65279}])).toBe(53249);
  // 53249 to 65279 are 12031 addresses, so this takes every one. Without the entry at index 7,
  // just 53249 + 7 = 53256 is free.
  const all = Array.from({length: 12031}, (_, i) => ({group_address: 53249 + i}));
  expect(() => getGroupAddress(all)).toThrow();
  expect(getGroupAddress(all.filter((_, i) => i !== 7))).toBe(53256);
});

it('makes random texts of the length asked for', () => {
  random.fraction = () => 0.29;
  expect(generateRandomNumber(6)).toBe('290000');
  // As text this number reads "1e-9", so digits cut from its text would be wrong.
  random.fraction = () => 1e-9;
  expect(generateRandomNumber(6)).toBe('000000');
  expect(randomWord(false, 5)).toBe('00000');
  // The highest draw gives the greatest length, 4, and the last character, Z.
  random.fraction = () => 1 - Number.EPSILON;
  expect(randomWord(true, 2, 4)).toBe('ZZZZ');
});

it('names a new group', () => {
  random.uuid = () => '01234567-89ab-4def-8123-456789abcdef';
  const config = {locale: 'en-US', localeGet: (_: string, key: string) => key};
  const groups = (count: number) => Array.from({length: count}, (_, i) => ({name: `Group${i + 1}`}));
  expect(genNewGroupName({config, groupsFetched: groups(2)})).toBe('Group3');
  // With seven groups the name no longer counts on; it ends in the second block of the uuid.
  expect(genNewGroupName({config, groupsFetched: groups(7)})).toBe('Group89ab');
});

it('labels a language in its own and the current words', () => {
  const localeGet = (locale: string, key: string) => (key === 'fr-FR' && locale === 'fr-FR' ? 'Français' : 'French');
  expect(languageSelect({config: {locale: 'en-US', localeGet}, localeRegion: 'fr-FR'})).toBe('Français-French');
  // Where both words are the same, the label shows them once.
  expect(languageSelect({config: {locale: 'fr-FR', localeGet}, localeRegion: 'fr-FR'})).toBe('Français');
});

it('keeps the highest sequence number of each sender', () => {
  const first = [
    {src: 1, sno: 5},
    {src: 3, sno: 9},
  ];
  // Sender 1 rises to 6, sender 3 keeps its 9 against the later 8, and the new sender 2 goes to
  // the end.
  const merged = mergeBySrcKeepMaxSno(first, [
    {src: 2, sno: 1},
    {src: 1, sno: 6},
    {src: 3, sno: 8},
  ]);
  expect(merged).toEqual([
    {src: 1, sno: 6},
    {src: 3, sno: 9},
    {src: 2, sno: 1},
  ]);
  // The merge must leave the entries it was given as they were.
  expect(first[0].sno).toBe(5);
});

it('resizes channel settings', () => {
  const chnCfg = {chn: [1, 2, 3, 4, 5], chnMaxLimit: [10], chnSumLimit: 7};
  // Surplus channels are cut and absent limits filled with 50. The sum limit is 50 for each
  // channel, 3 * 50 = 150, whatever was given.
  expect(padChnCfgByMaxChannel({chnCfg, maxChannel: 3})).toEqual({
    chn: [1, 2, 3],
    chnMaxLimit: [10, 50, 50],
    chnSumLimit: 150,
  });
  expect(padChnCfgByMaxChannel({maxChannel: 1})).toEqual({chn: [100], chnMaxLimit: [50], chnSumLimit: 50});
});

it('writes dates and durations', () => {
  // Months count from 0, so 2 is March.
  const time = new Date(2024, 2, 5, 9, 7, 4);
  expect(`${getDate(time)} ${getTime(time.getTime())}`).toBe('2024-03-05 09:07:04');
  // 86400 + 3600 + 60 + 1 seconds; the day part is left out when there is no whole day.
  expect(formatSeconds(90061)).toBe('1d 01h 01m 01s');
  expect(formatSeconds(59)).toBe('00h 00m 59s');
  expect(formatHours(25)).toBe('1d 01h 00m 00s');
});

it('turns colour temperature into white and back', () => {
  expect(colorTemperature2Rgbw({})).toEqual({rgb: '#808080', w: 127});
  expect(colorTemperature2Rgbw({colorTemperature: 99999}).rgb).toBe('#ffffff');
  // The coldest light would need no white at all, so the lower bound decides.
  expect(colorTemperature2W({colorTemperature: 12000, minW: 3})).toBe(3);
  expect(w2ColorTemperature({w: 0})).toBe(12000);
  expect(w2ColorTemperature({})).toBe(2000);
  expect(rgbw2ColorTemperature({rgb: '#10ff00', w: 0})).toBe(12000);
  expect(rgbw2ColorTemperature({})).toBe(2000);
  // 255 - 240 = 15, which is 0f in each channel.
  expect(w2Rgb({w: 240})).toBe('#0f0f0f');
});

it('turns images', () => {
  // 2 x 3 pixels, each with its number in the red channel
  const image = {width: 2, height: 3, data: [1, 2, 3, 4, 5, 6].flatMap((n) => [n, 0, 0, 9])};
  const pixels = ({data, width, height}: {data: ArrayLike<number>; width: number; height: number}) =>
    `${width}x${height} ${Array.from({length: 6}, (_, i) => data[i * 4]).join('')}`;
  // The rows 12, 34, 56 turn clockwise into 531 and 642.
  expect(pixels(rotateImageData90(image))).toBe('3x2 531642');
  expect(pixels(rotateImageData180(image))).toBe('2x3 654321');
  expect(pixels(rotateImageData270(image))).toBe('3x2 246135');
  expect(imageDataSwapChannels({width: 1, height: 1, data: [1, 2, 3, 4]}).data).toEqual([4, 3, 2, 1]);
});

it('measures the plane and the globe', () => {
  const at = (x: number, y: number) => ({x, y});
  expect(segmentsIntr(at(0, 0), at(4, 4), at(0, 2), at(2, 0))).toEqual(at(1, 1));
  // Segments that merely touch at an end do not count as crossing.
  expect(segmentsIntr(at(0, 0), at(1, 1), at(1, 1), at(2, 0))).toBe(false);
  // The lines would meet at (5.4, 5.4), past the end of the first segment.
  expect(segmentsIntr(at(0, 0), at(4, 4), at(6, 0), at(5, 9))).toBe(false);
  // Both directions are parallel; rounding can lift their cosine above 1, where Math.acos gives
  // NaN.
  expect(calculateIntersectionAngle(at(0, 0), at(0.1, 0.3), at(1, 1), at(1.2, 1.6))).toBeCloseTo(0, 5);
  expect(calculateIntersectionAngle(at(0, 0), at(1, 0), at(0, 0), at(0, 5))).toBeCloseTo(90);
  expect(getFlatternDistance(10, 20, 10, 20)).toBe(0);
  // one degree along the equator, and one of latitude there
  expect(getFlatternDistance(0, 0, 0, 1)).toBeCloseTo(111319.5, 0);
  // The -1 allows a difference of up to 5 metres.
  expect(getFlatternDistance(-0.5, 0, 0.5, 0)).toBeCloseTo(110574, -1);
});

it('reads a colour of the picker in whole degrees and percent', () => {
  // Parts of a degree or percent are dropped, not rounded. Yet 0.29 * 100 is 28.999999999999996 in
  // floating point and still has to give 29.
  expect(wholeHsv({h: 59.9, s: 0.29, v: 0.5799})).toEqual({hue: 59, saturation: 29, value: 57});
});
