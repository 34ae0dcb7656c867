/*
 * Feeds `randomFrom` with bytes from the browser's Web Crypto.
 */
import {door} from '../backing';
import {randomFrom} from './fromBytes';

export const random = door(
  'random',
  randomFrom((count) => crypto.getRandomValues(new Uint8Array(count))),
);
