// What servers, scans and other phones send may have any shape. These readers give something to work with: a case then
// skips what it lacks and never fails.

import {isRecord} from '../../utils/checks';

export {isRecord};

/** The value as a record of which any field may be missing. Its type tells the fields; of an unknown one the caller does. */
export function asRecord<T extends object>(value: T | null | undefined): Partial<T>;
export function asRecord<T extends object>(value: unknown): Partial<T>;
export function asRecord(value: unknown): object {
  return isRecord(value) ? value : {};
}

/** The records of a list; an empty list for anything else. */
export function asRecords<T extends object>(value: readonly T[] | null | undefined): Partial<T>[];
export function asRecords<T extends object>(value: unknown): Partial<T>[];
export function asRecords(value: unknown): object[] {
  return Array.isArray(value) ? value.filter(isRecord) : [];
}

/** The list, or undefined for anything else. */
export const asList = <T>(value: T[] | undefined): T[] | undefined => (Array.isArray(value) ? value : undefined);

export const asText = (value: unknown): string =>
  typeof value === 'string' ? value : typeof value === 'number' ? String(value) : '';

/** Addresses and levels come as numbers or as texts, decimal or hexadecimal after "0x"; 0 for anything else. */
export function asInteger(value: unknown): number {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? Math.trunc(number) : 0;
}

/** The same for a value that may be missing; null says "not set" and stays. */
export const asLevel = <T>(value: T) => (typeof value === 'string' ? asInteger(value) : (value as Exclude<T, string>));
