// Fields of requests. Those of a query are texts, so numbers, flags and lists are read from texts too.

import {refuse} from './refusal';

export interface Field<T> {
  /** Nothing for a value that is not sound. */
  read(value: unknown): T | undefined;
  /**
   * Concerns absent fields only; a value that is given must be sound all the same.
   */
  isOptional?: boolean;
}

// biome-ignore lint/suspicious/noExplicitAny: the types of the fields are taken apart in Values
export type Fields = Record<string, Field<any>>;
export type Values<F extends Fields> = {[K in keyof F]: F[K] extends Field<infer T> ? T : never};

/**
 * Fields that are not declared are dropped, so handlers see nothing but checked names.
 */
export function readRequest<F extends Fields>(fields: F, given: Record<string, unknown>): Values<F> {
  const values: Record<string, unknown> = {};
  for (const [name, field] of Object.entries(fields)) {
    const value = given[name];
    if (value === undefined) {
      if (!field.isOptional) refuse(`The field "${name}" is missing.`);
      continue;
    }
    // undefined is the sign for "not sound", which is why null, false, 0 and an empty list get
    // through when their field returns them.
    values[name] = field.read(value);
    if (values[name] === undefined) refuse(`The field "${name}" is wrong.`);
  }
  return values as Values<F>;
}

/**
 * Copies the field, so the same one can stay required elsewhere.
 */
export const optional = <T>(field: Field<T>): Field<T | undefined> => ({...field, isOptional: true});
/**
 * The result does not carry isOptional over, so optional has to be the outer wrapper, as in
 * optional(nullable(ms)).
 */
export const nullable = <T>(field: Field<T>): Field<T | null> => ({
  read: (value) => (value === null ? null : field.read(value)),
});

export const anything: Field<unknown> = {read: (value) => value};
export const anyText: Field<string> = {read: (value) => (typeof value === 'string' ? value : undefined)};
/**
 * A blank text counts as wrong, even inside optional; anyText lets it through.
 */
export const text: Field<string> = {read: (value) => anyText.read(value)?.trim() || undefined};

/**
 * Upper case gives each value one spelling: "ab12" and "AB12" both become "AB12", so later
 * comparisons can be exact.
 */
const matching = (pattern: RegExp): Field<string> => ({
  read: (value) => (typeof value === 'string' && pattern.test(value) ? value.toUpperCase() : undefined),
});
export const key = matching(/^[\da-f]{32}$/i);
/**
 * Whole bytes only; the empty text passes too.
 */
export const hex = matching(/^(?:[\da-f]{2})*$/i);
export const mac = matching(/^[\da-f]{2}(?::[\da-f]{2}){5}$/i);
export const serial = matching(/^[\da-z]{1,40}$/i);

/**
 * Number() reads decimal and hex texts, so "0x002A" becomes 42. The empty text is kept from it, as
 * it would turn into 0; it stays a text and is refused. Both bounds are included.
 */
export const whole = (least: number, most: number): Field<number> => ({
  read: (value) => {
    const number = typeof value === 'string' && value ? Number(value) : value;
    const isSound = typeof number === 'number' && Number.isInteger(number) && number >= least && number <= most;
    return isSound ? number : undefined;
  },
});
export const id = whole(1, Number.MAX_SAFE_INTEGER);
export const percent = whole(0, 100);
export const ms = whole(0, 0xffffffff);
/** "0x002A" or 42 */
export const address = whole(1, 0xffff);

export const flag: Field<boolean> = {
  read: (value) => {
    if (value === true || value === 'true' || value === 1) return true;
    return value === false || value === 'false' || value === 0 ? false : undefined;
  },
};

export const oneOf = <T extends string>(...values: T[]): Field<T> => ({
  read: (value) => values.find((each) => each === value),
});

/** A query repeats the field, or joins the values with commas. */
export const list = <T>(field: Field<T>): Field<T[]> => ({
  read: (value) => {
    // "3,,4" gives "3" and "4", and an empty text gives an empty list.
    const entries = typeof value === 'string' ? value.split(',').filter(Boolean) : value;
    if (!Array.isArray(entries)) return undefined;
    const read = entries.map((entry) => field.read(entry));
    // One unsound entry spoils the whole list, so nothing is silently left out.
    return read.includes(undefined) ? undefined : (read as T[]);
  },
});

/**
 * A wrong inner field is refused by readRequest under its own name; a value that is no plain
 * object is left to the outer reader to refuse.
 */
export const record = <F extends Fields>(fields: F): Field<Values<F>> => ({
  read: (value) =>
    typeof value === 'object' && value !== null && !Array.isArray(value)
      ? readRequest(fields, value as Record<string, unknown>)
      : undefined,
});

export const chnCfg = record({chn: list(percent), chnMaxLimit: list(percent), chnSumLimit: whole(0, 500)});
export const snos = list(record({src: whole(0, 0xffff), sno: whole(0, 0xffffffff)}));

/** What a command changes; what it leaves out stays. */
export const changes = {
  onOff: optional(flag),
  level: optional(percent),
  levels: optional(list(percent)),
  transitionTime: optional(nullable(ms)),
};
