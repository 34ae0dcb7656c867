// The phone uses up sequence numbers with all that it sends, and a large mesh takes long to write. So those that are newer
// than the entry of their mesh lie in a small one for all meshes. Earlier versions know the entry of the mesh alone: the
// number there is ahead of those used, and one that they have written is heeded.

import {asInteger, asRecord} from '../device/input';
import {defined, pick, sameValue, without} from '../device/keep';
import {isLater, isSameIndex, latestNumbers, type Numbers, numberFields} from '../device/usedNumbers';
import type {Fields} from './deviceParts';

export const NUMBERS = 'sequenceNumbers';
/** Each writing of a mesh has a mark of its own, by which later numbers are noted. Earlier versions wrote none. */
const MARK = 'written';
/** the number as it was when the mesh was written */
const USED = 'usedSno';
const AHEAD = 0x4000;
const LAST_SNO = 0xffffff;

/** A mesh as the next start finds it, and the mark of its entry. */
export interface Held {
  record: Fields;
  mark?: string;
  /** number in its entry, which is beyond those used; nothing when an earlier version has written that */
  ahead?: number;
}

const aheadOf = (used: unknown) => (typeof used === 'number' ? Math.min(used + AHEAD, LAST_SNO) : 0);

export const newlyWritten = (record: Fields): Held => ({
  record,
  mark: String(Math.random()),
  ahead: aheadOf(record.meshSnoOfApp),
});

export function toEntry({record, mark, ahead}: Held): Fields {
  const used = record.meshSnoOfApp;
  const numbers = typeof used === 'number' ? {meshSnoOfApp: ahead, [USED]: used} : {};
  return {...record, ...numbers, [MARK]: mark};
}

export function fromEntry(entry: Fields, numbers: Fields): Held {
  const {[USED]: used, meshSnoOfApp: ahead} = entry;
  const mark = typeof entry[MARK] === 'string' ? entry[MARK] : undefined;
  const note = mark ? asRecord<Numbers>(numbers[mark]) : {};
  const isOwn = asInteger(ahead) === aheadOf(used);
  const written: Fields = {...without(entry, [MARK, USED]), ...(isOwn && defined({meshSnoOfApp: used}))};
  const record: Fields = {...written, ...latestNumbers(written, note)};
  return {record, mark, ...(mark && isOwn && isSameIndex(record, written) && {ahead: asInteger(ahead)})};
}

/** Whether an earlier version finds numbers in the entry that nobody has used. Not so when one has written it. */
export const isAhead = ({ahead = -1}: Held, mesh: Fields): boolean => asInteger(mesh.meshSnoOfApp) <= ahead;

/** What to note for the mesh. Nothing when its entry has to be written: more than its numbers has changed, or they have come too far. */
export function noteFor(held: Held, mesh: Fields): Fields | undefined {
  const numbers = pick(mesh as Numbers, numberFields);
  const isOnlyThey = isSameIndex(held.record, mesh) && sameValue({...held.record, ...numbers}, mesh);
  return isOnlyThey && isAhead(held, mesh) && isLater(numbers, held.record) ? numbers : undefined;
}
