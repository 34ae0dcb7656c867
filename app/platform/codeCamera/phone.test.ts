/*
 * Checks how the phone reads a code from a picture file, with the real decoder but a mocked
 * `readPicture` that hands over drawn brightness values or fails.
 */
import encodeQR from 'qr';
import {expect, test, vi} from 'vitest';

const readPicture = vi.hoisted(() => vi.fn());
vi.mock('expo-camera', () => ({}));
vi.mock('../phoneSystem', () => ({phoneSystem: {readPicture}}));

const {codeCamera} = await import('./index.ts');
const TEXT = 'A4:C1:38:00:20:01';
const SIDE = 400;
const MODULE = 6;

/** A code that lies askew on something grey, as the phone hands a photo over. */
function photo(text?: string) {
  const code = text ? encodeQR(text, 'raw') : [];
  const brightness = new Uint8Array(SIDE * SIDE).fill(200);
  for (let i = 0; i < brightness.length; i++) {
    const [x, y] = [(i % SIDE) - SIDE / 2, Math.floor(i / SIDE) - SIDE / 2];
    // Turns each pixel by about 20 degrees around the middle and finds the module it falls on.
    // With a code 25 modules wide, the pixel in the middle has x = y = 0 and gets module
    // floor(12.5) = 12.
    const [column, row] = [x * 0.94 + y * 0.34, y * 0.94 - x * 0.34].map((at) =>
      Math.floor(at / MODULE + code.length / 2),
    );
    // Places outside the code give undefined and stay grey, as does the whole photo when there is
    // no text.
    if (code[row]?.[column]) brightness[i] = 60;
  }
  return {width: SIDE, height: SIDE, brightness};
}

test('the code in a photo is read on every phone', async () => {
  readPicture.mockResolvedValueOnce(photo(TEXT));
  expect(await codeCamera.decodePicture('/cache/photo.jpg')).toBe(TEXT);
  readPicture.mockResolvedValueOnce(photo());
  expect(await codeCamera.decodePicture('/cache/cat.jpg')).toBeUndefined();
  // A file that cannot be read must reject, unlike a picture without a code.
  readPicture.mockRejectedValueOnce(new Error('This file is no picture.'));
  await expect(codeCamera.decodePicture('/cache/letter.pdf')).rejects.toThrow('no picture');
});
