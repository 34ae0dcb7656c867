// Edits that copy only what changes: what keeps its value keeps its identity, and a screen redraws only what changed.

type Fields = Record<string, unknown>;

/** Compares as the stored form would: a field without value counts as absent. */
export function sameValue(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return false;
  if (Array.isArray(a) || Array.isArray(b)) {
    return Array.isArray(a) && Array.isArray(b) && a.length === b.length && a.every((item, i) => sameValue(item, b[i]));
  }
  for (const key in a) if (!sameValue((a as Fields)[key], (b as Fields)[key])) return false;
  for (const key in b) if ((b as Fields)[key] !== undefined && !(key in a)) return false;
  return true;
}

/** Takes over the changes; a change without value removes the field. */
export function patch<T extends object>(record: T, changes: Partial<NoInfer<T>>): T {
  let next = record;
  for (const key of Object.keys(changes) as (keyof T)[]) {
    if (sameValue(record[key], changes[key])) continue;
    if (next === record) next = {...record};
    if (changes[key] === undefined) delete next[key];
    else next[key] = changes[key] as T[keyof T];
  }
  return next;
}

/** The fields of `changes` with these keys, as far as it has them; null is a value. */
export function pick<T extends object, K extends keyof T>(changes: T, keys: readonly K[]): Partial<Pick<T, K>> {
  const found: Partial<Pick<T, K>> = {};
  for (const key of keys) if (changes[key] !== undefined) found[key] = changes[key];
  return found;
}

/** For a value that one of these functions made: its identity tells whether it changed. */
export const put = <T extends object, K extends keyof T>(record: T, key: K, value: T[K]): T =>
  record[key] === value ? record : {...record, [key]: value};

/** The record without the fields that have no value; for one just built. */
export function defined<T extends object>(record: T): T {
  for (const key in record) if (record[key] === undefined) delete record[key];
  return record;
}

export function without<T extends object>(record: T, keys: readonly (keyof T)[]): T {
  if (!keys.some((key) => key in record)) return record;
  const next = {...record};
  for (const key of keys) delete next[key];
  return next;
}

export function replaceAt<T>(list: T[], place: number, item: T): T[] {
  if (place < 0 || place >= list.length || list[place] === item) return list;
  const next = list.slice();
  next[place] = item;
  return next;
}

export function mapKeep<T>(list: T[], change: (item: T, place: number) => T): T[] {
  let next = list;
  for (let i = 0; i < list.length; i++) {
    const item = change(list[i], i);
    if (item === list[i]) continue;
    if (next === list) next = list.slice();
    next[i] = item;
  }
  return next;
}

export function filterKeep<T>(list: T[], stays: (item: T) => boolean): T[] {
  const next = list.filter(stays);
  return next.length === list.length ? list : next;
}

export function changeFirst<T>(list: T[], isIt: (item: T) => boolean, change: (item: T) => T): T[] {
  const place = list.findIndex(isIt);
  return place < 0 ? list : replaceAt(list, place, change(list[place]));
}
