// Two devices have changed the same record, each without knowing of the other.

import {isRecord} from './input';
import {sameValue} from './keep';

type Fields = Record<string, unknown>;

/** What tells the records of a list apart, in the lists of a mesh. */
function nameOf(item: unknown): unknown {
  if (!isRecord(item)) return undefined;
  // Lamps have their MAC there, members of groups the number of a scene.
  const mac = typeof item.m === 'string' ? item.m : undefined;
  return mac ?? item.peer ?? item.name ?? item.port ?? item.a ?? item.src;
}

/** Nothing for a list whose records cannot be told apart. */
function byName(list: unknown): Map<unknown, unknown> | undefined {
  if (!Array.isArray(list)) return undefined;
  const found = new Map(list.map((item) => [nameOf(item), item]));
  return found.size === list.length && !found.has(undefined) ? found : undefined;
}

const fieldsOf = (value: unknown) =>
  isRecord(value) && !Array.isArray(value) ? new Map<unknown, unknown>(Object.entries(value)) : undefined;

/** Theirs come first, and whatever one of both has taken away stays away unless the other has changed it. */
function mergeAll(base: Map<unknown, unknown>, mine: Map<unknown, unknown>, theirs: Map<unknown, unknown>) {
  const keys = new Set([...theirs.keys(), ...mine.keys()]);
  return [...keys].flatMap((key): [unknown, unknown][] => {
    const value = mergeEdits(base.get(key), mine.get(key), theirs.get(key));
    return value === undefined ? [] : [[key, value]];
  });
}

/** What has changed here since `base` stays; everything else is as they have it. */
export function mergeEdits<T>(base: unknown, mine: T, theirs: T): T {
  if (sameValue(mine, base)) return theirs;
  if (sameValue(theirs, base)) return mine;
  const [lists, records] = [byName, fieldsOf].map((read) => [read(base), read(mine), read(theirs)] as const);
  if (lists[1] && lists[2]) return mergeAll(lists[0] ?? new Map(), lists[1], lists[2]).map(([, item]) => item) as T;
  if (records[1] && records[2]) {
    return Object.fromEntries(mergeAll(records[0] ?? new Map(), records[1], records[2])) as Fields as T;
  }
  return mine;
}
