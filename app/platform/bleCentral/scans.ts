// The phone has one scan. Pages, the search for a link into the mesh and claims share it: each hears what it asked for,
// and none takes it from another. It goes on for as long as anybody listens, and remembers what it has heard.

import {device as phone} from '../device';
import {uptime} from '../uptime';
import {type Clock, createClock} from './clock';
import {createSightings, offersOf} from './sightings';
import type {BleCentral, Listener, Peripheral} from './types';

/** Phones refuse the sixth scan that begins within 30 s, without a word. */
const STARTS = 5;
const WITHIN_MS = 32_000;
/** A scan that goes on for ten minutes, on older phones thirty, is told of nobody from then on, without a word. */
const LONGEST_MS = 9 * 60_000;
/** Who ends a list mostly begins the next one at once: the phone goes on for so long. */
const LINGER_MS = 100;
/** Devices show themselves at least once in this time. */
const SHOWN_MS = 2000;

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

export function createScans(radio: ScanRadio) {
  /** with what is left of the time that each gives the phone */
  const listeners = new Map<Listener, Clock | undefined>();
  /** what the phone looks for, or will as soon as it can */
  let running: Scan | undefined;
  let starts: number[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  let lingering: ReturnType<typeof setTimeout> | undefined;
  let renewing: ReturnType<typeof setTimeout> | undefined;
  let isStill = false;
  /** Another app is in front, or the screen is off: then phones hear only those that name what they look for. */
  let isAside = false;
  const sightings = createSightings();
  /** devices that connections are being made to */
  const targets = new Set<string>();
  /** how many of these while the phone listens to nobody */
  let quiet = 0;
  let needsQuiet = false;

  const servicesOf = ({services, servicesAside}: Listener) => services ?? (isAside ? servicesAside : undefined);
  const isAskedFor = (offers: readonly string[], {services}: Listener) =>
    !services || services.some((service) => offers.includes(service));

  function isServed(listener: Listener): boolean {
    if (!running) return false;
    const services = servicesOf(listener);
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
    clearTimeout(renewing);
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

  /** The oldest of the starts that the phone still counts, when it would refuse one more after `others`. */
  const oldestCounted = (others = 0): number | undefined => {
    const counted = starts.filter((at) => at > performance.now() - WITHIN_MS);
    return counted.length + others < STARTS ? undefined : counted[0];
  };

  /**
   * One scan for all that is asked for. It stays as wide until nobody listens: each narrower one would be a new start. The
   * last one that the phone allows for now hears everybody, so that whoever comes next need not wait.
   */
  function begin(): void {
    halt();
    const asked = [...listeners.keys()].map(servicesOf);
    const named = asked.filter((each) => each !== undefined);
    const isAllNamed = named.length === asked.length && oldestCounted(1) === undefined;
    const services = isAllNamed || (isAside && named.length > 0) ? [...new Set(named.flat())] : undefined;
    const scan: Scan = {services, hasBegun: false};
    running = scan;
    starts = [...starts, performance.now()].slice(-STARTS);
    function began() {
      if (running !== scan || scan.hasBegun) return;
      noteStart(scan);
      renewing = setTimeout(begin, LONGEST_MS);
      look();
    }
    radio.start(services, {
      began,
      found(peripheral) {
        began();
        const offers = offersOf(peripheral);
        sightings.note(peripheral, offers);
        for (const listener of [...listeners.keys()])
          if (listeners.has(listener) && isAskedFor(offers, listener)) listener.found(peripheral);
      },
      failed: fail,
    });
  }

  function look(): void {
    const all = [...listeners];
    if (running?.hasBegun) for (const [listener, clock] of all) if (isServed(listener)) clock?.go();
    if (timer || isStill || quiet || all.every(([listener]) => isServed(listener))) return;
    const oldest = oldestCounted();
    if (oldest === undefined) begin();
    else timer = setTimeout(begin, oldest + WITHIN_MS - performance.now());
  }

  /** What could not begin again at once goes on. */
  function linger(): void {
    const oldest = oldestCounted();
    lingering = setTimeout(halt, oldest === undefined ? LINGER_MS : oldest + WITHIN_MS - performance.now());
  }

  function remind(listener: Listener, since: number): void {
    for (const peripheral of sightings.since(since))
      if (listeners.has(listener) && isAskedFor(offersOf(peripheral), listener)) listener.found(peripheral);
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

  const scan: BleCentral['scan'] = (listener) => {
    clearTimeout(lingering);
    const {forMs, since} = listener;
    const over = () => {
      listeners.set(listener, undefined);
      listener.over?.();
    };
    listeners.set(listener, forMs === undefined ? undefined : createClock(forMs, over));
    look();
    // Whoever listens has to know first how to end that.
    if (since !== undefined) void Promise.resolve().then(() => remind(listener, since));
    return () => {
      listeners.get(listener)?.rest();
      if (!listeners.delete(listener) || listeners.size) return;
      if (running) linger();
      else halt();
    };
  };

  return {
    scan,
    /** Some phones make no connection while they listen. After one that has failed they are quiet for the next. */
    async connecting<T>(id: string, connect: () => Promise<T>): Promise<T> {
      const isQuiet = needsQuiet;
      needsQuiet = false;
      if (isQuiet) {
        quiet++;
        halt();
      }
      const since = uptime() - SHOWN_MS;
      targets.add(id);
      try {
        return await connect();
      } catch (error) {
        needsQuiet = !isQuiet && targets.has(id) && sightings.since(since).some((each) => each.id === id);
        throw error;
      } finally {
        targets.delete(id);
        if (isQuiet) {
          quiet--;
          look();
        }
      }
    },
    /** The user wants no connection to it any more, and it has not failed. */
    giveUp: (id: string) => void targets.delete(id),
  };
}
