// Draws the animations that light strings have built in, as the phone shows them, and writes them to
// app/common/scenes/animations.json with the app's own encoder:
//
//     node tools/make/animations.mjs

import {writeFileSync} from 'node:fs';
import {fileURLToPath} from 'node:url';
import {createServer} from 'vite';

/**
 * Turns small drawing rules into GIFs. Each rule gives the colour of one pixel in one frame;
 * `frameOf` asks it for all 400 pixels, and the loop at the end hands the frames to the encoder,
 * which Vite loads from TypeScript. Results are numbered by their order in `animations`, so a new
 * one in between renames those after it.
 */
const SIZE = 20;
const MIDDLE = (SIZE - 1) / 2;
const FULL_TURN = 2 * Math.PI;

const black = [0, 0, 0];
const red = [255, 0, 0];
const pink = [255, 25, 152];
const orange = [255, 127, 0];
const yellow = [255, 255, 0];
const green = [0, 255, 0];
const darkGreen = [0, 127, 0];
const cyan = [0, 255, 255];
const blue = [0, 0, 255];
const darkBlue = [0, 0, 153];
const violet = [137, 20, 255];
const white = [255, 255, 255];
const cream = [255, 244, 229];
const night = [0, 0, 89];

/**
 * Also brings negative values into range: -3 becomes 17, where % alone would leave -3.
 */
const wrap = (value, size = SIZE) => ((value % size) + size) % size;
const pick = (list, place) => list[Math.floor(wrap(place, list.length))];
/** The same for the same number, without a pattern. */
const scatter = (number, size = SIZE) => Math.floor(wrap(Math.sin(number * 12.9898) * 43758.5453, size));
const distance = (x, y, toX = MIDDLE, toY = MIDDLE) => Math.hypot(x - toX, y - toY);

/**
 * Sixty places clockwise from the upper left. Each side leaves out its last corner, which the next
 * one starts with, so no place comes twice.
 */
const around = [
  ...Array.from({length: 15}, (_, i) => [2 + i, 2]),
  ...Array.from({length: 15}, (_, i) => [17, 2 + i]),
  ...Array.from({length: 15}, (_, i) => [17 - i, 17]),
  ...Array.from({length: 15}, (_, i) => [2, 17 - i]),
];

