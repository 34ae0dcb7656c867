/*
 * Makes a picture file's bytes from a text, and saves or deletes such files. text2GifOrBmp picks
 * the format by the motion option and lets errors of the drawing through. saveText2Gif builds on
 * it but logs failures and gives undefined, and deleteText2Gif logs them too, so callers of these
 * two need not catch.
 */
import type {Pixels} from '../platform/canvas/types';
import {files} from '../platform/files';
import {encodeBmp} from '../utils/bmp';
import {imageDataSwapChannels} from '../utils/imageData';
import {LOG} from '../utils/log';
import {getMotionText} from './text';
import type {MotionTextOptions} from './text/options';

const log = LOG.extend('UTILS');

const defaults: MotionTextOptions = {
  scale: 1,
  fps: 10,
  motion: 'none',
  /** as many as the light string has rows */
  height: 20,
  verticalText: false,
  imageSmoothingEnabled: false,
  imageGradientEnabled: false,
};

/** `buffer` holds the bytes of a GIF file for a moving text, of a BMP file for a still one. */
interface TextPicture {
  framesLength: number;
  buffer: number[];
}

interface TextRequest {
  string?: string;
  /** replaces the defaults as a whole */
  options?: MotionTextOptions;
}
interface Place {
  directoryPath: string;
  fileName: string;
}

export async function text2GifOrBmp({
  string = 'hello',
  options = defaults,
  bmpBitPP = 24,
}: TextRequest & {bmpBitPP?: 16 | 24} = {}): Promise<TextPicture> {
  // Only the option counts here, not a motion word within the string. Options that leave motion
  // out take the GIF way.
  if (options.motion !== 'none') {
    // "Array" is neither of the two names that the encoder knows, so the bytes come as a plain
    // list of numbers.
    const {framesLength, buffer} = await getMotionText(string, {...options, returnBufferType: 'Array'});
    return {framesLength, buffer: buffer as number[]};
  }
  const {framesLength, buffer} = await getMotionText(string, {...options, returnBufferType: 'ArrayOfImageData'});
  const frame = imageDataSwapChannels((buffer as Pixels[])[0]);
  return {framesLength, buffer: Array.from(encodeBmp(frame, bmpBitPP))};
}

/** Writes the picture of a text. Gives nothing when nothing was written. */
export async function saveText2Gif({
  directoryPath,
  fileName,
  overwriteExist = false,
  ...request
}: TextRequest & Place & {overwriteExist?: boolean}): Promise<TextPicture | undefined> {
  // A try of its own: without the folder nothing is drawn, and the log tells which step failed.
  try {
    await files.makeFolder(directoryPath);
  } catch (error) {
    log.warn(`saveText2Gif mkdir: ${(error as Error).message}`);
    return undefined;
  }
  try {
    const path = `${directoryPath}/${fileName}`;
    // Asked before drawing, so an existing file costs no rendering.
    if (!overwriteExist && (await files.exists(path))) return undefined;
    const picture = await text2GifOrBmp({...request, bmpBitPP: 16});
    await files.write(path, Uint8Array.from(picture.buffer));
    return picture;
  } catch (error) {
    log.warn(`saveText2Gif: ${(error as Error).message}`);
    return undefined;
  }
}

export async function deleteText2Gif({directoryPath, fileName}: Place): Promise<void> {
  try {
    await files.remove(`${directoryPath}/${fileName}`);
  } catch (error) {
    log.warn(`deleteText2Gif: ${(error as Error).message}`);
  }
}
