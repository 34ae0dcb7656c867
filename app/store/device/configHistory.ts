// What the shared configurations that this device has taken up have followed, so that any two can be told to follow each
// other or to have gone apart. Clocks say nothing of that.

/** So many edits may happen while a device is away. */
const MOST_KEPT = 1000;

/** marks of configurations, each before all that it follows */
export type ConfigHistory = readonly string[];

export interface Followed {
  /** those that no other one here follows */
  heads: string[];
  history: string[];
  /** ms; of the one that was taken up last */
  date: number;
  /** No configuration holds yet what has become of several. */
  isNews?: boolean;
}

/** How many, one after another, have led to it; 0 for those of earlier versions of the app. */
const depthOf = (mark: string) => Number.parseInt(/^(\w+)\./.exec(mark)?.[1] ?? '0', 36);

/** `name`: what tells it from those that others write at the same time. */
export const markAfter = (history: ConfigHistory, name: string): string =>
  `${(history.reduce((most, mark) => Math.max(most, depthOf(mark)), 0) + 1).toString(36)}.${name}`;

/** An order that all devices agree upon, and in which each comes after all that it follows. */
export const byDepth = (one: string, other: string) => depthOf(one) - depthOf(other) || (one < other ? -1 : 1);

export const historyAfter = (mark: string, history: ConfigHistory): string[] => [mark, ...history].slice(0, MOST_KEPT);

/** There may have been more before it. */
export const isFull = (history: ConfigHistory) => history.length >= MOST_KEPT;

/** Of two devices that come together. */
export function joinedHistory(theirs: ConfigHistory, mine: ConfigHistory): string[] {
  const common = new Set(theirs);
  let next = 0;
  const ownUntil = (place: number) => mine.slice(next, place).filter((mark) => !common.has(mark));
  const places = new Map(mine.map((mark, place) => [mark, place]));
  const joined = theirs.flatMap((mark) => {
    const place = places.get(mark) ?? -1;
    if (place < next) return [mark];
    const own = ownUntil(place);
    next = place + 1;
    return [...own, mark];
  });
  return [...joined, ...ownUntil(mine.length)].slice(0, MOST_KEPT);
}

/** Whether a configuration is among those. One from before a full history is less deep, and has nothing in common with it. */
export function isIn(history: ConfigHistory, {mark, follows}: {mark: string; follows: ConfigHistory}): boolean {
  if (history.includes(mark)) return true;
  if (!isFull(history) || depthOf(mark) > depthOf(history[history.length - 1])) return false;
  const known = new Set(history);
  return !follows.some((each) => known.has(each));
}
