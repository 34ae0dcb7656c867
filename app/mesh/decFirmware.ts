import {config} from '../configs/config';
import {ciphers} from '../platform/ciphers';
import {hexString2ByteArray} from '../utils/hex';

/** Images are kept enciphered. What cannot be deciphered is taken as plain; whether it is an image the driver tells. */
export function decFirmware({encryptedFirmware}: {encryptedFirmware: Uint8Array}): Uint8Array {
  const [key, iv] = [config.key, config.iv].map((hex) => Uint8Array.from(hexString2ByteArray(hex)));
  try {
    return ciphers.decrypt({algorithm: 'aes-128-cbc', key, iv}, encryptedFirmware);
  } catch {
    return encryptedFirmware;
  }
}
