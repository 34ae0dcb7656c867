// What the user has asked of lamps, groups and areas, from the press until the store shows it. Controls show a wish at
// once; whatever comes of it, no control has to remember a value of its own.

import {sameValue} from '../../../store/device/keep';
import {type Debounced, debounced} from '../../../utils/debounced';
import {LOG} from '../../../utils/log';

/**
 * Sends what has changed since the last command; `asked` is all that was asked for and that the record may not show yet.
 * Gives true, or why it failed as the user reads it.
 */
export type Command<W> = (changes: Partial<W>, asked: Partial<W>) => Promise<true | string>;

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
  /** changed since the last command went out */
  unsent: Set<keyof W>;
  /** done, while the record may still say otherwise */
  done: Partial<W>;
  failure?: string;
  command: Command<W>;
  isDue: boolean;
  sending?: Promise<void>;
  later: Debounced;
  forget?: ReturnType<typeof setTimeout>;
  standing?: Standing<W>;
}

const PACE = {quietMs: 500, mostMs: 5000};
/** Longer than the store keeps an answer back. A record that still says otherwise then is right. */
const HOLD_MS = 5000;

export type Wishes<W extends object> = ReturnType<typeof createWishes<W>>;

/** Each target gets one command at a time, and after it only the newest wish: so it ends at the last value chosen. */
export function createWishes<W extends object>() {
  const targets = new Map<string, Target<W>>();
  const listeners = new Set<() => void>();

  function show(target: Target<W>): void {
    const {wanted, done, failure} = target;
    const asked = {...done, ...wanted};
    const fields = Object.keys(wanted) as (keyof W)[];
    const isOver = !Object.keys(asked).length && !failure;
    target.standing = isOver
      ? undefined
      : {asked, running: Object.fromEntries(fields.map((field) => [field, true])) as Standing<W>['running'], failure};
    for (const listener of listeners) listener();
  }

  function settle(target: Target<W>, sent: Partial<W>, result: true | string): void {
    for (const field of Object.keys(sent) as (keyof W)[]) {
      if (result === true) target.done[field] = sent[field];
      // A newer wish has taken its place.
      if (!target.unsent.has(field)) delete target.wanted[field];
    }
    target.failure = result === true || target.unsent.size ? undefined : result;
    clearTimeout(target.forget);
    target.forget = setTimeout(() => {
      target.done = {};
      show(target);
    }, HOLD_MS);
  }

  async function sendAll(target: Target<W>): Promise<void> {
    while (target.isDue) {
      target.isDue = false;
      const changes: Partial<W> = {};
      for (const field of target.unsent) changes[field] = target.wanted[field];
      target.unsent.clear();
      const result = await target.command(changes, {...target.done, ...target.wanted}).catch((error) => {
        LOG.warn('A command failed:', error);
        return String(error?.message ?? error);
      });
      settle(target, changes, result);
      show(target);
    }
    target.sending = undefined;
  }

  function send(target: Target<W>): void {
    if (!target.unsent.size) return;
    target.isDue = true;
    target.sending ??= sendAll(target);
  }

  function newTarget(command: Command<W>): Target<W> {
    const target: Target<W> = {
      wanted: {},
      unsent: new Set(),
      done: {},
      command,
      isDue: false,
      later: debounced(() => send(target), PACE),
    };
    return target;
  }

  return {
    /** The same object until something changes. */
    of: (key: string): Standing<W> | undefined => targets.get(key)?.standing,

    /** Shows the changes now. They are sent at once, or when a burst of them has come to rest. */
    ask(key: string, changes: Partial<W>, command: Command<W>, {isAtOnce = false} = {}): void {
      const target = targets.get(key) ?? newTarget(command);
      targets.set(key, target);
      target.command = command;
      target.failure = undefined;
      Object.assign(target.wanted, changes);
      for (const field of Object.keys(changes) as (keyof W)[]) target.unsent.add(field);
      if (isAtOnce) send(target);
      else target.later();
      show(target);
    },

    /** The record of the target as it is now: what it fulfils is over. */
    told(key: string, record: Partial<W>): void {
      const target = targets.get(key);
      if (!target) return;
      const fields = (Object.keys(target.done) as (keyof W)[]).filter((field) =>
        sameValue(target.done[field], record[field]),
      );
      if (!fields.length) return;
      for (const field of fields) delete target.done[field];
      show(target);
    },

    /** The page has read the state again: what failed before it says nothing any more. */
    forgetFailures(): void {
      for (const target of targets.values()) {
        if (target.failure === undefined) continue;
        target.failure = undefined;
        show(target);
      }
    },

    /** Sends now what waits; ends when everything has been answered. */
    async finish(key: string): Promise<void> {
      const target = targets.get(key);
      target?.later.flush();
      await target?.sending;
    },

    /** Calls after every change. Returns how to end it. */
    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}
