/*
 * Works out the colour of each bulb of a light string at a given time. looksOf deals with strings
 * that are off or blinking and applies the brightness; shownBy picks the source by scene: a stored
 * or built-in picture, painted runs, or a repeating list of colours. Nothing is kept between
 * calls, so the same device state and time give the same result.
 */
import {effectOf} from '../../app/common/scenes/effectTable';
import {customRun, layoutOfForm} from '../../app/mesh/packets/effects';
import {type Layout, readFields} from '../../app/mesh/packets/fields';
import {bigDataScene, bigDataSteps} from '../../app/mesh/packets/lightString';
import type {Rgb} from '../../app/utils/colors';
import type {Device, LightString} from './device';
import {builtInPicture, type Picture, pictureIn} from './pictures';

/** as messages hold it */
interface Light {
  white: number;
  r: number;
  g: number;
  b: number;
}
interface Effect {
  colors?: Light[];
  color?: Light;
  text?: string;
  sceneMode?: number;
}

const BLACK: Rgb = [0, 0, 0];
const BLINK_MS = 250;
/** A string hangs in rows of so many bulbs, which share a square. */
export const ROW = 20;
/**
 * 200 bulbs hang in 10 rows, so each row stands for 2 lines of a picture 20 lines high.
 */
export const rowHeight = ({bulbs}: LightString) => ROW / Math.ceil(bulbs / ROW);
/** On a background every fifth bulb shines in the first colour. */
const PATTERN = 5;

/**
 * White is added to each channel and capped: white 100 with r 200 gives 255, with g 20 gives 120.
 */
const toRgb = ({white, r, g, b}: Light): Rgb => [r, g, b].map((channel) => Math.min(255, channel + white)) as Rgb;

/** Delays are told in tens of ms, short ones from 240 on in ms. */
const stepMs = (speed: number) => (speed >= 240 ? speed - 240 : speed * 10) || 1;

/**
 * The index is the sceneMode of a message; 0 stands still, and unknown modes are treated like it.
 */
const ways: [x: number, y: number][] = [
  [0, 0],
  [1, 0],
  [1, 1],
  [0, 1],
  [-1, 1],
  [-1, 0],
  [-1, -1],
  [0, -1],
  [1, -1],
];

function pixelAt({width, height, frames}: Picture, x: number, y: number, ms: number): Rgb {
  // Time runs in a loop over all frames. If they last 0 ms in total, the remainder is NaN and
  // becomes 0; no frame is then found, and the first one is shown.
  let left = ms % frames.reduce((sum, frame) => sum + frame.ms, 0) || 0;
  const frame = frames.find((each) => {
    left -= each.ms;
    return left < 0;
  });
  // The second remainder brings negative places back into the picture: -1 with size 20 gives 19.
  const wrap = (value: number, size: number) => ((value % size) + size) % size;
  return y < height ? ((frame ?? frames[0]).pixels[wrap(y, height) * width + wrap(x, width)] ?? BLACK) : BLACK;
}

function painted(items: readonly number[], bulbs: number): Rgb[] {
  const shown = Array<Rgb>(bulbs).fill(BLACK);
  // Each run begins with its own length, which leads to the next; a 0 or the end of the list stops
  // the loop.
  for (let at = 0; items[at] > 0; at += items[at]) {
    const run = items.slice(at, at + items[at]);
    const isShort = run.length === 7;
    const {mode, count, rgb} = readFields(isShort ? customRun.short : customRun.long, run);
    const long = readFields(customRun.long, run);
    const start = isShort ? run[2] : long.startLow + 256 * long.startHigh;
    shown.fill(mode ? (rgb as Rgb) : BLACK, start, start + count);
  }
  return shown;
}

function shownBy(string: LightString, ms: number): Rgb[] {
  const {scene, speed, effect, bulbs, cascade, files} = string;
  const all = (colorOf: (bulb: number) => Rgb) => Array.from({length: bulbs}, (_, bulb) => colorOf(bulb));
  // The layouts count from the start of a message, so scene and speed go back in front of the
  // effect.
  const message = [scene, speed, ...effect];

  const picture = (name: string, sceneMode = 0, isAlone = false) => {
    const file = files.find((each) => each.name === name);
    const found = file ? pictureIn(file.content) : builtInPicture(name);
    const [wayX, wayY] = ways[sceneMode] ?? ways[0];
    const steps = Math.floor(ms / stepMs(speed));
    const {nodeX = 0, nodeY = 0} = (!isAlone && cascade) || {};
    return all((bulb) => {
      // In a string of 200, bulb 45 is the sixth in the third row: x 5, y 4. The steps are
      // subtracted below, which moves the picture itself along its way.
      const [x, y] = [nodeX + (bulb % ROW), nodeY + Math.floor(Math.floor(bulb / ROW) * rowHeight(string))];
      return found ? pixelAt(found, x - wayX * steps, y - wayY * steps, ms) : BLACK;
    });
  };
  if (scene === bigDataScene) {
    const {name, sceneMode, sceneDisplayRange} = readFields(bigDataSteps.show, message);
    return picture(name, sceneMode, sceneDisplayRange === 1);
  }

  const form = effectOf(scene)?.form;
  if (form === 'custom') return painted(string.edited ?? string.custom ?? [], bulbs);
  const {
    colors = [],
    color,
    text = '',
    sceneMode,
  }: Effect = form ? readFields(layoutOfForm[form] as Layout, message) : {};
  if (form === 'text' || form === 'slides') {
    return builtInPicture(text) ? picture(text, sceneMode) : all(() => (color ? toRgb(color) : BLACK));
  }
  const place = (bulb: number) => bulb + (cascade?.bulbOffset ?? 0);
  return all((bulb) => {
    // For two colours, bulbs 0, 5, 10 get index 0 and the others 1. An empty list makes the index
    // NaN, which ends in black.
    const index = form === 'twoColors' ? Number(place(bulb) % PATTERN > 0) : place(bulb) % colors.length;
    return colors[index] ? toRgb(colors[index]) : BLACK;
  });
}

/**
 * The colour of each bulb at a time in ms. Painted bulbs, colours and pictures are as on a real string; of effects that move
 * only the first moment is known. Strings of a cascade show one picture together.
 */
export function looksOf({string, isOn, isPowered, blinksUntil = 0}: Device, ms: number): Rgb[] {
  if (!string) return [];
  if (!isPowered || (!isOn && blinksUntil <= ms)) return Array(string.bulbs).fill(BLACK);
  // Blinking shows even when the string is switched off, and at full brightness: white for 250 ms,
  // then black for 250 ms.
  if (blinksUntil > ms) return Array(string.bulbs).fill(Math.floor(ms / BLINK_MS) % 2 ? BLACK : [255, 255, 255]);
  return shownBy(string, ms).map((rgb) => rgb.map((channel) => Math.round((channel * string.brightness) / 255)) as Rgb);
}
