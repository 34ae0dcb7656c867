import {createLifetime} from '../../utils/lifetime';
import {sleepMs} from '../../utils/timing';
import type {LinkMessage} from './messages';
import type {LinkUse} from './uses';

/** The page has gone; nobody is interested in the rest. */
export class LinkClosed extends Error {
  name = 'LinkClosed';
}

export interface FoundDevice {
  id: string;
  name: string;
  /** dBm */
  rssi: number;
  /** ticked for the next run */
  isSelected?: boolean;
  connecting?: boolean;
  connected?: boolean;
}

export interface LinkState {
  /** before a device was found, then, when a scan has failed or run out, and when Bluetooth may not be used */
  mode: 'scan' | 'scanned' | 'scanError' | 'forbidden';
  isScanning: boolean;
  /** from the wish for a new list to the scan */
  refreshing: boolean;
  /** strongest first, unless they keep their order */
  peripherals: readonly FoundDevice[];
  /** who is spoken to, "" for nobody */
  connectedId: string;
}

export interface LinkOptions {
  use: LinkUse;
  /** the one device that is looked for, as a MAC with colons */
  mac?: string;
  /** Whoever is looked for is awake already. */
  noEnableGattOfDevice?: boolean;
  /** shared with other links, so that the phone connects to one device after the other */
  inTurn?(connect: () => Promise<void>): Promise<void>;
  changed?(state: LinkState): void;
  /** Looks at the device that is looked for before it is listed; false leaves it out. */
  admits?(device: FoundDevice): boolean;
  /** messages that nobody waits for, late answers too */
  heard?(message: LinkMessage, id: string): void;
  /** The connection has ended, and nobody has asked for that. */
  lost?(device: FoundDevice): void;
}

/** What a page sees of its link, until it closes it. */
export class LinkView {
  state: LinkState = {mode: 'scan', isScanning: false, refreshing: true, peripherals: [], connectedId: ''};
  isClosed = false;
  private readonly lifetime = createLifetime();

  constructor(private readonly changed?: (state: LinkState) => void) {}

  close(): void {
    this.isClosed = true;
    this.lifetime.end(new LinkClosed());
  }

  /** The outcome of the work, unless the link is closed before. */
  whileOpen = this.lifetime.whileOpen;
  pause = (ms: number): Promise<void> => this.whileOpen(sleepMs(ms));

  change(changes: Partial<LinkState>): void {
    this.state = {...this.state, ...changes};
    if (!this.isClosed) this.changed?.(this.state);
  }

  device = (id: string): FoundDevice | undefined => this.state.peripherals.find((device) => device.id === id);

  mark(id: string, changes: Partial<FoundDevice>): void {
    const peripherals = this.state.peripherals.map((device) => (device.id === id ? {...device, ...changes} : device));
    this.change({peripherals});
  }
}
