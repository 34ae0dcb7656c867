/*
 * Plays a scan as a chain of timer ticks, at each of which a share of the unclaimed, reachable
 * devices is heard. Starting or stopping raises `run`, which silently ends an older chain at its
 * next tick.
 */
import type {StackScan} from '../../../app/platform/meshStack/types';
import {scanRecordOf} from '../identity';
import type {Session} from './session';

const TICK_MS = 200;
/** An unclaimed device is heard every third second. */
const TICKS_BETWEEN = 15;

/** Listens for devices that belong to no network. */
export function createScan({building, events, after}: Session) {
  let run = 0;

  function stop() {
    run++;
  }

  function start(seconds: number, isSingleNode: boolean) {
    const thisRun = ++run;
    const ticks = Math.ceil((seconds * 1000) / TICK_MS);
    let isAnyFound = false;

    const listen = (tick: number) => {
      if (run !== thisRun) return;
      const heard = building.state.devices.filter(
        (device, index) =>
          index % TICKS_BETWEEN === tick % TICKS_BETWEEN && !device.membership && building.isReachable(device),
      );
      for (const device of isSingleNode ? heard.slice(0, 1) : heard) events.emit('leScan', scanRecordOf(device));
      isAnyFound ||= heard.length > 0;
      if (tick < ticks && !(isSingleNode && isAnyFound)) after(TICK_MS, () => listen(tick + 1));
      else events.emit(isAnyFound ? 'leScanCompleted' : 'leScanTimeout', true);
    };
    after(TICK_MS, () => {
      // Strangers are told once and do not count as found, so the scan can still end in a timeout.
      for (const told of building.state.strangers ?? []) events.emit('leScan', told as StackScan);
      listen(1);
    });
  }

  return {start, stop};
}
