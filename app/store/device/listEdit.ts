// Batches name records by a key. The first search by a key makes a table of the list; edits in place and at the end hand
// the table on to the new list, so that a status report neither walks nor searches thousands of nodes.

import {sameValue} from './keep';

type Table = Map<unknown, number>;
const tablesOf = new WeakMap<object, Map<string, Table>>();

/**
 * Places of the first record of each value. As long as it is the same table, the list has only grown, and no record has
 * got another value there.
 */
export function tableOf<T extends object>(list: readonly T[], key: keyof T & string): ReadonlyMap<unknown, number> {
  const known = tablesOf.get(list) ?? new Map<string, Table>();
  tablesOf.set(list, known);
  let table = known.get(key);
  if (!table) {
    table = new Map();
    // Backwards, so that the first record of a value stays.
    for (let i = list.length - 1; i >= 0; i--) table.set(list[i][key], i);
    known.set(key, table);
  }
  return table;
}

export interface ListEdit<T> {
  /** The list as edited so far; the old one while nothing has changed. */
  readonly list: T[];
  /** Place of the first record whose `key` has this value, -1 without one or without a value. */
  find(key: keyof T & string, value: unknown): number;
  set(place: number, record: T): void;
  add(record: T): void;
}

export function editList<T extends object>(old: T[]): ListEdit<T> {
  let list = old;

  const tables = () => {
    const known = tablesOf.get(list) ?? new Map<string, Table>();
    tablesOf.set(list, known);
    return known;
  };
  const ownList = () => {
    if (list !== old) return;
    list = old.slice();
    // A table belongs to one list: two lists that grow differently would spoil it for each other.
    const known = tablesOf.get(old);
    if (!known) return;
    tablesOf.delete(old);
    tablesOf.set(list, known);
  };

  return {
    get list() {
      return list;
    },
    find: (key, value) => (value === undefined || value === null ? -1 : (tableOf(list, key).get(value) ?? -1)),
    set(place, record) {
      const before = list[place];
      if (before === record) return;
      ownList();
      list[place] = record;
      for (const key of tables().keys()) {
        if (before[key as keyof T] !== record[key as keyof T]) tables().delete(key);
      }
    },
    add(record) {
      ownList();
      list.push(record);
      for (const [key, table] of tables()) {
        const value = record[key as keyof T];
        if (!table.has(value)) table.set(value, list.length - 1);
      }
    },
  };
}

/** A list made anew from outside: records that came back as they were keep their identity, and so does a whole list. */
export function reuseEqual<T extends object>(before: T[], after: T[], key: keyof T & string): T[] {
  const old = editList(before);
  const kept = after.map((record) => {
    const same = before[old.find(key, record[key])];
    return same && sameValue(same, record) ? same : record;
  });
  return kept.length === before.length && kept.every((record, i) => record === before[i]) ? before : kept;
}
