/** What a device offers over a direct connection. Characteristics are named by their full UUIDs. */
export interface GattServer {
  services: {service: string; characteristics: string[]}[];
  /** largest packet that it agrees to */
  mtu?: number;
  /** What it advertises now, nothing while it takes no connection. Absent: its name, as long as it is awake. */
  advertisement?(): Advertisement | undefined;
  /** What it tells everybody of its mesh now and then, also while it takes no connection. */
  beacon?(): Uint8Array | undefined;
  /** What it has said to the others of its mesh just now. */
  message?(): Uint8Array | undefined;
  /** A phone has connected, for whatever part of the device. */
  opened?(connection: GattConnection): void;
  write(characteristic: string, data: Uint8Array, connection: GattConnection): void;
  read?(characteristic: string): Uint8Array;
  /** The phone wants to hear what this characteristic tells. */
  monitored?(characteristic: string, connection: GattConnection): void;
  /** The phone has gone, or the link was lost. */
  closed?(connection: GattConnection): void;
}

export interface Advertisement {
  name: string;
  /** octets by the service that they belong to; UUIDs in full */
  serviceData: Record<string, Uint8Array>;
  /** ms between two of them; absent: so often that a phone hears one at once */
  everyMs?: number;
}

export interface GattConnection {
  /** largest packet that both sides have agreed on */
  readonly mtu: number;
  notify(characteristic: string, data: Uint8Array): void;
  drop(): void;
}
