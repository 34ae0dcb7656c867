import {GifReader} from 'omggif';
import {afterEach, expect, it, test, vi} from 'vitest';
import {provide} from '../platform/backing';
import {canvas} from '../platform/canvas';
import type {Pixels} from '../platform/canvas/types';
import {getMotionText} from './text';
import type {MotionTextOptions} from './text/options';
import {wrapWords} from './text/parser';
import {saveText2Gif, text2GifOrBmp} from './textPicture';

/** Lit pixels as "#", one text a row. */
function drawn({data, width, height}: Pixels): string[] {
  const lit = (x: number, y: number) => (data[(y * width + x) * 4 + 3] ? '#' : '.');
  return Array.from({length: height}, (_, y) => Array.from({length: width}, (_, x) => lit(x, y)).join(''));
}

async function frames(text: string, options: MotionTextOptions = {}): Promise<Pixels[]> {
  // The given options come last and win. At 10 fps the usual cycle of 3000 ms has 30 frames.
  const crisp = {scale: 1, fps: 10, imageGradientEnabled: false, returnBufferType: 'ArrayOfImageData', ...options};
  return (await getMotionText(text, crisp)).buffer as Pixels[];
}
const colorIn = ({data}: Pixels) => {
  // Finds the first alpha byte above 0 and steps back to the red byte of that pixel. It needs a
  // frame with something lit.
  const at = data.findIndex((value, i) => i % 4 === 3 && value > 0) - 3;
  return [...data.slice(at, at + 3)];
};

test.each([
  ['Hello', 40],
  ['Été', 24],
  ['Привет', 48],
  ['สวัสดี', 32],
  ['你好', 32],
])('"%s" is written with letters of its own, %i pixels wide', async (text, width) => {
  expect((await frames(text))[0].width).toBe(width);
  // What the font lacks is a box.
  const [box] = await frames(' \u{1f600}');
  // The loop goes by code points, so the vowel signs of the Thai word are drawn without their
  // consonants.
  for (const letter of text) {
    const [picture] = await frames(` ${letter}`);
    expect(drawn(picture).join('')).toContain('#');
    expect(drawn(picture)).not.toEqual(drawn(box));
  }
});

test('a text is as high as the string has rows, or as wide as it is said to be', async () => {
  const [{width, height}] = await frames('Hello', {height: 20});
  expect([width, height]).toEqual([40, 20]);
  const [narrow] = await frames('Hello', {width: 16, height: 10});
  expect([narrow.width, narrow.height]).toEqual([16, 10]);
  const [high] = await frames('Hello all', {verticalText: true});
  // Every letter has its row, also when the text was wrapped.
  const wrapped = (await getMotionText('Hello all', {...crispVertical}, {width: 5})).buffer as Pixels[];
  // Wrapping turns the blank into a line end, which leaves 8 rows of letters against 9 rows
  // before. Two rows of whole words would fill only about a quarter of that height.
  expect(drawn(wrapped[0]).filter((row) => row.includes('#')).length).toBeGreaterThan(high.height * 0.6);
});
/**
 * It may stand below the test that uses it, because the test's body runs after the module has been
 * evaluated.
 */
const crispVertical = {scale: 1, imageGradientEnabled: false, verticalText: true, returnBufferType: 'ArrayOfImageData'};

test.each<[string, MotionTextOptions, number, number[], number[]]>([
  ['Hi', {}, 1, [255, 255, 0], [255, 255, 0]],
  ['Hi', {color: 'orange'}, 1, [255, 165, 0], [255, 165, 0]],
  ['Hi', {color: 'constructor'}, 1, [0, 0, 0], [0, 0, 0]],
  ['red:Hi', {motion: 'slide'}, 30, [255, 0, 0], [255, 0, 0]],
  ['Glow1:Hi', {fps: 20}, 60, [255, 0, 0], [170, 255, 0]],
  ['flash2:Hi', {fps: 20}, 60, [0, 255, 255], [0, 255, 255]],
  ['glow1:Hi', {fps: 20, version: 'modern'}, 60, [0, 255, 255], [85, 255, 0]],
])('"%s" with %j has %i frames, %j at first and %j later', async (text, options, length, first, later) => {
  const all = await frames(text, options);
  expect(all).toHaveLength(length);
  // A sliding line is still a full height away at frame 0. With 30 frames it arrives after a
  // sixth, 5 frames, so frame 9 shows it at rest. In cycles of 60 the later frame is 20, a third
  // of the way through the second segment of glow1.
  expect([colorIn(all[options.motion ? 9 : 0]), colorIn(all[length === 60 ? 20 : length >> 1])]).toEqual([
    first,
    later,
  ]);
});

