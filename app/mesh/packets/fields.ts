// A packet is an object from field name to field type, in the order of the bytes. One reader and one writer serve all
// packets; a device reads with the same rows what the app writes, and the other way round.

interface Cursor {
  readonly bytes: ArrayLike<number>;
  at: number;
}

/** A field whose values may be `undefined` can be left out when a packet is written. */
export interface Field<T> {
  /** `before`: the fields of the packet that have been read already */
  read(from: Cursor, before: Record<string, unknown>): T;
  write(value: T, into: number[]): void;
}

// biome-ignore lint/suspicious/noExplicitAny: the types of the fields are taken apart in Values
export type Layout = Record<string, Field<any>>;
export type Values<L extends Layout> = {[K in keyof L]: L[K] extends Field<infer T> ? T : never};
type Omissible<V> = {[K in keyof V]: undefined extends V[K] ? K : never}[keyof V];
export type Given<L extends Layout> = Omit<Values<L>, Omissible<Values<L>>> &
  Partial<Pick<Values<L>, Omissible<Values<L>>>>;

function readAt<L extends Layout>(layout: L, from: Cursor): Values<L> {
  const values: Record<string, unknown> = {};
  for (const name in layout) values[name] = layout[name].read(from, values);
  return values as Values<L>;
}

function writeInto<L extends Layout>(layout: L, values: Given<L>, into: number[]): void {
  for (const name in layout) layout[name].write((values as Record<string, unknown>)[name], into);
}

/** Bytes that are missing at the end read as 0. */
export const readFields = <L extends Layout>(layout: L, bytes: ArrayLike<number>): Values<L> =>
  readAt(layout, {bytes, at: 0});

/** Nothing when the bytes end before the packet does. */
export function readWhole<L extends Layout>(layout: L, bytes: ArrayLike<number>): Values<L> | undefined {
  const from = {bytes, at: 0};
  const values = readAt(layout, from);
  return from.at > bytes.length ? undefined : values;
}

export function writeFields<L extends Layout>(layout: L, values: Given<L>): number[] {
  const bytes: number[] = [];
  writeInto(layout, values, bytes);
  return bytes;
}

const nextByte = (from: Cursor) => (from.bytes[from.at++] ?? 0) & 0xff;
/** A count beyond the end moves the cursor there all the same. */
function nextBytes(from: Cursor, count: number) {
  const left = Math.max(0, from.bytes.length - from.at);
  const found = Array.from({length: Math.min(count, left)}, () => nextByte(from));
  if (Number.isFinite(count)) from.at += count - found.length;
  return found;
}
const isLeft = (from: Cursor) => from.at < from.bytes.length;
const codesOf = (text: string) => Array.from(text, (character) => character.charCodeAt(0) & 0xff);

/** An unsigned number; `shifts` are the bit places of its bytes, first byte first. */
const unsigned = (...shifts: number[]): Field<number> => ({
  read: (from) => shifts.reduce((sum, shift) => sum + nextByte(from) * 2 ** shift, 0),
  write: (value, into) => {
    for (const shift of shifts) into.push(Math.floor(value / 2 ** shift) & 0xff);
  },
});

export const u8 = unsigned(0);
export const u16 = unsigned(0, 8);
export const u32 = unsigned(0, 8, 16, 24);
export const u16be = unsigned(8, 0);
export const u24be = unsigned(16, 8, 0);
export const u32be = unsigned(24, 16, 8, 0);
/** the high half first, each half little-endian */
export const u32halves = unsigned(16, 24, 0, 8);
export const u40halves = unsigned(32, 16, 24, 0, 8);

/** Bytes that always stand there and say nothing. */
export const always = (...bytes: number[]): Field<undefined> => ({
  read: (from) => {
    from.at += bytes.length;
  },
  write: (_, into) => {
    into.push(...bytes);
  },
});

/** Bytes whose meaning only the device knows. */
export const gap = (count: number) => always(...Array<number>(count).fill(0));

/** `count` bytes, or all that are left. */
export const bytes = (count = Number.POSITIVE_INFINITY): Field<number[]> => ({
  read: (from) => nextBytes(from, count),
  write: (value, into) => {
    into.push(...value);
  },
});

/** Bytes behind their number. */
export const countedBytes: Field<number[]> = {
  read: (from) => nextBytes(from, nextByte(from)),
  write: (value, into) => {
    into.push(value.length, ...value);
  },
};

/** Bytes up to a marker, which stays for the next field. */
export const bytesUntil = (marker: number): Field<number[]> => ({
  read: (from) => {
    const found: number[] = [];
    while (isLeft(from) && from.bytes[from.at] !== marker) found.push(nextByte(from));
    return found;
  },
  write: (value, into) => {
    into.push(...value);
  },
});

/** A text behind its length, one byte a character. */
export const countedText: Field<string> = {
  read: (from) => String.fromCharCode(...nextBytes(from, nextByte(from))),
  write: (value, into) => countedBytes.write(codesOf(value), into),
};

/** A text that ends with a byte 0. */
export const zeroText: Field<string> = {
  read: (from) => {
    const codes: number[] = [];
    while (isLeft(from)) {
      const code = nextByte(from);
      if (code === 0) break;
      codes.push(code);
    }
    return String.fromCharCode(...codes);
  },
  write: (value, into) => {
    into.push(...codesOf(value), 0);
  },
};

/** A field that stands there only behind its marker byte. */
export const marked = <T>(marker: number, field: Field<T>): Field<T | undefined> => ({
  read: (from, before) => {
    if (!isLeft(from) || from.bytes[from.at] !== marker) return undefined;
    from.at++;
    return field.read(from, before);
  },
  write: (value, into) => {
    if (value === undefined) return;
    into.push(marker);
    field.write(value, into);
  },
});

/** A field that short packets leave out. */
export const ifLeft = <T>(field: Field<T>): Field<T | undefined> => ({
  read: (from, before) => (isLeft(from) ? field.read(from, before) : undefined),
  write: (value, into) => {
    if (value !== undefined) field.write(value, into);
  },
});

/** A packet inside a packet. */
export const record = <L extends Layout>(layout: L): Field<Values<L>> => ({
  read: (from) => readAt(layout, from),
  write: (value, into) => writeInto(layout, value as Given<L>, into),
});

/**
 * Fields one after another: as many as the earlier field `count` says, else up to the end. A packet that is too short
 * for its count ends the list, or with `padded` fills it with zeros.
 */
export const list = <T>(field: Field<T>, {count, padded}: {count?: string; padded?: boolean} = {}): Field<T[]> => ({
  read: (from, before) => {
    const limit = count ? Number(before[count]) : Number.POSITIVE_INFINITY;
    const found: T[] = [];
    while (found.length < limit && (padded || isLeft(from))) found.push(field.read(from, before));
    if (count && found.length < limit) from.at = from.bytes.length + 1;
    return found;
  },
  write: (values, into) => {
    for (const value of values) field.write(value, into);
  },
});
