// How the device slice lies in the store: mesh 0 in the entry "device" with everything that is no mesh, and every other
// mesh in an entry of its own, so that a change of one mesh rewrites that mesh alone.

import {isRecord} from '../device/input';
import {highestSnos, networkName} from '../device/networkName';

export const DEVICE = 'device';
const MESH = 'deviceNdata';
/** The picture of the running app; the driver has no stored form either. */
const notStored = [
  'meshOnline',
  'meshUnclaimed',
  'meshClaimed',
  'meshModule',
  'isIncomplete',
  'connect',
  'connected',
  'connectMeshAddress',
  'reconnect',
  'meshConfiging',
  'meshModuleServiceConnected',
  'bluetoothEnabled',
  'systemLocationEnabled',
  'meshOta',
  'otaSndState',
];

export type Fields = Record<string, unknown>;

export const isMeshEntry = (key: string) => key.startsWith(MESH);
/** in the list of the lost networks: those that had a name have lost it too */
const UNNAMED = '';
const records = (list: unknown): Fields[] => (Array.isArray(list) ? list.filter(isRecord) : []);

/** Numbers are noted in steps, so that the main entry changes seldom. */
const SNO_STEP = 0x10000;

/** What must be known of a mesh whose own entry cannot be read: how to call it, and which numbers were used in it. */
const noteOf = (mesh: Fields): string => {
  const {name} = isRecord(mesh.c_client_config) ? mesh.c_client_config : {};
  const used = typeof mesh.meshSnoOfApp === 'number' ? mesh.meshSnoOfApp : 0;
  const sno = Math.ceil(used / SNO_STEP) * SNO_STEP;
  return [sno, networkName(mesh), name ?? ''].join('\n');
};

/** For a mesh whose latest sequence number is lost: it goes on above all that were used in it. */
export function aboveNoted({meshOrder, meshNotes}: Fields, entry: string, mesh: Fields): Fields {
  const place = Array.isArray(meshOrder) ? meshOrder.indexOf(entry) : -1;
  const [sno] = String(Array.isArray(meshNotes) && meshNotes[place]).split('\n');
  return {...mesh, meshSnoOfApp: Math.max(Number(mesh.meshSnoOfApp) || 0, Number(sno) || 0)};
}

/**
 * `meshOrder` names the entry of each mesh, in the order of the list, and `meshNotes` belong to the same ones. Entries in
 * `avoid` are not to be written over.
 */
export function split(state: Fields, avoid: ReadonlySet<string>): {main: Fields; meshes: Map<string, Fields>} {
  const meshes = new Map<string, Fields>();
  const local: Fields[] = [];
  const meshOrder = records(state.ndata).map((mesh) => {
    if (mesh.id === 0) {
      local.push(mesh);
      return DEVICE;
    }
    const own = MESH + mesh.id;
    let name = own;
    for (let n = 2; meshes.has(name) || avoid.has(name); n++) name = `${own}-${n}`;
    meshes.set(name, mesh);
    return name;
  });
  const main: Fields = {...state, ndata: local, meshOrder, meshNotes: records(state.ndata).map(noteOf)};
  for (const field of notStored) delete main[field];
  return {main, meshes};
}

/**
 * Meshes without a place in the order follow at the end: those of a write that did not come to its end, and all of an
 * earlier version, which knew no order. `current` stays with its mesh when another one is missing.
 */
export function join(
  main: Fields,
  meshes: ReadonlyMap<string, Fields>,
  unreadable: ReadonlySet<unknown> = new Set(),
): {record: Fields; isOneEntry: boolean} {
  const {meshOrder, meshNotes, ...record} = main;
  const inMain = records(main.ndata).filter((mesh) => !meshes.has(MESH + mesh.id));
  const isOneEntry = inMain.some((mesh) => mesh.id !== 0);

  const others = new Map(meshes);
  const places = (Array.isArray(meshOrder) ? meshOrder : []).map((name) => {
    const mesh = name === DEVICE ? inMain.shift() : others.get(name);
    others.delete(name);
    return mesh;
  });
  places.push(...inMain, ...others.values());
  const ndata = places.filter((mesh) => mesh !== undefined);
  if (ndata.length < places.length) {
    const current = typeof record.current === 'number' ? places[record.current] : undefined;
    record.current = current ? ndata.indexOf(current) : 0;
  }
  const order: unknown[] = Array.isArray(meshOrder) ? meshOrder : [];
  const notes: unknown[] = Array.isArray(meshNotes) ? meshNotes : [];
  const ofLost = notes.filter((_, place) => unreadable.has(order[place]));
  return {record: withLost({...record, ndata}, ofLost), isOneEntry};
}

/** Names the networks that cannot be read, and keeps the numbers that were used in them. */
function withLost(record: Fields, notes: readonly unknown[]): Fields {
  if (!notes.length) return record;
  const lost = notes.map((note) => String(note).split('\n'));
  const before = Array.isArray(record.lostNetworks) ? record.lostNetworks : [];
  return {
    ...record,
    isIncomplete: true,
    lostNetworks: [...new Set([...before, ...lost.map(([_, __, name = '']) => name)])],
    formerSnos: highestSnos(
      record.formerSnos,
      Object.fromEntries(lost.map(([sno, network]) => [network, Number(sno)])),
    ),
  };
}

/** Nothing at all can be read, not even the names: the phone has lost its key, or all came from another phone. */
export const withUnnamedLost = (record: Fields): Fields =>
  records(record.ndata).length || record.isIncomplete
    ? record
    : {...record, isIncomplete: true, lostNetworks: [UNNAMED]};
