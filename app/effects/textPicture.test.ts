import {afterEach, expect, it, vi} from 'vitest';
import {provide} from '../platform/backing';
import {saveText2Gif, type TextRenderer, text2GifOrBmp} from './textPicture';

/** Two pixels, red above blue, or the bytes of a GIF. */
const render: TextRenderer = (_, {returnBufferType}) =>
  returnBufferType === 'Array'
    ? {framesLength: 9, buffer: [0x47, 0x49, 0x46]}
    : {framesLength: 1, buffer: [{width: 1, height: 2, data: [255, 0, 0, 9, 0, 0, 255, 9]}]};

let takeBack = () => {};
afterEach(() => takeBack());

it('draws a still text as BMP, the lowest row first, and a moving one as GIF', () => {
  const {framesLength, buffer} = text2GifOrBmp(render);
  expect(framesLength).toBe(1);
  expect(String.fromCharCode(...buffer.slice(0, 2))).toBe('BM');
  expect(buffer.slice(54)).toEqual([255, 0, 0, 0, 0, 0, 255, 0]);
  expect(text2GifOrBmp(render, {bmpBitPP: 16}).buffer.slice(54)).toEqual([0x1f, 0, 0, 0, 0, 0x7c, 0, 0]);
  expect(text2GifOrBmp(render, {options: {motion: 'wave'}}).buffer).toEqual([0x47, 0x49, 0x46]);
});

it('replaces a file only when asked to, and gives nothing when writing fails', async () => {
  const write = vi.fn(async () => {});
  takeBack = provide({files: {append: async () => {}, makeFolder: async () => {}, exists: async () => true, write}});
  const place = {directoryPath: '/texts', fileName: 'a.bmp'};
  expect(await saveText2Gif(render, place)).toBeUndefined();
  expect(write).not.toHaveBeenCalled();
  expect((await saveText2Gif(render, {...place, overwriteExist: true}))?.buffer).toHaveLength(62);
  expect(write).toHaveBeenCalledWith('/texts/a.bmp', expect.any(Uint8Array));
  write.mockRejectedValueOnce(new Error('full'));
  expect(await saveText2Gif(render, {...place, overwriteExist: true})).toBeUndefined();
});
