// What the user has asked of lamps, groups and areas, from the press until the store shows it. Controls show a wish at
// once; whatever comes of it, no control has to remember a value of its own.

import {reasonText} from '../../../mesh/driverFailure';
import {type Debounced, debounced} from '../../../utils/debounced';
import {eventEmitter} from '../../../utils/eventEmitter';
import {LOG} from '../../../utils/log';
import {createQueue, type Place} from './queue';

export interface Errand<W> {
  /**
   * Sends the changes that nobody has answered yet; `asked` is all that was asked for and that the record may not show
   * yet. Gives true, or why it failed as the user reads it. Whoever has to wait before the command goes out looks at
   * `isNewest` then: a newer one may have gone ahead, and must not be undone.
   */
  send(changes: Partial<W>, asked: Partial<W>, isNewest: () => boolean): Promise<true | string>;
  /** else only the first change of a burst goes out at once, and what follows is gathered */
  isAtOnce?: boolean;
  /** A newer command takes the place of one under way; else it waits for the answer. */
  overtakes?: boolean;
  /** Lamps and groups that it tells something: no other command to them is under way meanwhile. Absent: it waits for nobody. */
  concerns?: ReadonlySet<string>;
  /** Over the server: ms for which the record, or an old report, may still say otherwise after a success. */
  holdMs?: number;
  /** That time is over. */
  held?(): void;
  /** The target's records, the same ones until something new is said of it. A failure is the last word until then. */
  records?(): readonly unknown[];
}

/** What a target's controls show in place of its record. */
export interface Standing<W> {
  asked: Partial<W>;
  /** the fields of which neither the lamp nor the server has told yet */
  running: Partial<Record<keyof W, true>>;
  /** why the last command failed */
  failure?: string;
}

interface Target<W> {
  /** not answered yet */
  wanted: Partial<W>;
  /** answered, while the record may still say otherwise */
  held: Partial<W>;
  /** with the records of that moment */
  failure?: {text: string; records?: readonly unknown[]};
  errand: Errand<W>;
  isDue: boolean;
  /** of what has not been sent yet */
  place?: Place;
  /** sends behind the frame in which the press shows */
  now: Debounced;
  /** counts the commands */
  sent: number;
  /** the newest command, until it is answered */
  sending?: Promise<void>;
  later: Debounced;
  release?: ReturnType<typeof setTimeout>;
  standing?: Standing<W>;
}

const PACE = {quietMs: 500, mostMs: 1000, isLeading: true};
const AT_ONCE = {quietMs: 0};

const keysOf = <W extends object>(record: Partial<W>) => Object.keys(record) as (keyof W)[];

export type Wishes<W extends object> = ReturnType<typeof createWishes<W>>;

/** Whatever is asked for meanwhile, each target ends at the last value chosen. `queue`: that of all pages. */
export function createWishes<W extends object>({enter, isNext, leave} = createQueue()) {
  const targets = new Map<string, Target<W>>();
  const listeners = new Set<() => void>();

  function show(target: Target<W>): void {
    const {wanted, held, failure} = target;
    const asked = {...held, ...wanted};
    const running: Standing<W>['running'] = {};
    for (const field of keysOf(wanted)) running[field] = true;
    target.standing = keysOf(asked).length || failure ? {asked, running, failure: failure?.text} : undefined;
    for (const listener of listeners) listener();
  }

  function settle(target: Target<W>, sent: Partial<W>, result: true | string): void {
    const {holdMs = 0} = target.errand;
    for (const field of keysOf(sent)) {
      if (result === true && holdMs) target.held[field] = sent[field];
      // A newer wish may have taken its place.
      if (target.wanted[field] === sent[field]) delete target.wanted[field];
    }
    const isOver = result === true || !result || keysOf(target.wanted).length > 0;
    target.failure = isOver ? undefined : {text: result, records: target.errand.records?.()};
    if (result !== true || !holdMs) return;
    clearTimeout(target.release);
    target.release = setTimeout(() => {
      target.held = {};
      show(target);
      target.errand.held?.();
      eventEmitter.emit('ReportDue', undefined);
    }, holdMs);
  }

  function send(target: Target<W>): void {
    target.isDue = keysOf(target.wanted).length > 0;
    if (target.isDue && target.sending && !target.errand.overtakes) return;
    const {place} = target;
    if (target.isDue && place && !isNext(place)) return;
    target.place = undefined;
    if (!target.isDue) {
      // What was sent before has fulfilled it.
      if (place) leave(place);
      return;
    }
    target.isDue = false;
    const changes = {...target.wanted};
    const own = ++target.sent;
    const isNewest = () => target.sent === own;
    const sending: Promise<void> = target.errand
      .send(changes, {...target.held, ...changes}, isNewest)
      .catch((error) => {
        LOG.warn('A command failed:', error);
        return reasonText(error);
      })
      .then((result) => {
        if (!isNewest()) return target.sending;
        target.sending = undefined;
        settle(target, changes, result);
        if (place) leave(place);
        if (target.isDue) send(target);
        show(target);
        return target.sending;
      });
    target.sending = sending;
  }

  function newTarget(errand: Errand<W>): Target<W> {
    const now = debounced(() => send(target), AT_ONCE);
    const later = debounced(() => now(), PACE);
    const target: Target<W> = {wanted: {}, held: {}, errand, isDue: false, sent: 0, now, later};
    return target;
  }

  function flush({now, later}: Target<W>): void {
    later.flush();
    now.flush();
  }

  function enqueue(target: Target<W>, {concerns}: Errand<W>): void {
    if (target.place) leave(target.place);
    target.place = undefined;
    if (!concerns) return;
    const place: Place = {
      concerns,
      hurry: () => void (target.place === place && flush(target)),
      go: () => void (target.isDue && send(target)),
    };
    target.place = place;
    enter(place);
  }

  function forget(target: Target<W>): void {
    target.failure = undefined;
    show(target);
  }

  return {
    /** The same object until something changes. */
    of: (key: string): Standing<W> | undefined => targets.get(key)?.standing,

    /** Shows the changes now, and sees to it that they are sent. */
    ask(key: string, changes: Partial<W>, errand: Errand<W>): void {
      const target = targets.get(key) ?? newTarget(errand);
      targets.set(key, target);
      target.errand = errand;
      target.failure = undefined;
      Object.assign(target.wanted, changes);
      enqueue(target, errand);
      if (errand.isAtOnce) target.now();
      else target.later();
      show(target);
    },

    /** The page has read the state again: what failed before it says nothing any more. */
    forgetFailures(): void {
      for (const target of targets.values()) {
        if (target.failure) forget(target);
      }
    },

    /** The records have changed: a failure says nothing any more where something newer is known. */
    follow(): void {
      for (const target of targets.values()) {
        const {failure, errand} = target;
        const now = errand.records?.();
        if (failure?.records?.some((record, place) => record !== now?.[place])) forget(target);
      }
    },

    /** Sends now what waits; ends when everything has been answered. */
    finish(key: string): Promise<void> {
      const target = targets.get(key);
      if (target) flush(target);
      return new Promise((done) => {
        const look = () => {
          if (target && keysOf(target.wanted).length) return;
          listeners.delete(look);
          done();
        };
        listeners.add(look);
        look();
      });
    },

    /** Calls after every change. Returns how to end it. */
    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}
