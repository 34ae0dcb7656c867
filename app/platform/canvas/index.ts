// A canvas that needs nothing of the phone or the browser, so that a text has the same pixels wherever it is drawn.

import {processColor} from 'react-native';
import {fontNames, fontOf, registerFont} from './fonts';
import type {Canvas, DrawingContext, Pixels} from './types';

/** As one number: alpha, blue, green, red from the highest byte on, which lie in memory in the order of a pixel. */
function packed(color: string): number {
  // A colour that cannot be read becomes 0, which is fully transparent.
  const argb = Number(processColor(color) ?? 0);
  // Green and alpha stay, red and blue change places: 0xffff0000 becomes 0xff0000ff. The shift at
  // the end makes the number unsigned, as bit operations give signed ones.
  return ((argb & 0xff00ff00) | ((argb & 0xff) << 16) | ((argb >> 16) & 0xff)) >>> 0;
}

const size = (value: number) => Math.max(0, Math.round(value));
/**
 * A view on the same memory, not a copy: what is written to it lands in the pixels.
 */
const wordsOf = ({data}: Pixels) => new Uint32Array(data.buffer, data.byteOffset, data.length / 4);

function create(canvasWidth: number, canvasHeight: number): DrawingContext {
  const width = size(canvasWidth);
  const height = size(canvasHeight);
  const words = new Uint32Array(width * height);

  // Overwrites and does not blend. Right and bottom are not included, and the edges must be whole
  // numbers.
  function fill(color: number, left: number, top: number, right: number, bottom: number) {
    const [from, to] = [Math.max(0, left), Math.min(width, right)];
    // Needed for areas beside the canvas: with `right` at -5 the first row would be filled up to
    // -5, which `fill` counts from the end of the array, and nearly the whole canvas would be
    // painted.
    if (from >= to) return;
    for (let y = Math.max(0, top); y < Math.min(height, bottom); y++)
      words.fill(color, y * width + from, y * width + to);
  }

  const context: DrawingContext = {
    imageSmoothingEnabled: true,
    font: '',
    fillStyle: '#000000',
    shadowColor: 'transparent',
    shadowOffsetX: 0,
    shadowOffsetY: 0,
    textAlign: 'left',

    // Rounds the edges, not the size, so that neighbours meet: 0 to 1.4 and 1.4 to 2.8 clear
    // columns 0 to 1 and 1 to 3.
    clearRect: (x, y, w, h) => fill(0, Math.round(x), Math.round(y), Math.round(x + w), Math.round(y + h)),

    fillText(text, x, y) {
      const font = fontOf(context.font);
      const start = context.textAlign === 'center' ? x - font.measure(text).width / 2 : x;
      const draw = (color: number, left: number, base: number) =>
        font.eachRun(text, (from, top, to, bottom) =>
          fill(
            color,
            Math.round(left + from),
            Math.round(base + top),
            Math.round(left + to),
            Math.round(base + bottom),
          ),
        );
      const shadow = packed(context.shadowColor);
      // The shadow comes first, so that the letters lie over it. A transparent one is skipped, as
      // it would erase what is there.
      if (shadow >>> 24) draw(shadow, start + context.shadowOffsetX, y + context.shadowOffsetY);
      draw(packed(context.fillStyle), start, y);
    },

    measureText(text) {
      const {width: advance, ascent, descent} = fontOf(context.font).measure(text);
      return {width: advance, actualBoundingBoxAscent: ascent, actualBoundingBoxDescent: descent};
    },

    // Gives a copy. What lies outside the canvas stays transparent.
    getImageData(x, y, w, h) {
      const [left, top] = [Math.round(x), Math.round(y)];
      const found = {width: size(w), height: size(h), data: new Uint8ClampedArray(size(w) * size(h) * 4)};
      const into = wordsOf(found);
      const [from, to] = [Math.max(0, left), Math.min(width, left + found.width)];
      if (from >= to) return found;
      for (let row = Math.max(0, -top); row < Math.min(found.height, height - top); row++) {
        const line = (top + row) * width;
        // With `left` at -2, column 0 of the canvas lands in column 2 of the result.
        into.set(words.subarray(line + from, line + to), row * found.width + from - left);
      }
      return found;
    },

    putImageData(pixels, x, y) {
      const [left, top] = [Math.round(x), Math.round(y)];
      const source = wordsOf(pixels);
      const [from, to] = [Math.max(0, left), Math.min(width, left + pixels.width)];
      if (from >= to) return;
      for (let row = Math.max(0, -top); row < Math.min(pixels.height, height - top); row++) {
        // Chosen so that adding a canvas column gives the place in the source: with `left` at -2,
        // column 0 reads the third pixel of the row. Pixels replace those below, their alpha
        // included.
        const line = row * pixels.width - left;
        words.set(source.subarray(line + from, line + to), (top + row) * width + from);
      }
    },
  };
  return context;
}

export const canvas: Canvas = {
  create,
  registerFont,
  fontNames,
  colorOf(color) {
    const abgr = packed(color);
    // Red is in the lowest byte; alpha is dropped.
    return [abgr & 0xff, (abgr >> 8) & 0xff, (abgr >> 16) & 0xff];
  },
};
