export interface Peripheral {
  id: string;
  name: string | null;
  rssi: number;
  /** raw manufacturer data */
  manufacturerData?: Uint8Array;
  serviceUuids?: string[];
  serviceData?: Record<string, Uint8Array>;
  isConnectable?: boolean;
}

export type AdapterState = 'on' | 'off' | 'unauthorized' | 'unsupported' | 'unknown';

export interface BleCentral {
  state(): Promise<AdapterState>;
  /** Tells the state there is first, then every change. */
  onState(handler: (state: AdapterState) => void): () => void;
  enable(): Promise<void>;
  /** Reports until `stopScan`; a new scan takes the place of the one that runs. */
  startScan(
    options: {serviceUuids?: string[]; allowDuplicates?: boolean; lowLatency?: boolean},
    found: (peripheral: Peripheral) => void,
    failed: (error: Error) => void,
  ): void;
  stopScan(): void;
  /** `refreshGatt`: asks anew what the device offers; phones keep old answers. */
  connect(id: string, options?: {timeoutMs?: number; refreshGatt?: boolean}): Promise<void>;
  disconnect(id: string): Promise<void>;
  isConnected(id: string): Promise<boolean>;
  onDisconnected(id: string, handler: () => void): () => void;
  discover(id: string): Promise<{service: string; characteristics: string[]}[]>;
  /** the MTU agreed on */
  requestMtu(id: string, mtu: number): Promise<number>;
  requestHighPriority(id: string): Promise<void>;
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
