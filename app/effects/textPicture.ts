import {files} from '../platform/files';
import {encodeBmp} from '../utils/bmp';
import {type ImageRecord, imageDataSwapChannels} from '../utils/imageData';
import {LOG} from '../utils/log';

const log = LOG.extend('UTILS');

export interface TextPictureOptions {
  /** pixel scale of the font */
  scale?: number;
  fps?: number;
  /** "none" makes a still picture */
  motion?: string;
  /** pixels, as many as the light string has rows */
  height?: number;
  verticalText?: boolean;
  imageSmoothingEnabled?: boolean;
  imageGradientEnabled?: boolean;
  [more: string]: unknown;
}

const defaults: TextPictureOptions = {
  scale: 1,
  fps: 10,
  motion: 'none',
  height: 20,
  verticalText: false,
  imageSmoothingEnabled: false,
  imageGradientEnabled: false,
};

/** Draws a text: the bytes of a GIF file for "Array", else the frames. */
export type TextRenderer = (
  message: string,
  options: TextPictureOptions & {returnBufferType: 'Array' | 'ArrayOfImageData'},
) => {framesLength: number; buffer: number[] | ImageRecord[]};

/** `buffer` holds the bytes of a GIF file for a moving text, of a BMP file for a still one. */
export interface TextPicture {
  framesLength: number;
  buffer: number[];
}

interface TextRequest {
  string?: string;
  /** replaces the defaults as a whole */
  options?: TextPictureOptions;
}
interface Place {
  directoryPath: string;
  fileName: string;
}

export function text2GifOrBmp(
  render: TextRenderer,
  {string = 'hello', options = defaults, bmpBitPP = 24}: TextRequest & {bmpBitPP?: 16 | 24} = {},
): TextPicture {
  if (options.motion !== 'none') {
    const {framesLength, buffer} = render(string, {...options, returnBufferType: 'Array'});
    return {framesLength, buffer: buffer as number[]};
  }
  const {framesLength, buffer} = render(string, {...options, returnBufferType: 'ArrayOfImageData'});
  const frame = imageDataSwapChannels(buffer[0] as ImageRecord);
  return {framesLength, buffer: Array.from(encodeBmp(frame, bmpBitPP))};
}

/** Writes the picture of a text. Gives nothing when nothing was written. */
export async function saveText2Gif(
  render: TextRenderer,
  {directoryPath, fileName, overwriteExist = false, ...request}: TextRequest & Place & {overwriteExist?: boolean},
): Promise<TextPicture | undefined> {
  try {
    await files.makeFolder(directoryPath);
  } catch (error) {
    log.warn(`saveText2Gif mkdir: ${(error as Error).message}`);
    return undefined;
  }
  try {
    const path = `${directoryPath}/${fileName}`;
    if (!overwriteExist && (await files.exists(path))) return undefined;
    const picture = text2GifOrBmp(render, {...request, bmpBitPP: 16});
    await files.write(path, Uint8Array.from(picture.buffer));
    return picture;
  } catch (error) {
    log.warn(`saveText2Gif writeFile: ${(error as Error).message}`);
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
