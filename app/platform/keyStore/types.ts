/** Seals texts with a key that never leaves the protected store of the phone or browser. */
export interface KeyStore {
  /** Makes the named key when there is none. */
  seal(keyName: string, text: string): Promise<string>;
  /** Rejects when the key is lost, and when the text was sealed with another one or was changed. */
  open(keyName: string, sealed: string): Promise<string>;
}
