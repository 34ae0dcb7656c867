import {big, join} from './bytes';
import {k4, open, seal} from './ciphers';

interface AccessKeys {
  appKey?: Uint8Array;
  deviceKey: Uint8Array;
}

/** Where a message comes from and goes to, and the number that its first piece was sent with. */
interface Envelope {
  seq: number;
  src: number;
  dst: number;
  ivIndex: number;
  /** octets of its check value */
  checkSize: number;
}

/** How the first octet of a lower transport PDU names the key: none for that of the device. */
const APPLICATION = 0x40;
export const keyBits = ({appKey}: AccessKeys, isByDeviceKey: boolean) =>
  isByDeviceKey || !appKey ? 0 : APPLICATION | k4(appKey);

function nonceOf(isByDeviceKey: boolean, {seq, src, dst, ivIndex, checkSize}: Envelope): Uint8Array {
  return join(
    [isByDeviceKey ? 2 : 1, checkSize === 8 ? 0x80 : 0],
    big(seq, 3),
    big(src, 2),
    big(dst, 2),
    big(ivIndex, 4),
  );
}

const keyOf = ({appKey, deviceKey}: AccessKeys, isByDeviceKey: boolean) => (isByDeviceKey ? deviceKey : appKey);

export function sealAccess(keys: AccessKeys, isByDeviceKey: boolean, envelope: Envelope, message: Uint8Array) {
  const key = keyOf(keys, isByDeviceKey);
  if (!key) throw new Error('A node without a key of an application has nothing to say.');
  return seal(key, nonceOf(isByDeviceKey, envelope), message, envelope.checkSize);
}

/** Nothing when the node has not the key that the message names. */
export function openAccess(keys: AccessKeys, bits: number, envelope: Envelope, sealed: Uint8Array) {
  const isByDeviceKey = !(bits & APPLICATION);
  const key = keyOf(keys, isByDeviceKey);
  if (!key || (bits & 0x7f) !== keyBits(keys, isByDeviceKey)) return undefined;
  const message = open(key, nonceOf(isByDeviceKey, envelope), sealed, envelope.checkSize);
  return message && {message, isByDeviceKey};
}
