/*
 * Without NFC, discovery calls `missing`, commands to a tag reject, and `stop` does nothing.
 */
import {door} from '../backing';

const reject = () => Promise.reject(new Error('This device has no NFC.'));

export const nfc = door('nfc', {
  discover: ({missing}) => missing(),
  stop: async () => undefined,
  read: reject,
  write: reject,
  readRegister: reject,
  writeRegister: reject,
  select: reject,
});
