/** What a device offers over a direct connection. Characteristics are named by their full UUIDs. */
export interface GattServer {
  services: {service: string; characteristics: string[]}[];
  /** largest packet that it agrees to */
  mtu?: number;
  write(characteristic: string, data: Uint8Array, connection: GattConnection): void;
  read?(characteristic: string): Uint8Array;
  /** The phone has gone, or the link was lost. */
  closed?(): void;
}

export interface GattConnection {
  notify(characteristic: string, data: Uint8Array): void;
  drop(): void;
}
