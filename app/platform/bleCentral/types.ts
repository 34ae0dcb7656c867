export interface Peripheral {
  id: string;
  name: string | null;
  rssi: number;
  /** raw manufacturer data */
  manufacturerData?: Uint8Array;
  /** UUIDs have 36 characters, in lower case. */
  serviceUuids?: string[];
  serviceData?: Record<string, Uint8Array>;
  isConnectable?: boolean;
  /** what a node of a mesh tells of its network, also while it takes no connection */
  meshBeacon?: Uint8Array;
  /** the same for what it says to others there, or passes on */
  meshMessage?: Uint8Array;
}

export type AdapterState = 'on' | 'off' | 'unsupported' | 'unknown';

/** Whoever looks for devices. */
export interface Listener {
  /** only those that offer one of these, by UUIDs as above; absent: all */
  services?: readonly string[];
  /** The same while another app is in front, for whoever wants all: phones tell of nobody else then. */
  servicesAside?: readonly string[];
  /** Begins with what devices have last said since then, by the clock of waits, as far as the phone has listened. */
  since?: number;
  /** Each advertisement is told, not only the first of a device. */
  found(peripheral: Peripheral): void;
  /**
   * `over` tells when the phone has listened for `forMs`. It does not while it connects, while another app is in front, and
   * for half a minute after many scans: who was not heard then may be there all the same.
   */
  forMs?: number;
  over?(): void;
  /** Nothing more will be found. */
  failed(error: Error): void;
}

export interface BleCentral {
  state(): Promise<AdapterState>;
  /** Tells the state there is first, then every change. */
  onState(handler: (state: AdapterState) => void): () => void;
  /** Asks the user where the system wants that; rejects when Bluetooth stays off. */
  enable(): Promise<void>;
  /** Looks for devices until the function that comes back is called. Any number may look at the same time. */
  scan(listener: Listener): () => void;
  /** `refreshGatt`: asks anew what the device offers; phones keep old answers. */
  connect(id: string, options?: {timeoutMs?: number; refreshGatt?: boolean}): Promise<void>;
  disconnect(id: string): Promise<void>;
  isConnected(id: string): Promise<boolean>;
  onDisconnected(id: string, handler: () => void): () => void;
  discover(id: string): Promise<{service: string; characteristics: string[]}[]>;
  /** the MTU agreed on */
  requestMtu(id: string, mtu: number): Promise<number>;
  requestHighPriority(id: string): Promise<void>;
  /** Ends when the next packet may follow, also without a response. */
  write(id: string, service: string, characteristic: string, data: Uint8Array, withResponse: boolean): Promise<void>;
  read(id: string, service: string, characteristic: string): Promise<Uint8Array>;
  monitor(
    id: string,
    service: string,
    characteristic: string,
    received: (data: Uint8Array) => void,
    failed?: (error: Error) => void,
  ): () => void;
}
