import {sha256} from '@noble/hashes/sha2.js';
import {door} from '../backing';

const missing = () => {
  throw new Error('The ciphers are not loaded yet.');
};

/**
 * Too large for the first load: they are provided by what works in the background, which also needs them. Digests are
 * small, and the store needs them for the first answer of a server.
 */
export const ciphers = door('ciphers', {
  encrypt: missing,
  decrypt: missing,
  md5: missing,
  sha256,
  hmacSha1: missing,
});
