export type CipherName = 'aes-128-gcm' | 'aes-128-ccm' | 'aes-128-cbc';

export interface CipherOptions {
  algorithm: CipherName;
  key: Uint8Array;
  iv: Uint8Array;
  /** gcm and ccm */
  authTagLength?: number;
  aad?: Uint8Array;
}

/** Whole messages only; cbc pads by PKCS#7. `decrypt` throws when tag or padding do not fit. */
export interface Ciphers {
  encrypt(options: CipherOptions, plain: Uint8Array): {data: Uint8Array; tag?: Uint8Array};
  decrypt(options: CipherOptions, data: Uint8Array, tag?: Uint8Array): Uint8Array;
  md5(data: Uint8Array): Uint8Array;
  sha256(data: Uint8Array): Uint8Array;
  hmacSha1(key: Uint8Array, data: Uint8Array): Uint8Array;
}
