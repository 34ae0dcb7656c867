// The phone uses up sequence numbers with all that it sends, and a large mesh takes long to write. So those that are newer
// than the entry of their mesh lie in a small one for all meshes.

import {asRecord} from '../device/input';
import {pick, sameValue, without} from '../device/keep';
import type {Fields} from './deviceParts';

export const NUMBERS = 'sequenceNumbers';
const fields = ['meshSnoOfApp', 'snos', 'ivIndex'];
/** Each writing of a mesh has a mark of its own, by which later numbers are noted. Earlier versions wrote none. */
const MARK = 'written';

/** A mesh as the next start finds it, and the mark of its entry. */
export interface Held {
  record: Fields;
  mark?: string;
}

export const newMark = () => String(Math.random());
export const toEntry = ({record, mark}: Held): Fields => ({...record, [MARK]: mark});

export function fromEntry(entry: Fields, numbers: Fields): Held {
  const mark = typeof entry[MARK] === 'string' ? entry[MARK] : undefined;
  return {record: {...without(entry, [MARK]), ...(mark && pick(asRecord<Fields>(numbers[mark]), fields))}, mark};
}

/** What to note for the mesh. Nothing when more than its numbers has changed. */
export function noteFor({record, mark}: Held, mesh: Fields): Fields | undefined {
  const numbers = pick(mesh, fields);
  return mark && sameValue({...record, ...numbers}, mesh) ? numbers : undefined;
}
