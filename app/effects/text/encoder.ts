/*
 * Turns drawn frames into pixel pictures or into the bytes of a GIF. encode takes the frames one
 * after another and awaits the breath between them. For a GIF each frame is reduced to a palette
 * and an index of its own, then written in order, and finish must come before the bytes are taken.
 */
import {applyPalette, GIFEncoder, quantize} from 'gifenc';
import type {Pixels} from '../../platform/canvas/types';
import type {Breath} from '../../utils/breath';
import type {Frames} from './motion';
import type {MotionTextConfig} from './options';

const MAX_COLORS = 256;

/** Each pixel as a place in a palette of its own; as a rule a text has one colour. */
function indexed(data: Uint8ClampedArray) {
  // A view on the same bytes, not a copy. Alpha is the top byte of a word on little-endian
  // machines: opaque red reads as 0xff0000ff.
  const words = new Uint32Array(data.buffer, data.byteOffset, data.length / 4);
  const places = new Map<number, number>();
  const index = new Uint8Array(words.length);
  // No unsigned word equals -1, so the first pixel is looked up in any case.
  let last = -1;
  let place = 0;
  for (let i = 0; i < words.length; i++) {
    // Fully transparent pixels share one palette entry, whatever their other channels hold.
    const word = words[i] >>> 24 ? words[i] : 0;
    if (word !== last) {
      last = word;
      place = places.get(word) ?? places.size;
      // Places 0 to 255 fit the byte index. A 257th colour drops the work so far, and the whole
      // frame is quantized instead.
      if (place === MAX_COLORS) {
        const palette = quantize(data, MAX_COLORS, {format: 'rgba4444', oneBitAlpha: true});
        return {palette, index: applyPalette(data, palette, 'rgba4444')};
      }
      places.set(word, place);
    }
    index[i] = place;
  }
  // A Map keeps its order of insertion, so the key at position n is the colour with place n.
  const palette = [...places.keys()].map((word) =>
    [word, word >> 8, word >> 16, word >> 24].map((byte) => byte & 0xff),
  );
  return {palette, index};
}

/** Packs the frames of a text. */
export class Encoder {
  constructor(
    private readonly config: Pick<MotionTextConfig, 'delayPerFrame' | 'returnBufferType'>,
    private readonly breath: Breath,
  ) {}

  async encode(frames: Frames) {
    const {returnBufferType} = this.config;
    const {width, height} = frames.at(0);
    const result = {width, height, framesLength: frames.length, extension: 'gif' as const};
    if (returnBufferType === 'ArrayOfImageData') {
      const buffer: Pixels[] = [];
      for (let frame = 0; frame < frames.length; frame++) {
        buffer.push(frames.at(frame));
        await this.breath();
      }
      return {...result, buffer};
    }
    const bytes = await this.encodeGif(frames, width, height);
    return {...result, buffer: returnBufferType === 'Buffer' ? bytes : Array.from(bytes)};
  }

  private async encodeGif(frames: Frames, width: number, height: number): Promise<Uint8Array> {
    const gif = GIFEncoder();
    for (let frame = 0; frame < frames.length; frame++) {
      const {data} = frames.at(frame);
      await this.breath();
      const {palette, index} = indexed(data);
      const transparentIndex = palette.findIndex(([, , , alpha]) => alpha === 0);
      // Without a transparent colour the search gives -1, which is raised to 0 while `transparent`
      // stays false. The depth is the bits that the palette needs, at least 2: five colours take
      // 3, 256 take 8.
      gif.writeFrame(index, width, height, {
        palette,
        delay: this.config.delayPerFrame,
        transparent: transparentIndex >= 0,
        transparentIndex: Math.max(0, transparentIndex),
        colorDepth: Math.max(2, Math.ceil(Math.log2(palette.length))),
      });
      await this.breath();
    }
    gif.finish();
    return gif.bytes();
  }
}
