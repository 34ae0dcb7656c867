import {uptime} from '../../platform/uptime';
import {LOG} from '../../utils/log';
import {sleepMs} from '../../utils/timing';
import type {LinkOptions, LinkView} from './linkState';
import {FRESH_MS, listenFor} from './listen';
import {wakeDevice} from './wake';

/** A device that nobody speaks to goes to sleep again. */
const AWAKE_MS = 20_000;
/** from the beacon to the device's own advertisement */
const AWAKENING_MS = 2000;
/** between two looks where the phone cannot wake devices */
const CALL_MS = 3000;

/** Knows when a device was awake last, and wakes it. */
export class Sleeper {
  /** times of its last sign of life, and of the last beacon for it, ms */
  private readonly last = {heard: 0, woken: 0};

  constructor(
    private readonly options: LinkOptions,
    private readonly view: LinkView,
  ) {}

  /** A sign of life, just now. */
  hear(): void {
    this.last.heard = uptime();
  }

  /** It may have fallen asleep long ago, behind the link. */
  lose(): void {
    this.last.heard = Number.NEGATIVE_INFINITY;
  }

  /** It answers without being woken again. */
  isAwake = (): boolean => uptime() - this.last.heard < AWAKE_MS;

  /** The device may be awake already, so a phone that cannot wake it looks for it all the same. */
  async wake(mac: string): Promise<void> {
    this.last.woken = this.last.heard = uptime();
    try {
      await wakeDevice(mac, this.view.pause);
      await this.view.pause(AWAKENING_MS);
    } catch (error) {
      if (!this.view.isClosed) LOG.extend('GATT').warn('The device could not be woken:', error);
    }
  }

  /** It may have fallen asleep since then. Phones go on connecting until it is awake, but not for long. */
  async keepAwake(id: string, since: 'heard' | 'woken'): Promise<void> {
    const {mac = id, noEnableGattOfDevice} = this.options;
    const passed = uptime() - this.last[since];
    if (noEnableGattOfDevice || passed < FRESH_MS) return;
    const waking = this.wake(mac);
    if (passed < AWAKE_MS) return;
    const {heard, end} = listenFor((device) => device.id === id);
    await Promise.race([waking, heard]);
    end();
  }

  /** Calls a device that was lost, which may have fallen asleep or start again. Gives whether it was heard. */
  async callBack(id: string, isWanted: () => boolean): Promise<boolean> {
    let isBack = false;
    const {heard, end} = listenFor((device) => device.id === id);
    void heard.then(() => {
      isBack = true;
      this.hear();
    });
    const pause = (ms: number) => this.view.whileOpen(Promise.race([heard, sleepMs(ms)]));
    try {
      while (!isBack && isWanted()) await wakeDevice(this.options.mac ?? id, pause).catch(() => pause(CALL_MS));
    } finally {
      end();
    }
    return isBack;
  }
}
