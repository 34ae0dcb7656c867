// What is said again and again, as nobody answers, must not undo what was said since.

import type {Manner} from '../../platform/meshStack/types';
import {isUnicast} from './network';

export interface Said extends Manner {
  to: number;
  /** Another phone tells several the same one by one. The lamp that it is linked to may be one of them, and cannot be heard here. */
  isOneOfMany?: boolean;
  /** Says it so many times to all but these. */
  sayWithout?(told: readonly number[], times: number): unknown;
}

/** Addresses of the lamps that a message is for; nothing where it is for all. */
export const meantBy = ({to, meant, alsoTo = []}: Said): readonly number[] | undefined =>
  isUnicast(to) ? [to, ...alsoTo] : meant?.length ? meant : undefined;

/** Clocks are no light. Strings keep their level whatever they show, and their effect when they are switched on. */
function isApart(one: Said, other: Said): boolean {
  if (one.isOn && other.isOn && one.topic !== other.topic) return true;
  const isOneOf = (topic: string) => (one.topic === topic) !== (other.topic === topic);
  return isOneOf('clock') || (!!one.isUnanswered && !!other.isUnanswered && isOneOf('level'));
}

/** Whether the older message, repeated after the newer one, would undo it for some lamp. */
export function isUndoing(older: Said, newer: Said): boolean {
  if (isApart(older, newer)) return false;
  const [before, now] = [meantBy(older), meantBy(newer)];
  return !before || !now || before.some((address) => now.includes(address));
}

/** The older message ends, as it would undo the newer one: whoever is not told the newer one may have missed it. */
export function tellOthers({sayWithout, left}: Said & {left: number}, newer: Said): void {
  const told = meantBy(newer);
  if (told && left > 0 && !newer.isOneOfMany) sayWithout?.(told, left);
}

/** Whether the older message can be dropped: each of its lamps hears the newer one about the same. */
export function isReplacing(newer: Said, older: Said): boolean {
  if (newer.topic === undefined || newer.topic !== older.topic || newer.to !== older.to) return false;
  const [before, now] = [meantBy(older), meantBy(newer)];
  return !now || !!before?.every((address) => now.includes(address));
}