/** Number of frames, ms of each, and the colour of a pixel in a frame; nothing for black. */
const animations = {
  heart: [
    6,
    120,
    (x, y, frame) => {
      const size = 5.5 + 2 * Math.sin((FULL_TURN * frame) / 6);
      const [u, v] = [(x - MIDDLE) / size, (MIDDLE - y) / size];
      return (u * u + v * v - 1) ** 3 <= u * u * v ** 3 ? red : undefined;
    },
  ],
  rain: [
    5,
    100,
    (x, y, frame) => {
      // Five frames of 4 rows make the full height of 20, so the loop closes without a jump. 0 is
      // the dark tail, 1 the bright pixel below it, and higher numbers miss the list and stay
      // black.
      const fallen = wrap(y - scatter(x + 1) - 4 * frame);
      return x % 2 ? undefined : [darkBlue, cyan][fallen];
    },
  ],
  firework: [
    7,
    120,
    (x, y, frame) => {
      if (frame < 3) return distance(x, y, 10, 18 - 4 * frame) < 1 ? white : undefined;
      const radius = 2.5 * (frame - 2);
      // The nearest of eight directions, from -4 to 4. Both ends mean the left and, being even,
      // get the same colour.
      const ray = Math.round((Math.atan2(y - MIDDLE, x - MIDDLE) * 8) / FULL_TURN);
      const [toX, toY] = [Math.cos, Math.sin].map((side) => MIDDLE + radius * side((ray * FULL_TURN) / 8));
      return distance(x, y, toX, toY) < 1.2 ? pick([pink, yellow], ray) : undefined;
    },
  ],
  wheel: [
    9,
    80,
    (x, y, frame) => {
      // In nine frames the wheel turns by a third, three of its nine sectors, after which the
      // colours repeat.
      const turned = Math.atan2(y - MIDDLE, x - MIDDLE) / FULL_TURN - frame / 27;
      return distance(x, y) < 10 ? pick([red, yellow, blue], turned * 9) : undefined;
    },
  ],
  equaliser: [
    8,
    120,
    (x, y, frame) => {
      // Each bar has eight numbers of its own, one per frame, and gets heights from 4 to 18.
      const height = 4 + scatter(Math.floor(x / 4) * 8 + frame + 1, 15);
      const level = SIZE - y;
      return x % 4 === 3 || level > height ? undefined : level > 15 ? red : level > 8 ? yellow : green;
    },
  ],
  snake: [
    10,
    100,
    (x, y, frame) => {
      const place = around.findIndex(([toX, toY]) => toX === x && toY === y);
      // How far the pixel lies behind the head: 0 is the head, 1 to 15 the body. Ten frames of 6
      // go round the 60 places once.
      const behind = wrap(frame * 6 - place, around.length);
      return place < 0 || behind > 15 ? undefined : behind ? pick([green, darkGreen], behind / 2) : red;
    },
  ],
  candle: [
    4,
    200,
    (x, y, frame) => {
      if (y > 10) return Math.abs(x - MIDDLE) < 3 ? cream : undefined;
      // The flame bends more towards its tip: not at all at row 10, by one pixel at row 4.
      const aside = x - MIDDLE - [0, 1, 0, -1][frame] * ((10 - y) / 6);
      const flame = Math.hypot(aside * 2, y - 6.5);
      return flame < 2.5 ? yellow : flame < 4.6 ? orange : undefined;
    },
  ],
  waves: [
    4,
    200,
    (x, y, frame) => {
      // Four frames of 2.5 pixels shift the wave by its length of 10.
      const depth = y - 8 - 2.5 * Math.sin((FULL_TURN * (x + 2.5 * frame)) / 10);
      return depth < 0 ? undefined : depth < 1.5 ? white : depth < 5 ? cyan : blue;
    },
  ],
  snow: [
    10,
    200,
    (x, y, frame) => {
      if (y > 17) return white;
      return x % 3 !== 2 && scatter(x + 3) === wrap(y - 2 * frame) ? white : night;
    },
  ],
  arrows: [5, 100, (x, y, frame) => (wrap(x + Math.abs(y - MIDDLE) - 2 * frame, 10) < 4 ? green : undefined)],
  rainbow: [9, 100, (x, y, frame) => pick([red, pink, yellow, green, blue, violet], (x + y + 2 * frame) / 3)],
};

const frameOf = (colorAt, frame) => {
  const pixels = Array.from({length: SIZE * SIZE}, (_, i) => colorAt(i % SIZE, Math.floor(i / SIZE), frame) ?? black);
  return {
    width: SIZE,
    height: SIZE,
    data: Uint8ClampedArray.from(pixels.flatMap((rgb) => [...rgb, 255])),
  };
};

const root = fileURLToPath(new URL('../..', import.meta.url));
/**
 * Serves to load modules, without a port or watching files, and passes `gifenc` through Vite
 * instead of leaving it to Node.js.
 */
const server = await createServer({
  root,
  configFile: false,
  logLevel: 'error',
  server: {middlewareMode: true, watch: null},
  ssr: {noExternal: ['gifenc']},
});
const {Encoder} = await server.ssrLoadModule('/app/effects/text/encoder.ts');

const made = {};
for (const [length, delayPerFrame, colorAt] of Object.values(animations)) {
  const encoder = new Encoder({delayPerFrame, returnBufferType: 'Buffer'}, () => undefined);
  const {buffer} = await encoder.encode({length, at: (frame) => frameOf(colorAt, frame)});
  const uri = `data:image/gif;base64,${Buffer.from(buffer).toString('base64')}`;
  made[`gif${Object.keys(made).length + 1}`] = {source: {uri}};
}
writeFileSync(`${root}/app/common/scenes/animations.json`, `${JSON.stringify(made, undefined, 2)}\n`);
await server.close();
