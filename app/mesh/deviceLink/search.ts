/*
 * Wakes devices, scans for them and writes those that fit into the shared LinkView. `refresh` asks
 * for permission, sends the beacon and then starts the scan, whose finds pass through `discover`
 * into the list. With a MAC it first waits until the device is heard or the waking is over. `find`
 * wraps a refresh in a promise that the target's discovery fulfils and a failure rejects.
 */
import {bleCentral} from '../../platform/bleCentral';
import type {Peripheral} from '../../platform/bleCentral/types';
import {canUseGattPeripheral} from '../../utils/bluetoothNames';
import {handleAndroidBtPermissions} from '../../utils/bluetoothPermissions';
import {say} from '../../utils/say';
import {EVERYBODY} from '../wakingBeacon';
import type {FoundDevice, LinkOptions, LinkState, LinkView} from './linkState';
import {listenFor, scanForDevices} from './listen';
import type {Sleeper} from './sleeper';

/** Wakes devices and lists those that a page works with. */
export class Search {
  private endScan?: () => void;
  /**
   * Number of the newest refresh. If a second begins while the first awaits permission, the first
   * finds 2 instead of its own 1 and gives up.
   */
  private latestRefresh = 0;
  private heardTarget?: (found?: FoundDevice) => void;

  /** `release`: lets go of the device that is connected, as the new list begins without it */
  constructor(
    private readonly options: LinkOptions,
    private readonly view: LinkView,
    private readonly sleeper: Sleeper,
    private readonly release: () => Promise<void>,
  ) {}

  async refresh(): Promise<void> {
    const {mac, noEnableGattOfDevice} = this.options;
    const refresh = ++this.latestRefresh;
    const isOver = () => this.view.isClosed || refresh !== this.latestRefresh;
    this.view.change({mode: 'scan', refreshing: true});
    const isPermitted = await handleAndroidBtPermissions({
      rejectTip: () => say('PleaseAllowNearbyDevicesInAppPermissionOfPhoneSettings', {ms: 3900}),
    });
    if (isOver()) return;
    if (!isPermitted) return this.fail('forbidden');
    const waking = noEnableGattOfDevice ? undefined : this.sleeper.wake(mac ?? EVERYBODY);
    // Of many devices some may be awake already.
    const {heard, end} = listenFor((device) => this.isListed(device));
    // The time of the scan should not be spent on waking. Without a beacon `waking` is undefined,
    // and the race is over at once.
    if (mac) await Promise.race([waking, heard]);
    if (!isOver()) this.start();
    end();
  }

  /** Wakes the device that is looked for, and gives it as soon as it is heard. */
  find(): Promise<FoundDevice> {
    // The callback is in place before the refresh begins, so that no early failure or find is
    // missed.
    const heard = new Promise<FoundDevice>((resolve, reject) => {
      this.heardTarget = (found) => (found ? resolve(found) : reject(new Error('The device was not heard.')));
    });
    void this.refresh();
    return this.view.whileOpen(heard);
  }

  stop(): void {
    this.endScan?.();
    this.endScan = undefined;
    this.view.change({isScanning: false});
  }

  private start(): void {
    const fail = () => this.fail();
    void this.release();
    this.view.change({refreshing: false, isScanning: true, peripherals: []});
    // The scan that runs serves the new list too.
    const endBefore = this.endScan;
    // The new scan starts before the old one ends, so there is no gap between them.
    this.endScan = bleCentral.scan({
      ...scanForDevices(),
      found: (found) => this.discover(found),
      forMs: this.options.use.scanMs,
      over: fail,
      failed: fail,
    });
    endBefore?.();
  }

  /**
   * Also reached when the scan's time is up, even if devices were found; those stay listed.
   */
  private fail(mode: LinkState['mode'] = 'scanError'): void {
    this.stop();
    this.view.change({mode, refreshing: false});
    this.heardTarget?.();
  }

  /**
   * Names are compared in capitals, and a device without a name is left out. A gateway may carry
   * its mark anywhere in the name and need not be connectable; others must begin with 'BLE-' and
   * not refuse connections.
   */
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
    const {peripherals, isScanning} = this.view.state;
    // A device is taken once, so its signal strength and its place in the order stem from the
    // first time it was heard.
    if (!isScanning || !this.isListed(found) || this.view.device(found.id)) return;
    const isTaken = !!mac && !!use.takesTarget;
    this.sleeper.hear();
    const device: FoundDevice = {id: found.id, name: found.name ?? '', rssi: found.rssi, isSelected: isTaken};
    // Ends the scan before the page is asked, so nothing more is listed meanwhile.
    if (isTaken) this.stop();
    if (isTaken && admits?.(device) === false) return;
    const all = [...peripherals, device];
    // Values are negative: -50 comes before -70, as -50 minus -70 is above zero.
    this.view.change({mode: 'scanned', peripherals: use.keepsOrder ? all : all.sort((a, b) => b.rssi - a.rssi)});
    if (isTaken) this.heardTarget?.(device);
  }
}
