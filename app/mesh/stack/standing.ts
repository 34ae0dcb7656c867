// What is said again and again, as nobody answers, must not undo what was said since.

import type {Manner} from '../../platform/meshStack/types';
import {isUnicast} from './network';

export interface Said extends Manner {
  to: number;
}

/** Nothing: everybody who hears it. */
const meantBy = ({to, meant, alsoTo = []}: Said): readonly number[] | undefined =>
  isUnicast(to) ? [to, ...alsoTo] : meant?.length ? meant : undefined;

/** Clocks are no light, and strings keep their level whatever they show. */
function isApart(one: Said, other: Said): boolean {
  const isOneOf = (topic: string) => (one.topic === topic) !== (other.topic === topic);
  return isOneOf('clock') || (!!one.isUnanswered && !!other.isUnanswered && isOneOf('level'));
}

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
