// Answers that are wrong in one field: another kind of value than the app expects, or far too much of it.

/** By name, what takes the place of a value. The record cannot even be made a text. */
export const rubbish = {
  record: {toString: 1, valueOf: 1, id: {}},
  list: [null, 'x', {}, [[]]],
  nothing: undefined,
  huge: 1e300,
  long: 'x'.repeat(20_000),
} as const;

export type Rubbish = keyof typeof rubbish;

/** The names of all fields below, with their way from the top; the elements of a list share theirs. */
export function fieldsIn(value: unknown, way = ''): string[] {
  if (typeof value !== 'object' || value === null) return [];
  if (Array.isArray(value)) return [...new Set(value.flatMap((element) => fieldsIn(element, way)))];
  const found = Object.entries(value).flatMap(([name, inner]) => {
    const own = way ? `${way}.${name}` : name;
    return inner === undefined ? [] : [own, ...fieldsIn(inner, own)];
  });
  return [...new Set(found)];
}

/** A copy in which these fields hold something else. In a list they do so in every element. */
export function spoil(value: unknown, fields: ReadonlySet<string>, kind: Rubbish, way = ''): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map((element) => spoil(element, fields, kind, way));
  const entries = Object.entries(value).map(([name, inner]) => {
    const own = way ? `${way}.${name}` : name;
    return [name, fields.has(own) ? rubbish[kind] : spoil(inner, fields, kind, own)];
  });
  return Object.fromEntries(entries);
}
