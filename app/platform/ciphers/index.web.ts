import {door} from '../backing';

const missing = () => {
  throw new Error('The ciphers are not loaded yet.');
};

/** Too large for the first load: they are provided by what works in the background, which also needs them. */
export const ciphers = door('ciphers', {
  encrypt: missing,
  decrypt: missing,
  md5: missing,
  sha256: missing,
  hmacSha1: missing,
});
