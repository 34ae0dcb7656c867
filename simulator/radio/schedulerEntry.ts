/*
 * Packs an alarm into ten octets and unpacks it again, both by walking one table of field widths
 * from the lowest bit up, so the order of that table is the format.
 */
import type {StackAlarm} from '../../app/platform/meshStack/types';

/** bits of each field, from the lowest */
const widths: [keyof StackAlarm, number][] = [
  ['alarmId', 4],
  ['year', 7],
  ['month', 12],
  ['day', 5],
  ['hour', 5],
  ['minute', 6],
  ['second', 6],
  ['week', 7],
  ['action', 4],
  ['transTime', 8],
  ['sceneId', 16],
];
/**
 * The widths add up to 80 bits.
 */
const OCTETS = 10;

/**
 * Missing fields count as 0. Values are not masked: an hour of 32 would set the lowest bit of the
 * minute.
 */
export function writeEntry(entry: Partial<StackAlarm>): Uint8Array {
  let bits = 0n;
  let at = 0n;
  for (const [name, width] of widths) {
    bits |= BigInt(entry[name] ?? 0) << at;
    at += BigInt(width);
  }
  return Uint8Array.from({length: OCTETS}, (_, index) => Number((bits >> BigInt(8 * index)) & 0xffn));
}

/**
 * Starts from the last octet because the first one holds the lowest bits.
 */
export function readEntry(octets: Uint8Array): StackAlarm {
  let bits = octets.reduceRight((sum, octet) => (sum << 8n) | BigInt(octet), 0n);
  const entry: Partial<StackAlarm> = {};
  for (const [name, width] of widths) {
    entry[name] = Number(bits & ((1n << BigInt(width)) - 1n));
    bits >>= BigInt(width);
  }
  return entry as StackAlarm;
}
