import {config} from '../../configs/config';
import {bleCentral} from '../../platform/bleCentral';
import type {Peripheral} from '../../platform/bleCentral/types';
import {uptime} from '../../platform/uptime';
import {canUseGattPeripheral} from '../../utils/bluetoothNames';
import {handleAndroidBtPermissions} from '../../utils/bluetoothPermissions';
import {LOG} from '../../utils/log';
import {say} from '../../utils/say';
import {sleepMs} from '../../utils/timing';
import {TakesNoConnection} from '../driverFailure';
import {EVERYBODY} from '../wakingBeacon';
import {Conversation} from './conversation';
import type {LinkMessage} from './messages';
import type {LinkUse} from './uses';
import {wakeDevice} from './wake';

const log = LOG.extend('GATT');

/** A device that nobody speaks to goes to sleep again. */
const AWAKE_MS = 20_000;
/** Who was heard so lately is still there. */
const FRESH_MS = 2000;
/** between two looks where the phone cannot wake devices */
const CALL_MS = 3000;
const {bluetoothScanServiceUuids: servicesAside} = config;
/** from the beacon to the device's own advertisement */
const AWAKENING_MS = 2000;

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

/** Wakes and finds devices, and speaks to them one by one outside the mesh, whose driver must be idle meanwhile. */
export class DeviceLink {
  state: LinkState = {mode: 'scan', isScanning: false, refreshing: true, peripherals: [], connectedId: ''};
  isClosed = false;
  readonly conversation: Conversation;
  private readonly closing: Promise<never>;
  private reportClosed: (reason: LinkClosed) => void = () => undefined;
  private connecting?: Promise<void>;
  private connectingId = '';
  private endScan?: () => void;
  private endAdapterState?: () => void;
  private latestRefresh = 0;
  /** times of its last sign of life, and of the last beacon for it, ms */
  private heardAt = 0;
  private wokenAt = 0;
  private endWatch?: () => void;
  private heardTarget?: (found?: FoundDevice) => void;

  constructor(private readonly options: LinkOptions) {
    this.conversation = new Conversation(options.heard);
    this.closing = new Promise((_, reject) => {
      this.reportClosed = reject;
    });
    this.closing.catch(() => undefined);
  }

  /** Looks for devices now, or as soon as Bluetooth is on. */
  start(): void {
    if (this.isClosed || this.endAdapterState) return;
    this.endAdapterState = bleCentral.onState((state) => {
      if (state === 'on') void this.refreshPeripherals();
    });
  }

  close(): void {
    if (this.isClosed) return;
    this.isClosed = true;
    this.reportClosed(new LinkClosed());
    this.endAdapterState?.();
    this.stopScan();
    void this.letGo();
  }

  /** The outcome of the work, unless the link is closed before. */
  whileOpen = <T>(work: Promise<T>): Promise<T> => Promise.race([this.closing, work]);
  pause = (ms: number): Promise<void> => this.whileOpen(sleepMs(ms));

  async refreshPeripherals(): Promise<void> {
    const {mac, noEnableGattOfDevice} = this.options;
    const refresh = ++this.latestRefresh;
    const isOver = () => this.isClosed || refresh !== this.latestRefresh;
    this.change({mode: 'scan', refreshing: true});
    const isPermitted = await handleAndroidBtPermissions({
      rejectTip: () => say('PleaseAllowNearbyDevicesInAppPermissionOfPhoneSettings', {ms: 3900}),
    });
    if (isOver()) return;
    if (!isPermitted) return this.fail('forbidden');
    const waking = noEnableGattOfDevice ? undefined : this.wake(mac ?? EVERYBODY);
    // Of many devices some may be awake already.
    const {heard, end} = this.listenFor((device) => this.isListed(device));
    if (mac) await Promise.race([waking, heard]);
    if (!isOver()) this.startScan();
    end();
  }

  /** Whether the device shows itself within this time. */
  async isHeard(id: string, ms: number): Promise<boolean> {
    const {heard, end} = this.listenFor((device) => device.id === id);
    const isHeard = await Promise.race([heard.then(() => true), sleepMs(ms).then(() => false)]);
    end();
    return isHeard;
  }

