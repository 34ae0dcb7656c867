// Entries were put aside because they made no sense, and can be read by now: the key store may have been out of order.
// Meanwhile the user may have begun anew, with other networks at the same places.

import {isSameNetwork} from '../../common/networkKey';
import type {MeshConfig, MeshNode} from '../../common/records';
import {asRecord, asRecords, isRecord} from '../device/input';
import {defined} from '../device/keep';
import {withOwnIds} from '../device/meshes';
import {highestSnos} from '../device/networkName';
import {latestNumbers} from '../device/usedNumbers';
import type {Fields} from './deviceParts';
import {fromEntry, NUMBERS} from './meshNumbers';
import {entryOfCopy} from './sealedEntries';

const isLocal = ({id}: MeshConfig) => id === 0;
const devicesOf = ({b_virtual_screens, gateways, aside}: MeshConfig) =>
  [b_virtual_screens, gateways, aside].flatMap((list) => asRecords(list) as MeshNode[]);
const isUsed = (mesh: MeshConfig) => devicesOf(mesh).length > 0;

/** The same network as it is and as it was: numbers go on above both, and no key of a device is lost. */
function united(mesh: MeshConfig, copy: MeshConfig): MeshConfig {
  const present = new Set(devicesOf(mesh).map(({m}) => m));
  // Those with an id are known to the server, which would list them if they still were members.
  const missing = devicesOf(copy).filter(({m, k, id}) => k && !id && !present.has(m));
  const next = {...mesh, ...latestNumbers(mesh, copy)};
  return missing.length ? {...next, aside: [...(mesh.aside ?? []), ...missing]} : next;
}

/** What was put aside, the newest first. */
type Copies = readonly [name: string, value: unknown][];

const isNumbers = (name: string) => entryOfCopy(name) === NUMBERS;

/** The later numbers of all meshes, with those that were put aside. */
export const allNumbers = (numbers: Fields, copies: Copies): Fields =>
  Object.assign({}, ...copies.flatMap(([name, value]) => (isNumbers(name) ? [value] : [])).reverse(), numbers);

/** The record with the networks of `copies`, and the names of the copies that are done with. What is there already stays. */
export function takeBack(record: Fields, copies: Copies, numbers: Fields): {record: Fields; done: string[]} {
  const ndata = asRecords<MeshConfig>(record.ndata) as MeshConfig[];
  let {current, formerSnos} = record;
  const done: string[] = [];

  function add(copy: MeshConfig) {
    const place = ndata.findIndex((mesh) => isSameNetwork(mesh, copy));
    const local = ndata.findIndex(isLocal);
    if (place >= 0) ndata[place] = united(ndata[place], copy);
    else if (isLocal(copy) && !isUsed(copy)) return;
    else if (!isLocal(copy) || (local >= 0 && isUsed(ndata[local]))) ndata.push(copy);
    else if (local < 0) {
      ndata.unshift(copy);
      if (typeof current === 'number') current++;
    } else ndata[local] = copy;
  }

  for (const [name, value] of copies) {
    if (!isRecord(value)) continue;
    done.push(name);
    if (isNumbers(name)) continue;
    // The main entry holds the mesh of this phone, and in the oldest form all others too.
    const meshes = 'ndata' in value ? asRecords<Fields>(value.ndata) : [value];
    for (const mesh of meshes) add(fromEntry(mesh as Fields, numbers).record as unknown as MeshConfig);
    formerSnos = highestSnos(formerSnos, asRecord(value.formerSnos));
  }
  return {record: {...record, ndata: withOwnIds(ndata), ...defined({current, formerSnos})}, done};
}
