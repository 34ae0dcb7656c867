// Entries were put aside because they made no sense, and can be read by now: the key store may have been out of order.

import {asRecord, asRecords, isRecord} from '../device/input';
import type {Fields} from './deviceParts';

const isLocal = ({id}: Fields) => id === 0;
const isEmpty = (mesh: Fields | undefined) => !asRecords(mesh?.b_virtual_screens).length;

/** Gives the names of those that have become part of `main` or `meshes` again. What is there already stays. */
export function* takeBack(
  main: Fields,
  meshes: Map<string, Fields>,
  aside: readonly [name: string, value: unknown][],
): Generator<string> {
  for (const [name, value] of aside) {
    if (!isRecord(value)) continue;
    const present = [...asRecords<Fields>(main.ndata), ...meshes.values()] as Fields[];
    if (!('ndata' in value)) {
      if (present.some(({sn}) => sn === value.sn)) continue;
      meshes.set(name, value);
      yield name;
      continue;
    }
    // The main entry, with the mesh of this phone alone.
    const local = (asRecords<Fields>(value.ndata) as Fields[]).find(isLocal);
    if (isEmpty(local) || !isEmpty(present.find(isLocal))) continue;
    main.ndata = [local, ...(asRecords<Fields>(main.ndata) as Fields[]).filter((mesh) => !isLocal(mesh))];
    main.formerSnos = {...asRecord(value.formerSnos), ...asRecord(main.formerSnos)};
    yield name;
  }
}
