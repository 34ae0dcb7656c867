import type {EffectForm} from '../../common/scenes/effectTable';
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

/** How the message is laid out that plays an effect of this form. */
export const layoutOfForm = {
  oneColor: colorSet,
  colors: colorSet,
  twoColors: colorSet,
  text,
  slides,
  colorsWithMode,
  custom,
} satisfies Record<EffectForm, Layout>;
