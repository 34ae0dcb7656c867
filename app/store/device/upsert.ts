import {patch, pick, replaceAt} from './keep';

/**
 * Adds the record, or gives the one with the same `key` those of its `fields` that it carries. The key itself and
 * whatever else stands in the old record stay.
 */
export function upsert<T extends object>(
  list: T[],
  key: keyof T,
  record: Partial<T>,
  fields: readonly (keyof T)[],
): T[] {
  const place = list.findIndex((old) => old[key] === record[key]);
  if (place < 0) return [...list, record as T];
  return replaceAt(list, place, patch(list[place], pick(record as T, fields)));
}
