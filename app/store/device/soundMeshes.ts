// Meshes from storage or from outside may lack what every edit relies on. A bad record costs itself, not its mesh.

import {mendGroup, mendMesh, mendNode} from '../../common/recordFields';
import type {ClientConfig, MeshConfig, MeshGroup, MeshNode, ProgramList, ProgramPart} from '../../common/records';
import {asRecord, asRecords} from './input';
import {mapKeep, patch} from './keep';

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

const soundNodes = (nodes: unknown) => mapKeep(asRecords(nodes) as MeshNode[], soundNode);

const soundMesh = (given: MeshConfig): MeshConfig => {
  const mesh = mendMesh(given);
  return patch(mesh, {
    c_client_config: asRecord(mesh.c_client_config) as ClientConfig,
    b_screen_groups: mapKeep(asRecords(mesh.b_screen_groups) as MeshGroup[], (group) =>
      soundGroup(Array.isArray(group.b_program_lists) ? group : {...group, b_program_lists: []}),
    ),
    b_virtual_screens: soundNodes(mesh.b_virtual_screens),
    gateways: soundNodes(mesh.gateways),
    ...(mesh.phones && {phones: soundNodes(mesh.phones)}),
    ...(mesh.aside && {aside: soundNodes(mesh.aside)}),
  });
};

export const soundMeshes = (meshes: unknown): MeshConfig[] => mapKeep(asRecords(meshes) as MeshConfig[], soundMesh);