test.each(['wave', 'wave2', 'shake', 'scroll', 'slide'])(
  'letters move by "%s", in frames of one size',
  async (motion) => {
    const all = await frames(`${motion}:Hello you there`, {});
    expect(new Set(all.map(({width, height}) => `${width} ${height}`)).size).toBe(1);
    // A wave runs through several times in a cycle, so frames may repeat and not all 30 need to
    // differ.
    expect(new Set(all.map((frame) => drawn(frame).join('\n'))).size).toBeGreaterThan(8);
  },
);

test.each([
  ['red:', 'message cannot be empty'],
  ['', 'message cannot be empty'],
  [' \n', 'message cannot be empty'],
])('"%s" is no text', async (text, reason) => {
  await expect(getMotionText(text)).rejects.toThrow(reason);
});

test('lines end between words, unless words may be cut', () => {
  const wrap = {width: 5, indent: '', newline: '|', escape: (line: string) => line.trimEnd(), trim: false, cut: false};
  expect(wrapWords('an incredibly big one\nhi', wrap)).toBe('an|incredibly|big|one|hi');
  expect(wrapWords('an incredibly', {...wrap, cut: true})).toBe('an in|credi|bly');
});

/**
 * Does nothing at first, since afterEach also calls it after tests that provide nothing.
 */
let takeBack = () => {};
afterEach(() => takeBack());

it('draws a still text as BMP, and a moving one as a GIF that any reader shows', async () => {
  const still = await text2GifOrBmp();
  expect([still.framesLength, String.fromCharCode(...still.buffer.slice(0, 2))]).toEqual([1, 'BM']);
  // 54 bytes of headers, then 3 bytes for each of 40 × 20 pixels. The saved file below has 16 bits
  // a pixel, so 2 bytes each.
  expect(still.buffer).toHaveLength(54 + 40 * 20 * 3);
  const options = {scale: 1, fps: 10, motion: 'wave', height: 20, imageGradientEnabled: false};
  const {framesLength, buffer} = await text2GifOrBmp({string: 'Hello', options});
  const gif = new GifReader(Uint8Array.from(buffer));
  // GIF delays count hundredths of a second: 10 fps is 100 ms, thus 10.
  expect([framesLength, gif.numFrames(), gif.width, gif.height, gif.frameInfo(3).delay]).toEqual([30, 30, 40, 20, 10]);
  const expected = (await frames('Hello', options))[7];
  const shown = new Uint8ClampedArray(expected.data.length);
  gif.decodeAndBlitFrameRGBA(7, shown);
  // The reader leaves transparent pixels untouched, so they stay 0 as in the drawn frame.
  expect(shown).toEqual(expected.data);
});

it('replaces a file only when asked to, and gives nothing when writing fails', async () => {
  const write = vi.fn(async () => {});
  takeBack = provide({files: {append: async () => {}, makeFolder: async () => {}, exists: async () => true, write}});
  const place = {directoryPath: '/texts', fileName: 'a.bmp'};
  expect(await saveText2Gif(place)).toBeUndefined();
  expect(write).not.toHaveBeenCalled();
  expect((await saveText2Gif({...place, overwriteExist: true}))?.buffer).toHaveLength(54 + 40 * 20 * 2);
  expect(write).toHaveBeenCalledWith('/texts/a.bmp', expect.any(Uint8Array));
  write.mockRejectedValueOnce(new Error('full'));
  expect(await saveText2Gif({...place, overwriteExist: true})).toBeUndefined();
  // The font is registered once, however many texts were drawn.
  expect(canvas.fontNames()).toEqual(['motion_text']);
});