  /** It may be awake already; then nobody need wait for the end of its beacon. */
  private listenFor(isIt: (device: Peripheral) => boolean) {
    let end = () => {};
    const heard = new Promise<void>((resolve) => {
      const found = (device: Peripheral) => isIt(device) && device.isConnectable !== false && resolve();
      end = bleCentral.scan({since: uptime() - FRESH_MS, servicesAside, found, failed: () => undefined});
    });
    return {heard, end};
  }

  startScan(): void {
    const fail = () => this.fail();
    void this.release();
    this.change({refreshing: false, isScanning: true, peripherals: []});
    const {scanMs} = this.options.use;
    // The scan that runs serves the new list too.
    const endBefore = this.endScan;
    this.endScan = bleCentral.scan({
      since: uptime() - FRESH_MS,
      servicesAside,
      found: (found) => this.discover(found),
      forMs: scanMs,
      over: fail,
      failed: fail,
    });
    endBefore?.();
  }

  stopScan(): void {
    this.endScan?.();
    this.endScan = undefined;
    this.change({isScanning: false});
  }

  toggleSelected(id: string): void {
    const isSelected = this.state.peripherals.find((device) => device.id === id)?.isSelected;
    this.mark(id, {isSelected: !isSelected});
  }

  /** Wakes the device that is looked for, and gives it as soon as it is heard. */
  find(): Promise<FoundDevice> {
    const heard = new Promise<FoundDevice>((resolve, reject) => {
      this.heardTarget = (found) => (found ? resolve(found) : reject(new Error('The device was not heard.')));
    });
    void this.refreshPeripherals();
    return this.whileOpen(heard);
  }

  /** Calls a device that was lost, which may have fallen asleep or start again. Gives whether it was heard. */
  async callBack(id: string, isWanted: () => boolean): Promise<boolean> {
    let isBack = false;
    const {heard, end} = this.listenFor((device) => device.id === id);
    void heard.then(() => {
      isBack = true;
      this.heardAt = uptime();
    });
    const pause = (ms: number) => this.whileOpen(Promise.race([heard, sleepMs(ms)]));
    try {
      while (!isBack && isWanted()) await wakeDevice(this.options.mac ?? id, pause).catch(() => pause(CALL_MS));
    } finally {
      end();
    }
    return isBack;
  }

  /** Tries twice, after letting go of any other device. Calls meanwhile share the outcome. */
  connect(id: string): Promise<void> {
    this.connecting ??= this.connectTwice(id).finally(() => {
      this.connecting = undefined;
      this.connectingId = '';
    });
    return this.connecting;
  }

  /** It answers without being woken again. */
  isAwake = (): boolean => uptime() - this.heardAt < AWAKE_MS;

  /** A device may have let go meanwhile. */
  async isConnected(): Promise<boolean> {
    const {connectedId} = this.state;
    return !!connectedId && bleCentral.isConnected(connectedId);
  }

  /** Ends what was begun with the device, and the connection. */
  release = (id = this.state.connectedId): Promise<void> =>
    this.drop(id).catch((error) => log.warn('The link could not be ended:', error));

  /** The same, also while the connection comes about. */
  async letGo(): Promise<void> {
    const {connectingId} = this;
    this.connectingId = '';
    if (connectingId) await bleCentral.disconnect(connectingId).catch(() => undefined);
    await this.connecting?.catch(() => undefined);
    await this.release();
  }

  private change(changes: Partial<LinkState>): void {
    this.state = {...this.state, ...changes};
    if (!this.isClosed) this.options.changed?.(this.state);
  }

  private mark(id: string, changes: Partial<FoundDevice>): void {
    const peripherals = this.state.peripherals.map((device) => (device.id === id ? {...device, ...changes} : device));
    this.change({peripherals});
  }

  private fail(mode: LinkState['mode'] = 'scanError'): void {
    this.stopScan();
    this.change({mode, refreshing: false});
    this.heardTarget?.();
  }

  /** The device may be awake already, so a phone that cannot wake it looks for it all the same. */
  private async wake(mac: string): Promise<void> {
    this.wokenAt = this.heardAt = uptime();
    try {
      await wakeDevice(mac, this.pause);
      await this.pause(AWAKENING_MS);
    } catch (error) {
      if (!this.isClosed) log.warn('The device could not be woken:', error);
    }
  }

