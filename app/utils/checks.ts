// Checks of data that comes from outside, field by field. A check gives the value as it can be used, the same one if
// nothing is wrong with it, and undefined where it cannot be.

export type Check = (value: unknown) => unknown;
export type Fields = Readonly<Record<string, Check | undefined>>;

type Row = Record<string, unknown>;

export const isRecord = (value: unknown): value is Row =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Numbers come as texts too, decimal or hexadecimal after "0x". The value stays as it came. */
export const within =
  (lowest: number, highest: number): Check =>
  (value) => {
    const number = typeof value === 'string' && value.length < 24 && value.trim() ? Number(value) : value;
    return typeof number === 'number' && number >= lowest && number <= highest ? value : undefined;
  };

export const flag: Check = (value) => (typeof value === 'boolean' || value === 0 || value === 1 ? value : undefined);

/** A longer text is cut. Names that are numbers become texts. */
export const text =
  (most = 200): Check =>
  (value) => {
    if (typeof value === 'string') return value.length > most ? value.slice(0, most) : value;
    return typeof value === 'number' ? String(value) : undefined;
  };

/** A key, a MAC, a token: one that is not of this form is worth nothing. */
export const code =
  (form: RegExp, most = 200): Check =>
  (value) =>
    typeof value === 'string' && value.length <= most && form.test(value) ? value : undefined;

export const either =
  (...checks: Check[]): Check =>
  (value) => {
    for (const check of checks) {
      const sound = check(value);
      if (sound !== undefined) return sound;
    }
    return undefined;
  };

/** For a field that nobody can do without. */
export const or =
  (check: Check, fallback: unknown): Check =>
  (value) =>
    check(value) ?? fallback;

/** null says "not set". */
export const orNull =
  (check: Check): Check =>
  (value) =>
    value === null ? null : check(value);

/** `instead` stands in for an element that cannot be used; without it the element goes. */
export const list =
  (check: Check, most: number, instead?: () => unknown): Check =>
  (value) => {
    if (!Array.isArray(value)) return undefined;
    let next: unknown[] | undefined;
    const length = Math.min(value.length, most);
    for (let i = 0; i < length; i++) {
      const sound = check(value[i]) ?? instead?.();
      if (!next && Object.is(sound, value[i])) continue;
      next ??= value.slice(0, i);
      if (sound !== undefined) next.push(sound);
    }
    return next ?? (length < value.length ? value.slice(0, length) : value);
  };

/** Fields without a check stay as they are; `others` checks those. */
export const record =
  (fields: Fields, others?: Check): Check =>
  (value) => {
    if (!isRecord(value)) return undefined;
    let next: Row | undefined;
    for (const name of Object.keys(value)) {
      const before = value[name];
      if (before === undefined) continue;
      const check = (Object.hasOwn(fields, name) ? fields[name] : undefined) ?? others;
      const sound = check ? check(before) : before;
      if (Object.is(sound, before)) continue;
      next ??= {...value};
      if (sound === undefined) delete next[name];
      else next[name] = sound;
    }
    return next ?? value;
  };
