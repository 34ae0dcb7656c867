// Lamps that somebody looks at are asked now and then, as others may have changed them.

import {uptime} from '../../platform/uptime';
import {lampsOnView} from '../lampsOnView';

/** So few lamps are asked together, as long as somebody has just begun to look, or others are busy with them. */
const FEW = 10;
const TOGETHER_MS = 3500;
const CALM_AFTER_MS = 20_000;
/** Pages of groups and areas name no lamps, and show what all do: of no more than this. */
const MANY = 30;
/** Otherwise lamps on view are asked in turn, one at a time: */
const NEXT_MS = 2500;
/** sooner, where one has just come into view, or somebody else is busy with them */
const NEW_MS = 300;
const OLD_MS = 120_000;
const BUSY_MS = 5000;
/** Answers of a thousand lamps come within seconds, and to look through all lamps takes a while. */
const SAME_MS = 300;

interface Parts {
  lights(): readonly number[];
  /** 1 where the lamps are heard well, more where they are not */
  strain(): number;
}

export function createWatch({lights, strain}: Parts) {
  let lastAt = 0;
  let busyAt = 0;
  /** when a page was opened, or somebody else has changed a lamp */
  let newsAt = 0;
  /** when each lamp was asked last */
  const asked = new Map<number, number>();
  /** ms from one look to the next, and until when that stands */
  let pause = {ms: 0, until: 0};
  const askedAt = (light: number) => asked.get(light) ?? 0;
  const isNew = (light: number) => askedAt(light) < uptime() - OLD_MS;
  const isTogether = () => lights().length <= FEW && uptime() < newsAt + CALM_AFTER_MS;

  function seenLights(): number[] {
    const all = lights();
    const seen = new Set(lampsOnView.seen());
    return seen.size || all.length > MANY ? all.filter((light) => seen.has(light)) : [...all];
  }

  /** Lamps on view: those that were not asked lately, or else the one that has waited longest. */
  function nextSeen(): number[] {
    const seen = seenLights();
    const news = seen.filter(isNew);
    return news.length ? news : seen.sort((one, other) => askedAt(one) - askedAt(other)).slice(0, 1);
  }

  function pauseMs(): number {
    if (isTogether()) return TOGETHER_MS * strain();
    const [next] = nextSeen();
    if (next === undefined) return Number.POSITIVE_INFINITY;
    return isNew(next) ? NEW_MS : NEXT_MS * strain();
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
      newsAt = uptime();
    },
    /** One lamp was changed, so others may be too. */
    lookAgain(): void {
      think();
      newsAt = uptime();
      if (uptime() < busyAt + BUSY_MS) return;
      busyAt = uptime();
      asked.clear();
    },
    /** when somebody is to be asked next */
    dueAt: (): number => (lampsOnView.isAny() ? lastAt + pauseNow() : Number.POSITIVE_INFINITY),

    /** Those to be asked now. */
    next(): readonly number[] {
      think();
      lastAt = uptime();
      const next = isTogether() ? lights() : nextSeen();
      for (const light of next) asked.set(light, lastAt);
      return next;
    },
  };
}
