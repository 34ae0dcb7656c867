// The phone has one scan. Pages, the search for a link into the mesh and claims share it: each hears what it asked for,
// and none takes it from another.

import {device as phone} from '../device';
import {type Clock, createClock} from './clock';
import type {BleCentral, Listener, Peripheral} from './types';

/** Phones refuse the sixth scan that begins within 30 s, without a word. */
const STARTS = 5;
const WITHIN_MS = 32_000;
/** Who ends a list mostly begins the next one at once: the phone goes on for so long. */
const LINGER_MS = 100;

/** The phone's own scan. Reports nothing more after `stop`. */
export interface ScanRadio {
  start(services: string[] | undefined, heard: ScanReports): void;
  stop(): void;
}
export interface ScanReports {
  /** The phone listens by now. What it finds says so as well. */
  began(): void;
  found(peripheral: Peripheral): void;
  failed(error: Error): void;
}

interface Scan {
  services?: string[];
  hasBegun: boolean;
}

const isAskedFor = ({serviceUuids = [], serviceData = {}}: Peripheral, {services}: Listener) => {
  if (!services) return true;
  const offered = [...serviceUuids, ...Object.keys(serviceData)].map((uuid) => uuid.toLowerCase());
  return services.some((service) => offered.includes(service));
};

export function createScans(radio: ScanRadio): BleCentral['scan'] {
  /** with what is left of the time that each gives the phone */
  const listeners = new Map<Listener, Clock | undefined>();
  /** what the phone looks for, or will as soon as it can */
  let running: Scan | undefined;
  let starts: number[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  let lingering: ReturnType<typeof setTimeout> | undefined;
  let isStill = false;
  /** Another app is in front, or the screen is off: then phones hear only those that name what they look for. */
  let isAside = false;

  function isServed({services}: Listener): boolean {
    if (!running) return false;
    if (!services) return !running.services || isAside;
    return running.services ? services.every((each) => running?.services?.includes(each)) : !isAside;
  }

  /** The phone may begin later than it is told to, and counts from there. */
  function noteStart(scan: Scan): void {
    if (!scan.hasBegun) starts[starts.length - 1] = performance.now();
    scan.hasBegun = true;
  }

  function halt(): void {
    clearTimeout(timer);
    clearTimeout(lingering);
    timer = undefined;
    if (running) {
      noteStart(running);
      radio.stop();
    }
    running = undefined;
    for (const clock of listeners.values()) clock?.rest();
  }

  function fail(error: Error): void {
    halt();
    const all = [...listeners.keys()];
    listeners.clear();
    for (const {failed} of all) failed(error);
  }

  /** One scan for all that is asked for. It stays as wide until nobody listens: each narrower one would be a new start. */
  function begin(): void {
    halt();
    const asked = [...listeners.keys()].map(({services}) => services);
    const named = asked.filter((each) => each !== undefined);
    const isNarrow = named.length === asked.length || (isAside && named.length > 0);
    const services = isNarrow ? [...new Set(named.flat())] : undefined;
    const scan: Scan = {services, hasBegun: false};
    running = scan;
    starts = [...starts, performance.now()].slice(-STARTS);
    function began() {
      if (running !== scan || scan.hasBegun) return;
      noteStart(scan);
      look();
    }
    radio.start(services, {
      began,
      found(peripheral) {
        began();
        for (const listener of [...listeners.keys()])
          if (listeners.has(listener) && isAskedFor(peripheral, listener)) listener.found(peripheral);
      },
      failed: fail,
    });
  }

  function look(): void {
    const all = [...listeners];
    if (running?.hasBegun) for (const [listener, clock] of all) if (isServed(listener)) clock?.go();
    if (timer || isStill || all.every(([listener]) => isServed(listener))) return;
    const wait = starts.length < STARTS ? 0 : starts[0] + WITHIN_MS - performance.now();
    if (wait > 0) timer = setTimeout(begin, wait);
    else begin();
  }

  // Nobody could end it then.
  phone.onStandstill((isStillNow) => {
    isStill = isStillNow;
    if (isStill) halt();
    else look();
  });
  phone.onAppState((state) => {
    isAside = state === 'background';
    look();
  });

  return (listener) => {
    clearTimeout(lingering);
    const {forMs} = listener;
    const over = () => {
      listeners.set(listener, undefined);
      listener.over?.();
    };
    listeners.set(listener, forMs === undefined ? undefined : createClock(forMs, over));
    look();
    return () => {
      listeners.get(listener)?.rest();
      if (!listeners.delete(listener) || listeners.size) return;
      if (running) lingering = setTimeout(halt, LINGER_MS);
      else halt();
    };
  };
}