  private isListed({name, isConnectable}: Peripheral): boolean {
    const {mac, use} = this.options;
    const upper = name?.toUpperCase() ?? '';
    const hidden = [...(use.hidden ?? []), ...((!mac && use.hiddenWithoutTarget) || [])];
    const isKind = use.findsGateways
      ? upper.includes('BLE-GATEWAY')
      : isConnectable !== false && upper.startsWith('BLE-');
    const isTarget = canUseGattPeripheral({maybeUndefinedMac: mac, peripheral: {name}});
    return !!isKind && isTarget && !hidden.some((beginning) => upper.startsWith(beginning));
  }

  private discover(found: Peripheral): void {
    const {mac, use, admits} = this.options;
    const {peripherals, isScanning} = this.state;
    if (!isScanning || !this.isListed(found) || peripherals.some(({id}) => id === found.id)) return;
    const isTaken = !!mac && !!use.takesTarget;
    this.heardAt = uptime();
    const device: FoundDevice = {id: found.id, name: found.name ?? '', rssi: found.rssi, isSelected: isTaken};
    if (isTaken) this.stopScan();
    if (isTaken && admits?.(device) === false) return;
    const all = [...peripherals, device];
    this.change({mode: 'scanned', peripherals: use.keepsOrder ? all : all.sort((a, b) => b.rssi - a.rssi)});
    if (isTaken) this.heardTarget?.(device);
  }

  private async drop(id: string): Promise<void> {
    if (!id) return;
    this.endWatch?.();
    this.heardAt = uptime();
    this.mark(id, {connected: false});
    this.change({connectedId: ''});
    await this.conversation.end(id);
  }

  private async connectTwice(id: string): Promise<void> {
    const {connectedId} = this.state;
    if (connectedId === id && (await this.isConnected())) return;
    if (connectedId !== id) {
      await this.drop(connectedId).catch(() => {
        throw new Error(`[togglePeripheralConnection][${connectedId}] error when trying to disconnect device.`);
      });
    }
    this.connectingId = id;
    await this.keepAwake(id, this.heardAt);
    try {
      await this.connectOnce(id);
    } catch (error) {
      if (error instanceof LinkClosed || this.connectingId !== id) throw error;
      log.warn('retry now');
      await this.keepAwake(id, this.wokenAt);
      await this.connectOnce(id);
    }
  }

  /** It may have fallen asleep since then. Phones go on connecting until it is awake, but not for long. */
  private async keepAwake(id: string, since: number): Promise<void> {
    const {mac = id, noEnableGattOfDevice} = this.options;
    const passed = uptime() - since;
    if (noEnableGattOfDevice || passed < FRESH_MS) return;
    const waking = this.wake(mac);
    if (passed < AWAKE_MS) return;
    const {heard, end} = this.listenFor((device) => device.id === id);
    await Promise.race([waking, heard]);
    end();
  }

  private async connectOnce(id: string): Promise<void> {
    const check = () => {
      if (this.isClosed) throw new LinkClosed();
      if (this.connectingId !== id) throw new Error('The connection is no longer wanted.');
    };
    this.mark(id, {connecting: true, connected: false});
    try {
      const {use, inTurn} = this.options;
      await this.conversation.begin(id, {pauseMs: use.pauseMs, check, inTurn});
    } catch (error) {
      this.mark(id, {connecting: false});
      check();
      log.warn(`[connectPeripheral][${id}]`, error);
      throw new TakesNoConnection();
    }
    this.mark(id, {connecting: false, connected: true});
    this.change({connectedId: id});
    const {lost} = this.options;
    if (lost) this.endWatch = bleCentral.onDisconnected(id, () => this.lose(id, lost));
  }

  private async lose(id: string, lost: (device: FoundDevice) => void): Promise<void> {
    await this.release(id);
    // It may have fallen asleep long ago, behind the link.
    this.heardAt = Number.NEGATIVE_INFINITY;
    const device = this.state.peripherals.find((found) => found.id === id);
    if (device && !this.isClosed) lost(device);
  }
}
