// The pictures that a light string can show: files that it was sent, and those that it was made with.

import {GifReader} from 'omggif';
import {embeddedBmpImages, embeddedGifImages, embeddedRealGifImages} from '../../app/common/scenes/pictures';
import {readFields, u16, u32} from '../../app/mesh/packets/fields';
import type {Rgb} from '../../app/utils/colors';

export interface Picture {
  width: number;
  height: number;
  /** one after the other, each for so many ms; rows from the top */
  frames: {ms: number; pixels: Rgb[]}[];
}

const bmpHead = {
  sign: u16,
  size: u32,
  reserved: u32,
  start: u32,
  head: u32,
  width: u32,
  height: u32,
  planes: u16,
  bits: u16,
};

/**
 * Every pixel is worked out from its place in the output, so nothing depends on the order in which
 * they are read. Files with 24 bits a pixel have a branch of their own; others are read as 16-bit
 * words.
 */
function decodeBmp(bytes: readonly number[]): Picture {
  const {start, width, height, bits} = readFields(bmpHead, bytes);
  const pixel = bits / 8;
  // Rows in the file are padded to a multiple of four bytes: 5 pixels of 24 bits take 15 bytes and
  // fill 16.
  const rowLength = Math.ceil((width * pixel) / 4) * 4;
  const pixels = Array.from({length: width * height}, (_, i): Rgb => {
    // The lowest row comes first.
    const at = start + (height - 1 - Math.floor(i / width)) * rowLength + (i % width) * pixel;
    // The file holds blue, green, red; the result starts with red.
    if (bits === 24) return [bytes[at + 2], bytes[at + 1], bytes[at]];
    const word = bytes[at] | (bytes[at + 1] << 8);
    // Five bits a colour, red highest: 0x7c00 gives [248, 0, 0], as 31 << 3 is 248.
    return [word >> 10, word >> 5, word].map((five) => (five & 31) << 3) as Rgb;
  });
  return {width, height, frames: [{ms: Number.POSITIVE_INFINITY, pixels}]};
}

function decodeGif(bytes: readonly number[]): Picture {
  const gif = new GifReader(Uint8Array.from(bytes));
  const {width, height} = gif;
  // Shared by all frames, since a GIF frame may redraw only a part and leave the rest as it was.
  // The frames must therefore be decoded in order.
  const canvas = new Uint8ClampedArray(width * height * 4);
  const frames = Array.from({length: gif.numFrames()}, (_, frame) => {
    const {delay, disposal} = gif.frameInfo(frame);
    gif.decodeAndBlitFrameRGBA(frame, canvas);
    const pixels = Array.from({length: width * height}, (_, i): Rgb => {
      const [r, g, b, a] = canvas.subarray(i * 4, i * 4 + 4);
      return a ? [r, g, b] : [0, 0, 0];
    });
    // Only after the pixels were copied out, or this frame would come out black itself.
    if (disposal === 2) canvas.fill(0);
    // GIF counts delays in hundredths of a second: 7 becomes 70 ms.
    return {ms: delay * 10, pixels};
  });
  return {width, height, frames};
}

const decode = (bytes: readonly number[]) =>
  String.fromCharCode(...bytes.slice(0, 2)) === 'BM' ? decodeBmp(bytes) : decodeGif(bytes);

/**
 * Keyed by the array itself, not by its bytes: an equal copy is decoded again, and an array
 * changed in place would still give the old picture.
 */
const decoded = new WeakMap<readonly number[], Picture>();
export function pictureIn(content: readonly number[]): Picture {
  const picture = decoded.get(content) ?? decode(content);
  decoded.set(content, picture);
  return picture;
}

const builtIn: Record<string, {source: {uri: string}} | undefined> = {
  ...embeddedBmpImages,
  ...embeddedGifImages,
  ...embeddedRealGifImages,
};
const ofName = new Map<string, number[]>();
/** Nothing for a name that strings do not know. */
export function builtInPicture(name: string): Picture | undefined {
  const uri = builtIn[name]?.source.uri;
  if (!uri) return undefined;
  // Keeping the array for each name lets pictureIn find it in its cache; a new array at each call
  // would be decoded every time.
  const content =
    ofName.get(name) ?? Array.from(atob(uri.slice(uri.indexOf(',') + 1)), (character) => character.charCodeAt(0));
  ofName.set(name, content);
  return pictureIn(content);
}
