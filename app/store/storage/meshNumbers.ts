// The phone uses up sequence numbers with all that it sends, and a large mesh takes long to write. So those that are newer
// than the entry of their mesh lie in a small one for all meshes. Earlier versions know the entry of the mesh alone: the
// number there is ahead of those used, and one that they have written is heeded.

import type {MeshConfig} from '../../common/records';
import {mergeBySrcKeepMaxSno} from '../../common/snoEntries';
import {asInteger, asRecord} from '../device/input';
import {pick, sameValue, without} from '../device/keep';
import type {Fields} from './deviceParts';

export const NUMBERS = 'sequenceNumbers';
const fields = ['meshSnoOfApp', 'snos', 'ivIndex'] as const;
/** Each writing of a mesh has a mark of its own, by which later numbers are noted. Earlier versions wrote none. */
const MARK = 'written';
/** the number as it was when the mesh was written */
const USED = 'usedSno';
const AHEAD = 0x4000;
const LAST_SNO = 0xffffff;

type Numbers = Partial<Pick<MeshConfig, (typeof fields)[number]>>;

/** A mesh as the next start finds it, and the mark of its entry. */
export interface Held {
  record: Fields;
  mark?: string;
  /** number in its entry */
  ahead?: number;
}

export const newMark = () => String(Math.random());
const aheadOf = (used: number) => Math.min(used + AHEAD, LAST_SNO);

const isLater = (one: Numbers, other: Numbers): boolean => {
  const [iv, otherIv] = [asInteger(one.ivIndex), asInteger(other.ivIndex)];
  // Numbers begin anew with a new IV index.
  return iv === otherIv ? asInteger(one.meshSnoOfApp) > asInteger(other.meshSnoOfApp) : iv > otherIv;
};

/** Of two notes of the numbers that a phone has used in a mesh: members take a number that was used before for a replay. */
export function latestNumbers(one: Numbers, other: Numbers): Numbers {
  const latest = isLater(other, one) ? other : one;
  const snos = one.snos && other.snos ? mergeBySrcKeepMaxSno(one.snos, other.snos) : (one.snos ?? other.snos);
  return {...pick(latest, fields), ...(snos && {snos})};
}

export function toEntry({record, mark}: Held): Fields {
  const used = record.meshSnoOfApp;
  const numbers = typeof used === 'number' ? {meshSnoOfApp: aheadOf(used), [USED]: used} : {};
  return {...record, ...numbers, [MARK]: mark};
}

export function fromEntry(entry: Fields, numbers: Fields): Held {
  const {[MARK]: written, [USED]: used, meshSnoOfApp: ahead} = entry;
  const mark = typeof written === 'string' ? written : undefined;
  const record = without(entry, [MARK, USED]);
  if (typeof used === 'number' && ahead === aheadOf(used)) record.meshSnoOfApp = used;
  const note = mark ? asRecord<Numbers>(numbers[mark]) : {};
  return {record: {...record, ...latestNumbers(record, note)}, mark, ahead: asInteger(ahead)};
}

/** What to note for the mesh. Nothing when its entry has to be written: more than its numbers has changed, or they have come too far. */
export function noteFor({record, mark, ahead = 0}: Held, mesh: Fields): Fields | undefined {
  const numbers = pick(mesh as Numbers, fields);
  if (!mark || !sameValue({...record, ...numbers}, mesh)) return undefined;
  return isLater(numbers, record) && asInteger(numbers.meshSnoOfApp) <= ahead ? numbers : undefined;
}
