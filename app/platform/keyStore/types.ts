/** Seals texts with a key that never leaves the protected store of the phone or browser. */
export interface KeyStore {
  /** Makes the named key at its first use. */
  seal(keyName: string, text: string): Promise<string>;
  /** Rejects when the text was not sealed with this key or was changed. */
  open(keyName: string, sealed: string): Promise<string>;
}
