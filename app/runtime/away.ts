import {ordersOf} from '../mesh/orders';
import {device as phone} from '../platform/device';
import type {AppState} from '../platform/device/types';
import {uptime} from '../platform/uptime';
import {inFront} from '../utils/inFront';
import {sleepMs} from '../utils/timing';
import {underWay} from '../utils/underWay';
import type {createBeacon} from './beacon';
import type {Connection} from './connection';
import type {Context} from './context';
import type {States} from './states';

/** A glance at another app does not cost the link. */
const KEEP_LINK_MS = 30_000;
/** Orders end far sooner. Claims of many devices may take so long, and whatever never ends costs no more of the battery. */
const MOST_WORK_MS = 600_000;
const LOOK_MS = 250;
/** What is on its way to lamps and into the storage arrives. */
const LAST_MS = 1000;

interface Parts {
  beacon: ReturnType<typeof createBeacon>;
  connection: Connection;
  states: States;
}

export type Away = ReturnType<typeof createAway>;

/**
 * Leaves the phone alone while another app is in front. Timers stand still there; so what the user has pressed last is
 * brought to its end first, and everything else ended in that moment.
 */
export function createAway({view}: Pick<Context, 'view'>, {beacon, connection, states}: Parts) {
  /** grows with each change, so that an old wait finds nobody */
  let change = 0;
  let leftAt = Number.POSITIVE_INFINITY;
  let isAway = false;
  let isResting = false;

  const driverNow = () => view().device.meshModule;

  function isAwaited(): boolean {
    const driver = driverNow();
    return underWay.isAny() || (!!driver && ordersOf(driver).isAwaited());
  }

  function rest(): void {
    isResting = true;
    connection.rest();
    void beacon.end();
    states.note();
    // Whoever has the radio for itself goes on when the app is back.
    if (!view().device.meshConfiging) driverNow()?.idleMode({disconnect: false, leavesScan: true});
  }

  function closeLink(): void {
    const {meshModule: driver, meshConfiging, connected, otaSndState} = view().device;
    // Claims and firmware on their way go on. A page alone keeps a lamp for its next claim, and may stay open for hours.
    if (!driver || otaSndState !== 'idle' || (meshConfiging && (connected || underWay.isAny()))) return;
    // By the time that the app comes back, others may have changed what it has told the lamps.
    ordersOf(driver).forget();
    driver.idleMode({disconnect: true, leavesScan: true});
  }

  /** Timers go on meanwhile, and a moment longer, until all is stored. */
  async function work(isOver: () => boolean, run: () => unknown): Promise<void> {
    const end = phone.workAside(MOST_WORK_MS);
    await run();
    do await sleepMs(LAST_MS);
    while (!isOver() && underWay.isAny());
    end();
  }

  async function leave(own: number): Promise<void> {
    const driver = driverNow();
    const wasLinked = view().device.connected;
    if (driver) ordersOf(driver).settle();
    const isOver = () => own !== change || uptime() > leftAt + MOST_WORK_MS;
    await work(isOver, async () => {
      // A press takes a moment to become an order.
      do await sleepMs(LOOK_MS);
      while (!isOver() && isAwaited());
      if (own === change) rest();
    });
    // A link that was made for an order has served.
    if (own === change && wasLinked) await phone.waitAside(Math.max(0, leftAt + KEEP_LINK_MS - uptime()));
    if (own === change) await work(isOver, closeLink);
  }

  /** Lamps have changed without the app. */
  function comeBack(): void {
    const {connected, meshConfiging, meshModule: driver} = view().device;
    if (!connected) connection.connectSoon();
    // Others tell by themselves.
    else if (!meshConfiging && !driver?.hasOnlineStatusNotify) states.askAll();
  }

  return {
    end(): void {
      change++;
      inFront.comeBack();
    },
    isAway: () => isAway,
    isResting: () => isResting,

    follow(state: AppState): void {
      isAway = state === 'background';
      if (isAway) {
        inFront.leave();
        leftAt = uptime();
        void leave(++change);
      }
      if (state !== 'active') return;
      change++;
      isResting = false;
      // The system may have kept the whole app from running meanwhile.
      if (uptime() - leftAt > KEEP_LINK_MS) closeLink();
      leftAt = Number.POSITIVE_INFINITY;
      comeBack();
      // What has ended just now is told along with what has failed meanwhile.
      setTimeout(() => isAway || inFront.comeBack());
    },
  };
}
