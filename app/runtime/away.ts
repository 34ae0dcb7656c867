import {ordersOf} from '../mesh/orders';
import {device as phone} from '../platform/device';
import type {AppState} from '../platform/device/types';
import {uptime} from '../platform/uptime';
import type {createBeacon} from './beacon';
import type {Connection} from './connection';
import type {Context} from './context';
import type {States} from './states';

/** A glance at another app does not cost the link. */
const KEEP_LINK_MS = 30_000;

interface Parts {
  beacon: ReturnType<typeof createBeacon>;
  connection: Connection;
  states: States;
}

/**
 * Leaves the phone alone while another app is in front. Timers stand still there, so whatever runs is ended in the moment
 * of the change.
 */
export function createAway({view}: Pick<Context, 'view'>, {beacon, connection, states}: Parts) {
  /** grows with each change, so that an old wait finds nobody */
  let change = 0;
  let leftAt = Number.POSITIVE_INFINITY;

  function closeLink(): void {
    const {meshModule: driver, meshConfiging, otaSndState} = view().device;
    // Claims and firmware on their way go on.
    if (!driver || meshConfiging || otaSndState !== 'idle') return;
    // By the time that the app comes back, others may have changed what it has told the lamps.
    ordersOf(driver).forget();
    driver.idleMode({disconnect: true, leavesScan: true});
  }

  async function leave(own: number): Promise<void> {
    const {meshModule: driver, meshConfiging} = view().device;
    if (driver) ordersOf(driver).settle();
    connection.rest();
    void beacon.end();
    // Whoever has the radio for itself goes on when the app is back.
    if (!meshConfiging) driver?.idleMode({disconnect: false, leavesScan: true});
    await phone.waitAside(KEEP_LINK_MS);
    if (own === change) closeLink();
  }

  /** Lamps have changed without the app. */
  function comeBack(): void {
    const {connected, meshConfiging, meshModule: driver} = view().device;
    if (!connected) connection.connectSoon();
    // Others tell by themselves.
    else if (!meshConfiging && !driver?.hasOnlineStatusNotify) states.askAll();
  }

  return (state: AppState): void => {
    if (state === 'background') {
      leftAt = uptime();
      void leave(++change);
    }
    if (state !== 'active') return;
    change++;
    // The system may have kept the whole app from running meanwhile.
    if (uptime() - leftAt > KEEP_LINK_MS) closeLink();
    leftAt = Number.POSITIVE_INFINITY;
    comeBack();
  };
}
