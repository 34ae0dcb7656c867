import {afterEach, expect, test} from 'vitest';
import {config} from '../configs/config';
import {ciphers} from '../platform/ciphers';
import {decFirmware} from './decFirmware';

const {key, iv} = config;
afterEach(() => void Object.assign(config, {key, iv}));

test('images are deciphered with the key of the build; anything else stays as it is', () => {
  Object.assign(config, {key: '0f'.repeat(16), iv: 'A0'.repeat(16)});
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
  config.key = '';
  expect(decFirmware({encryptedFirmware})).toBe(encryptedFirmware);
});
