// An image goes out in numbered frames: a short header in JSON, and the next bytes right behind it.

import {quickCrypto} from '../../utils/quickCrypto';
import {textUtf8ToByteArray} from '../../utils/textBytes';

/** bytes of the image in a frame; the last one has the rest */
const FRAME_SIZE = 440;
/** A header that is longer would not fit into one packet beside the frame. */
const LONGEST_HEADER = 50;
/** stretches of a long image after which the device is asked whether it keeps up */
const STRETCHES = 20;

/** The firmware of all devices knows this one alone; every frame is enciphered by itself. */
const NONCE = [9, 200, 47, 133, 18, 76, 251, 69, 15, 190, 33, 112];

export type Protocol = 'V1' | 'V2';

const headerOf = (CurFrame: number) => textUtf8ToByteArray(JSON.stringify({UUID: '', MsgType: 'ImageSend', CurFrame}));

export const frameCount = (size: number) => Math.ceil(size / FRAME_SIZE);

/** Why an image cannot be sent at all. */
export function refusalOf(size: number): string | undefined {
  const {length} = headerOf(frameCount(size) - 1);
  return length > LONGEST_HEADER ? `!! header size ${length}>${LONGEST_HEADER}` : undefined;
}

/** `key`: 16 characters, for a device that wants its frames enciphered */
export async function frameOf(image: Uint8Array, frame: number, key?: string): Promise<Uint8Array> {
  const bytes = image.subarray(frame * FRAME_SIZE, (frame + 1) * FRAME_SIZE);
  const header = headerOf(frame);
  if (key === undefined) return Uint8Array.from([...header, ...bytes]);
  const options = {authTagLength: 4};
  const {ciphertext, authTag = []} = await quickCrypto({
    algorithm: 'aes-128-ccm',
    key,
    iv: NONCE,
    utf8text: bytes,
    options,
  });
  return Uint8Array.from([...header, ...ciphertext, ...authTag]);
}

const stretchAt = (frame: number, size: number) => Math.floor((STRETCHES * FRAME_SIZE * frame) / size);

/** Whether the device answers this frame; the others are paced by the radio. */
export function isAnswered(
  frame: number,
  size: number,
  {ImageType, protocol}: {ImageType: string; protocol: Protocol},
) {
  if (ImageType === 'LIGHT_PROXY') return true;
  if (protocol === 'V1') return false;
  const isLast = frame === frameCount(size) - 1;
  return isLast || (frame > 0 && stretchAt(frame, size) !== stretchAt(frame + 1, size));
}
