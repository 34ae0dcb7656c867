// Two devices have changed the same record, each without knowing of the other.

import {parseBusNodeAddress} from '../../common/busNodes';
import {isRecord} from './input';
import {sameValue} from './keep';

/** What tells the records of a list apart, in the lists of a mesh. */
function nameOf(item: unknown): unknown {
  // Lamps list the groups on their bus by address.
  if (parseBusNodeAddress(item)) return item;
  if (!isRecord(item)) return undefined;
  // Lamps have their MAC there, members of groups the number of a scene.
  const mac = typeof item.m === 'string' ? item.m : undefined;
  return mac ?? item.peer ?? item.mark ?? item.group_address ?? item.name ?? item.port ?? item.a ?? item.src;
}

/** Nothing for a list whose records cannot be told apart. */
function byName(list: unknown): Map<unknown, unknown> | undefined {
  if (!Array.isArray(list)) return undefined;
  const found = new Map(list.map((item) => [nameOf(item), item]));
  return found.size === list.length && !found.has(undefined) ? found : undefined;
}

const fieldsOf = (value: unknown) =>
  isRecord(value) && !Array.isArray(value) ? new Map<unknown, unknown>(Object.entries(value)) : undefined;

type Items = ReadonlyMap<unknown, unknown>;
const nothing: Items = new Map();

/** What there was in some earlier configuration. */
export interface Former<T = unknown> {
  value: T;
  /** Both sides have known it. */
  isCommon: boolean;
}

export interface Doubts<T = unknown> {
  /** in the order in which they were made */
  former?: readonly Former<T>[];
  /** Called when both have something new in one place: who knows what there was before chooses better. */
  doubted?(): void;
}

/** Theirs come first, and whatever one of both has taken away stays away unless the other has changed it. */
function mergeAll(
  [base = nothing, mine, theirs]: readonly [Items | undefined, Items, Items],
  former: readonly Former<Items | undefined>[],
  doubted: Doubts['doubted'],
) {
  const keys = new Set([...theirs.keys(), ...mine.keys()]);
  return [...keys].flatMap((key): [unknown, unknown][] => {
    const before = former.map(({value, isCommon}) => ({value: value?.get(key), isCommon}));
    const value = mergeEdits(base.get(key), mine.get(key), theirs.get(key), {former: before, doubted});
    return value === undefined ? [] : [[key, value]];
  });
}

/**
 * Of two new values the one that was entered later counts, and the same one on all devices, whoever brings them together and
 * in whatever order: else one that somebody has replaced since would come back.
 */
function oneOf<T>(mine: T, theirs: T, former: readonly Former[]): T {
  const place = (wanted: T) => former.findIndex(({value}) => sameValue(value, wanted));
  if (mine === undefined || theirs === undefined) {
    const left = mine ?? theirs;
    const isKnown = former.some(({value, isCommon}) => isCommon && sameValue(value, left));
    return isKnown ? (undefined as T) : left;
  }
  const later = place(mine) - place(theirs) || (JSON.stringify(mine) > JSON.stringify(theirs) ? 1 : -1);
  return later > 0 ? mine : theirs;
}

/** What was taken away and has come back is compared with what it was. */
const lastOf = (former: readonly Former[]) =>
  former.findLast(({value, isCommon}) => isCommon && value !== undefined)?.value;

/** What has changed on either side since `base`. */
export function mergeEdits<T>(base: unknown, mine: T, theirs: T, {former = [], doubted}: Doubts = {}): T {
  if (sameValue(mine, theirs)) return mine;
  const isBack = base === undefined && mine !== undefined && theirs !== undefined;
  if (isBack) doubted?.();
  const before = isBack ? lastOf(former) : base;
  if (sameValue(mine, before)) return theirs;
  if (sameValue(theirs, before)) return mine;
  for (const read of [byName, fieldsOf]) {
    const [here, there] = [read(mine), read(theirs)];
    if (!here || !there) continue;
    const known = former.map(({value, isCommon}) => ({value: read(value), isCommon}));
    const merged = mergeAll([read(before), here, there], known, doubted);
    return (read === byName ? merged.map(([, item]) => item) : Object.fromEntries(merged)) as T;
  }
  doubted?.();
  return oneOf(mine, theirs, former);
}
