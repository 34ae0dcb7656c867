export interface Advertisement {
  /** Bluetooth name of the phone while it advertises */
  name: string;
  serviceUuids?: string[];
  connectable?: boolean;
  includeTxPower?: boolean;
  lowPower?: boolean;
  highTxPower?: boolean;
}

export interface Advertiser {
  readonly available: boolean;
  /** Rejects with the phone's text, which may hold "Error on advertising, code 2". */
  start(advertisement: Advertisement): Promise<void>;
  /** Ends the advertisement and gives the phone its own name back. */
  stop(): Promise<void>;
}
