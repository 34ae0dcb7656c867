// Meshes from storage or from outside may lack what every edit relies on. A bad record costs itself, not its mesh.

import {type PeerGateway, shortPeer} from '../../common/busNodes';
import {mendGroup, mendMesh, mendNode, mendPeer} from '../../common/recordFields';
import type {ClientConfig, MeshConfig, MeshGroup, MeshNode, ProgramList, ProgramPart} from '../../common/records';
import {hexString2String} from '../../utils/hex';
import {asRecord, asRecords} from './input';
import {defined, filterKeep, mapKeep, patch} from './keep';

const soundLists = (lists: unknown): ProgramList[] =>
  mapKeep(asRecords<ProgramList>(lists) as ProgramList[], (list) =>
    patch(list, {b_program_parts: asRecords(list.b_program_parts) as ProgramPart[]}),
  );

/** A group, or the part of one that is to change: what cannot be used is left out. */
export const soundGroup = <T extends Partial<MeshGroup>>(group: T): T => {
  const lists = Array.isArray(group.b_program_lists) ? soundLists(group.b_program_lists) : undefined;
  return patch<Partial<MeshGroup>>(mendGroup(group), {b_program_lists: lists}) as T;
};

/** A node, or the part of one that is to change, without what makes no sense. */
export const soundNode = mendNode;

/** What every list and every command looks at. */
const blankNode = {n: '', m: '', a: 0, k: '', e: 1, i: '', t: 0};
const blankGroup = {name: '', location_image: '', group_address: 0, b_program_lists: []};
const blankConfig = {name: '', location_image: '', agent_mesh_name: '', agent_mesh_pwd: '', user_mesh_name: ''};

/** Gives the record the fields that it lacks. */
const filled = <T extends object>(record: T, blank: Partial<T>): T =>
  (Object.keys(blank) as (keyof T)[]).some((key) => record[key] === undefined)
    ? {...blank, ...defined({...record})}
    : record;

/** A gateway of a peer-to-peer mesh is of another form. */
function soundPeer(given: object): PeerGateway | undefined {
  const gateway = mendPeer(given) as PeerGateway | undefined;
  return gateway && filled(gateway, {name: shortPeer(gateway.peer), status: 1, buses: []});
}

function soundNodes(nodes: unknown): MeshNode[] {
  const records = asRecords(nodes) as MeshNode[];
  const sound = mapKeep(records, (node) =>
    'peer' in node ? (soundPeer(node) as unknown as MeshNode) : filled(soundNode(node), blankNode),
  );
  return filterKeep(sound, (node) => !!node);
}

/** The serial of a mesh is its network key in hex. */
const keyInSerial = ({sn = ''}: MeshConfig) => (/^[\da-f]{32}$/i.test(sn) ? hexString2String(sn) : '');

const soundMesh = (given: MeshConfig): MeshConfig => {
  const mesh = mendMesh(given);
  return patch(mesh, {
    c_client_config: filled(asRecord<ClientConfig>(mesh.c_client_config) as ClientConfig, {
      ...blankConfig,
      user_mesh_pwd: keyInSerial(mesh),
    }),
    b_screen_groups: mapKeep(asRecords(mesh.b_screen_groups) as MeshGroup[], (group) =>
      soundGroup(filled(Array.isArray(group.b_program_lists) ? group : {...group, b_program_lists: []}, blankGroup)),
    ),
    b_virtual_screens: soundNodes(mesh.b_virtual_screens),
    gateways: soundNodes(mesh.gateways),
    ...(mesh.phones && {phones: soundNodes(mesh.phones)}),
    ...(mesh.aside && {aside: soundNodes(mesh.aside)}),
  });
};

export const soundMeshes = (meshes: unknown): MeshConfig[] => mapKeep(asRecords(meshes) as MeshConfig[], soundMesh);
