import type {Layout} from './fields';
import {always, bytes, list, record, u8, zeroText} from './fields';
import {addressTail, durationTail} from './lightString';

/** 0..255 each */
const light = {white: u8, r: u8, g: u8, b: u8};
const tail = {...addressTail, ...durationTail};
const colors = {count: u8, colors: list(record(light), {count: 'count'})};
const mode = {sceneMode: u8, sceneModeOpt: u8};
const oneColorAndText = {count: always(1), color: record(light), one: always(1), text: zeroText};

/** How effects go out, by the family that their scene belongs to. */
export const effectPackets = {
  colors: {scene: u8, speed: u8, ...colors, ...tail},
  colorsWithMode: {scene: u8, speed: u8, ...colors, ...mode, ...tail},
  text: {scene: u8, speed: u8, ...oneColorAndText, ...tail},
  slides: {scene: u8, speed: u8, ...mode, ...oneColorAndText, ...tail},
  /** plays the custom effect that the string keeps */
  custom: {scene: u8, speed: u8, zero: always(0), ...tail},
} satisfies Record<string, Layout>;

/** A run of bulbs in the custom effect; the second form reaches those beyond 255. Each begins with its own length. */
export const customRun = {
  short: {length: always(7), mode: u8, start: u8, count: u8, rgb: bytes(3)},
  long: {length: always(8), mode: u8, startLow: u8, startHigh: u8, count: u8, rgb: bytes(3)},
} satisfies Record<string, Layout>;

const {colors: colorSet, colorsWithMode, text, slides, custom} = effectPackets;

/** Scenes by what their messages hold, and the form of these. */
export const effectFamilies = {
  oneColor: {
    layout: colorSet,
    scenes: [0, 1, 2, 3, 4, 5, 6, 10, 14, 15, 16, 17, 18, 24, 33, 37, 39, 47, 49, 50, 61, 158, 166],
  },
  colors: {
    layout: colorSet,
    scenes: [
      ...[7, 8, 9, 11, 12, 19, 20, 22, 23, 25, 27, 28, 29, 30, 31, 32, 35, 36, 38, 40, 41, 43, 44, 45, 51, 52, 53],
      ...[60, 62, 63],
    ],
  },
  twoColors: {layout: colorSet, scenes: [13, 21, 26, 34, 42]},
  text: {layout: text, scenes: [46, 160, 162]},
  slides: {layout: slides, scenes: [163]},
  colorsWithMode: {layout: colorsWithMode, scenes: [159]},
  custom: {layout: custom, scenes: [128]},
};
export type EffectFamily = keyof typeof effectFamilies;

const familyOfScene = new Map(
  Object.entries(effectFamilies).flatMap(([family, {scenes}]) =>
    scenes.map((scene) => [scene, family as EffectFamily] as const),
  ),
);

/** Nothing for a scene that only the standard models know, and for files. */
export const familyOfEffect = (scene: number): EffectFamily | undefined => familyOfScene.get(scene);
