// What is said again and again, as nobody answers, must not undo what was said since.

import type {Manner} from '../../platform/meshStack/types';
import {isUnicast} from './network';

export interface Said extends Manner {
  to: number;
}

/** Nothing: everybody who hears it. */
const meantBy = ({to, meant}: Said): readonly number[] | undefined =>
  isUnicast(to) ? [to] : meant?.length ? meant : undefined;

/** Light strings keep their level whatever they show. */
const isApart = (one: Said, other: Said) =>
  !!one.isUnanswered && !!other.isUnanswered && (one.topic === 'level') !== (other.topic === 'level');

/** Said again after the newer one, the older one would undo it for somebody. */
export function isUndoing(older: Said, newer: Said): boolean {
  if (isApart(older, newer)) return false;
  const [before, now] = [meantBy(older), meantBy(newer)];
  return !before || !now || before.some((address) => now.includes(address));
}

/** Nobody misses anything when the older one is never said. */
export function isReplacing(newer: Said, older: Said): boolean {
  if (newer.topic === undefined || newer.topic !== older.topic || newer.to !== older.to) return false;
  const [before, now] = [meantBy(older), meantBy(newer)];
  return !now || !!before?.every((address) => now.includes(address));
}
