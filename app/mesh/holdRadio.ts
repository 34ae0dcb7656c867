// Claims, updates and direct links need the phone's radio for themselves. While it is held, the runtime neither connects
// nor wakes lamps; when it is given back, the runtime connects again by itself.

import type {MeshModule} from '../common/meshModule';
import type {TextKey} from '../i18n';
import {keepAwake} from '../platform/keepAwake';
import {say} from '../utils/say';
import {sleepMs, sleepWhile} from '../utils/timing';
import {underWay} from '../utils/underWay';
import {claimTimes} from './claimTimes';

export interface RadioHold {
  actions: {
    setMeshConfigStatus(isHeld: boolean): void;
    setAllowSaveCFG?(isAllowed: boolean): void;
  };
  /** Drops its connection. Absent: it does the work itself. */
  driver?: Pick<MeshModule, 'idleMode'>;
  /** The driver is needed for a device that is to join: its MAC, or "" for whoever is found. */
  newcomer?: string;
  /** ms that a connection which has just come about is left alone */
  settleMs?: number;
  /** keeps the screen on */
  keepAwakeTag?: string;
  /** nothing of the mesh is uploaded meanwhile */
  holdsUploads?: boolean;
  /** the rest alone is held: the runtime may connect */
  leavesRadio?: boolean;
  /**
   * Devices join or leave the network that is open: no other one may take its place. Whoever wants that reads this
   * meanwhile.
   */
  holdsNetwork?: TextKey;
  /** The device in hand shall be the last one, as the user is about to leave the network. The run itself may ask for that. */
  stop?(): void;
}

/** Longer than any device is in hand, one included that gets its firmware. */
const LAST_DEVICE_MS = 120_000;
const LOOK_MS = 100;

/** Holds may overlap: a page has the radio, and a run on it too. The last one to end gives back. */
const holders = new WeakMap<RadioHold['actions'], Map<string, number>>();

function hold(actions: RadioHold['actions'], name: string, change: (isHeld: boolean) => void): () => void {
  const counts = holders.get(actions) ?? new Map<string, number>();
  holders.set(actions, counts);
  const add = (count: number) => {
    const total = (counts.get(name) ?? 0) + count;
    counts.set(name, total);
    return total;
  };
  if (add(1) === 1) change(true);
  return () => {
    if (add(-1) === 0) change(false);
  };
}

export const isNetworkHeld = (actions: RadioHold['actions']): boolean => !!holders.get(actions)?.get('network');

const networkWork = new WeakMap<RadioHold['actions'], TextKey>();

/** What the open network is held for. */
export const workInNetwork = (actions: RadioHold['actions']): TextKey | undefined =>
  isNetworkHeld(actions) ? networkWork.get(actions) : undefined;

const runs = new Set<{actions: RadioHold['actions']; stop(): void}>();

/** Ends when no device joins or leaves the network any more; those that have not had their turn stay where they are. */
export async function freeNetwork(actions: RadioHold['actions']): Promise<void> {
  for (const run of runs) if (run.actions === actions) run.stop();
  await sleepWhile(() => isNetworkHeld(actions), LAST_DEVICE_MS, LOOK_MS);
}

/** Devices that are being told to leave. Whoever took the radio from them would leave members behind that nobody knows. */
const leaving = new WeakMap<RadioHold['actions'], Promise<unknown>>();

export const isLeaving = (actions: RadioHold['actions']): boolean => leaving.has(actions);

/** The user reads what is waited for, until he reads how it has ended. */
export function untilLeft(actions: RadioHold['actions']): Promise<unknown> | undefined {
  const work = leaving.get(actions);
  if (work) say('Removing', {ms: claimTimes.release});
  return work;
}

/** For as long as a page is open: `ready` tells when the radio is free, `giveBack` may come at any time. */
export function takeRadio({actions, driver, newcomer, settleMs = 0, keepAwakeTag, leavesRadio, ...more}: RadioHold) {
  // At once: a logout has to wait for a run that waits itself.
  if (more.holdsNetwork) networkWork.set(actions, more.holdsNetwork);
  const ends = more.holdsNetwork ? [hold(actions, 'network', () => undefined)] : [];
  let isHeld = true;
  const leavingBefore = untilLeft(actions);
  const idle = () => {
    // Whoever has waited may list devices by now.
    if (isHeld) driver?.idleMode({disconnect: true, leavesScan: !!leavingBefore, newcomer});
  };
  function take(): Promise<void> {
    if (!isHeld) return Promise.resolve();
    if (!leavesRadio) ends.push(hold(actions, 'radio', actions.setMeshConfigStatus));
    if (more.holdsUploads) ends.push(hold(actions, 'uploads', (isHeldNow) => actions.setAllowSaveCFG?.(!isHeldNow)));
    if (keepAwakeTag) {
      const stayAwake = (isHeldNow: boolean) => keepAwake[isHeldNow ? 'activate' : 'deactivate'](keepAwakeTag);
      ends.push(hold(actions, `awake ${keepAwakeTag}`, stayAwake));
    }
    return settleMs ? sleepMs(settleMs).then(idle) : Promise.resolve(idle());
  }
  return {
    ready: leavingBefore?.then(take) ?? take(),
    giveBack(): void {
      if (!isHeld) return;
      isHeld = false;
      for (const end of ends.reverse()) end();
    },
  };
}

/** For one run, however it ends. It goes on behind another app. */
export async function holdRadio<R>(request: RadioHold, run: (isStopped: () => boolean) => Promise<R>): Promise<R> {
  const radio = takeRadio(request);
  let isStopped = false;
  const own = {
    actions: request.actions,
    stop(): void {
      isStopped = true;
      request.stop?.();
    },
  };
  runs.add(own);
  try {
    await radio.ready;
    return await underWay.until(run(() => isStopped));
  } finally {
    runs.delete(own);
    radio.giveBack();
  }
}

/** Devices leave meanwhile: lamps are switched as ever, and whoever else needs the radio waits. */
export function whileLeaving<R>(
  request: Omit<RadioHold, 'leavesRadio'>,
  run: Parameters<typeof holdRadio<R>>[1],
): Promise<R> {
  const {actions} = request;
  const work = holdRadio({...request, leavesRadio: true}, run);
  const end = work
    .catch(() => undefined)
    .finally(() => {
      if (leaving.get(actions) === end) leaving.delete(actions);
    });
  leaving.set(actions, end);
  return work;
}
