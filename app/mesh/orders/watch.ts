// Lamps that somebody looks at are asked now and then, as others may have changed them.

import {uptime} from '../../platform/uptime';
import {normalize} from '../../utils/numbers';
import {lampsOnView} from '../lampsOnView';

/** So few lamps are asked together, as long as somebody has just begun to look, or others are busy with them. */
const FEW = 10;
const TOGETHER_MS = 3500;
const CALM_AFTER_MS = 20_000;
/** Pages that name no lamps show what all do: of no more than this. */
const MANY = 30;
/** Otherwise lamps on view are asked in turn, one lamp or room at a time: this long after each other, */
const NEXT_MS = 2500;
/** or sooner, so that a round over many ends in time for whoever switches one by hand, */
const ROUND_MS = 11_000;
const LEAST_MS = 1000;
/** or longer, so that the answers of a large room leave the air to others, */
const EACH_MS = 600;
/** sooner, where one has just come into view, or somebody else is busy with them */
const NEW_MS = 300;
/** What was asked so shortly before it came into view is not asked again at once. */
const FRESH_MS = 5000;
const BUSY_MS = 5000;
/** A lamp that did not answer to a press is asked between the others for this long, as its row may be wrong. */
const FAILED_MS = 30_000;
/** Addresses of groups begin here. */
const GROUPS = 0xc000;
/** Answers of a thousand lamps come within seconds, and to look through all lamps takes a while. */
const SAME_MS = 300;

/** a lamp, or those of a room that are asked by its address */
interface Row {
  address?: number;
  lights: readonly number[];
  /** when the one that has waited longest was asked */
  askedAt: number;
}

interface Parts {
  lights(): readonly number[];
  /** 1 where the lamps are heard well, more where they are not */
  strain(): number;
}

export function createWatch({lights, strain}: Parts) {
  let lastAt = 0;
  let busyAt = 0;
  /** when a page was opened, or shows others than before */
  let openedAt = 0;
  /** when that was, or somebody else has changed a lamp */
  let newsAt = 0;
  /** when each lamp was asked last */
  const asked = new Map<number, number>();
  /** until when each lamp that did not answer to a press is looked at in between */
  const failed = new Map<number, number>();
  /** those that somebody else has told something, and when the last one was: they are asked when that is over */
  const told = new Set<number>();
  let toldAt = 0;
  let isForFailed = false;
  /** ms from one look to the next, and until when that stands */
  let pause = {ms: 0, until: 0};
  const askedAt = (light: number) => asked.get(light) ?? Number.NEGATIVE_INFINITY;
  const rowOf = (lights: readonly number[], address?: number): Row => ({
    address,
    lights,
    askedAt: Math.min(...lights.map(askedAt)),
  });
  const isNew = (row: Row) => row.askedAt < openedAt - FRESH_MS;
  const isTogether = () => lights().length <= FEW && uptime() < newsAt + CALM_AFTER_MS;

  function seenRows(): Row[] {
    const all = lights();
    const seen = lampsOnView.seen();
    if (!seen.length) return all.length > MANY ? [] : all.map((light) => rowOf([light]));
    const known = new Set(all);
    const isKnown = (light: number) => known.has(light);
    return seen
      .map((row) =>
        typeof row === 'number' ? rowOf([row].filter(isKnown)) : rowOf(row.lamps().filter(isKnown), row.address),
      )
      .filter((row) => row.lights.length);
  }

  const hasFailed = (light: number) => (failed.get(light) ?? 0) > uptime();
  const isAnyMissing = () => [...failed.keys()].some(hasFailed);

  /** What is on view: all that was not asked lately, or else what has waited longest. */
  function nextSeen(): Row[] {
    const seen = seenRows();
    const news = seen.filter(isNew);
    const missing = isForFailed ? seen.find(({lights}) => lights.some(hasFailed)) : undefined;
    if (!news.length && missing) return [missing];
    return news.length ? news : seen.sort((one, other) => one.askedAt - other.askedAt).slice(0, 1);
  }

  function pauseMs(): number {
    if (isTogether()) return TOGETHER_MS * strain();
    const [next] = nextSeen();
    if (next === undefined) return Number.POSITIVE_INFINITY;
    const least = normalize(ROUND_MS / seenRows().length, LEAST_MS, NEXT_MS);
    const ms = isNew(next) ? NEW_MS : Math.max(least, EACH_MS * next.lights.length) * strain();
    return isAnyMissing() ? ms / 2 : ms;
  }

  function pauseNow(): number {
    if (uptime() >= pause.until) pause = {ms: pauseMs(), until: uptime() + SAME_MS};
    return pause.ms;
  }
  function think(): void {
    pause.until = 0;
  }

  return {
    /** One question goes to all of them. */
    isTogether,
    /** Everybody is being asked anyway. */
    askedAll(): void {
      think();
      lastAt = uptime();
      for (const light of lights()) asked.set(light, lastAt);
    },
    /** A page shows other lamps now. */
    opened(): void {
      think();
      openedAt = uptime();
      newsAt = openedAt;
    },
    /** Whatever is known of them may be old. */
    beginAnew(): void {
      asked.clear();
      this.opened();
    },
    failed(light: number): void {
      think();
      failed.set(light, uptime() + FAILED_MS);
    },
    /** It has told others how it is, so it is not its turn here. */
    confirmed: (light: number): void => void asked.set(light, uptime()),
    heard: (light: number): void => void failed.delete(light),
    /** One lamp was changed, so others may be too. */
    lookAgain(): void {
      think();
      newsAt = uptime();
      if (uptime() < busyAt + BUSY_MS) return;
      busyAt = uptime();
      asked.clear();
    },
    /** Somebody else has told something to this lamp or group. Groups hear it several times, and a slider sends many. */
    toldByOthers(address: number): void {
      const isMeant = (row: unknown): row is number =>
        row === address || (address >= GROUPS && typeof row === 'number');
      for (const light of lampsOnView.seen().filter(isMeant)) told.add(light);
      if (told.size) toldAt = uptime();
    },
    /** when somebody is to be asked next */
    dueAt(): number {
      if (!lampsOnView.isAny()) return Number.POSITIVE_INFINITY;
      return told.size ? toldAt + NEW_MS : lastAt + pauseNow();
    },

    /** Those to be asked now. */
    next(): readonly Row[] {
      think();
      for (const light of told) asked.delete(light);
      told.clear();
      lastAt = uptime();
      const next = isTogether() ? [rowOf(lights())] : nextSeen();
      isForFailed = !isForFailed && isAnyMissing();
      for (const light of next.flatMap((row) => row.lights)) asked.set(light, lastAt);
      return next;
    },
  };
}
