/** An NFC-V (ISO 15693) tag in the field; blocks hold 4 bytes. */
export interface NfcTag {
  /** 16 hex digits, upper case */
  id: string;
}

export interface NfcDiscovery {
  found: (tag: NfcTag) => void;
  /** the phone has no NFC */
  missing: () => void;
  /** NFC is switched off */
  disabled: () => void;
  failed: (error: Error) => void;
  /** Discovery runs and the app has to draw the prompt itself. */
  promptNeeded: () => void;
  /** text for systems that draw their own prompt */
  systemPrompt?: string;
}

export interface Nfc {
  /** Reports every tag that comes into the field until `stop`. Outcomes come through the callbacks alone. */
  discover(discovery: NfcDiscovery): void;
  /** no failure when discovery does not run */
  stop(): Promise<void>;
  /** Exactly `length` bytes from the start of the block, 4 by default; rejects beyond the memory. */
  read(tag: NfcTag, startBlock: number, length?: number): Promise<Uint8Array>;
  /** Fills the last block with zeros. Rejects when the tag refuses; verifying is the caller's, by reading. */
  write(tag: NfcTag, startBlock: number, data: Uint8Array): Promise<void>;
  readRegister(tag: NfcTag, register: number): Promise<Uint8Array>;
  writeRegister(tag: NfcTag, register: number, data: Uint8Array): Promise<void>;
  /** true when the tag is in the selected state for the commands that follow */
  select(tag: NfcTag): Promise<boolean>;
}
