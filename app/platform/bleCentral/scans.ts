// The phone has one scan. Pages, the search for a link into the mesh and claims share it: each hears what it asked for,
// and none takes it from another.

import {device as phone} from '../device';
import type {BleCentral, Listener, Peripheral} from './types';

/** Phones refuse the sixth scan that begins within 30 s. They begin later than they are told to while they connect. */
const STARTS = 5;
const WITHIN_MS = 32_000;
/** Who ends a list mostly begins the next one at once: the phone goes on for so long. */
const LINGER_MS = 100;

/** The phone's own scan. Reports nothing more after `stop`. */
export interface ScanRadio {
  start(services: string[] | undefined, found: (peripheral: Peripheral) => void, failed: (error: Error) => void): void;
  stop(): void;
}

const isAskedFor = ({serviceUuids = [], serviceData = {}}: Peripheral, {services}: Listener) => {
  if (!services) return true;
  const offered = [...serviceUuids, ...Object.keys(serviceData)].map((uuid) => uuid.toLowerCase());
  return services.some((service) => offered.includes(service));
};

export function createScans(radio: ScanRadio): BleCentral['scan'] {
  const listeners = new Set<Listener>();
  /** those that the phone does not serve yet */
  const waiting = new Set<Listener>();
  /** what the phone looks for now */
  let running: {services?: string[]} | undefined;
  let starts: number[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  let lingering: ReturnType<typeof setTimeout> | undefined;
  let isAway = false;

  const isServed = ({services}: Listener) =>
    running !== undefined && (!running.services || !!services?.every((each) => running?.services?.includes(each)));

  function halt(): void {
    clearTimeout(timer);
    clearTimeout(lingering);
    timer = undefined;
    if (running) radio.stop();
    running = undefined;
  }

  function fail(error: Error): void {
    const all = [...listeners];
    listeners.clear();
    waiting.clear();
    halt();
    for (const {failed} of all) failed(error);
  }

  /** One scan for all that is asked for. It stays as wide until nobody listens: each narrower one would be a new start. */
  function begin(): void {
    halt();
    const asked = [...listeners].map(({services}) => services);
    const services = asked.every((each) => each !== undefined) ? [...new Set(asked.flat())] : undefined;
    running = {services};
    starts = [...starts, performance.now()].slice(-STARTS);
    const hear = (peripheral: Peripheral) => {
      for (const listener of [...listeners])
        if (listeners.has(listener) && isAskedFor(peripheral, listener)) listener.found(peripheral);
    };
    radio.start(services, hear, fail);
    look();
  }

  function look(): void {
    for (const listener of [...waiting].filter(isServed)) {
      waiting.delete(listener);
      listener.began?.();
    }
    const isDue = waiting.size > 0 || (listeners.size > 0 && !running);
    if (!isDue || timer || isAway) return;
    const wait = starts.length < STARTS ? 0 : starts[0] + WITHIN_MS - performance.now();
    if (wait > 0) timer = setTimeout(begin, wait);
    else begin();
  }

  // While another app is in front nobody looks, and nobody could end it: timers stand still.
  phone.onAppState((state) => {
    isAway = state === 'background';
    if (isAway) halt();
    else look();
  });

  return (listener) => {
    clearTimeout(lingering);
    listeners.add(listener);
    waiting.add(listener);
    look();
    return () => {
      waiting.delete(listener);
      if (!listeners.delete(listener) || listeners.size) return;
      if (running) lingering = setTimeout(halt, LINGER_MS);
      else halt();
    };
  };
}
