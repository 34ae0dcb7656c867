import {expect, test} from 'vitest';
import {buildWith} from '../configs/testBuild';
import {ciphers} from '../platform/ciphers';
import {decFirmware} from './decFirmware';

test('images are deciphered with the key of the build; anything else stays as it is', () => {
  buildWith({key: '0f'.repeat(16), iv: 'A0'.repeat(16)});
  const image = Uint8Array.from({length: 40}, (_, index) => index);
  const options = {
    algorithm: 'aes-128-cbc' as const,
    key: new Uint8Array(16).fill(0x0f),
    iv: new Uint8Array(16).fill(0xa0),
  };
  const encryptedFirmware = ciphers.encrypt(options, image).data;
  expect(decFirmware({encryptedFirmware})).toEqual(image);
  expect(decFirmware({encryptedFirmware: image})).toBe(image);
  const padless = new Uint8Array(32);
  expect(decFirmware({encryptedFirmware: padless})).toBe(padless);
  buildWith({key: ''});
  expect(decFirmware({encryptedFirmware})).toBe(encryptedFirmware);
});
