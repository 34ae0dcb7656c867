// Meshes from storage or from outside may lack what every edit relies on. A bad record costs itself, not its mesh.

import type {
  ChnCfg,
  ClientConfig,
  MeshConfig,
  MeshGroup,
  MeshNode,
  ProgramList,
  ProgramPart,
} from '../../common/records';
import {asList, asRecord, asRecords, isRecord} from './input';
import {mapKeep, patch} from './keep';

/** Channel levels that lists can be made of; undefined for anything else. */
export const soundChnCfg = (chnCfg: unknown): ChnCfg | undefined => {
  const {chn, chnMaxLimit} = asRecord<ChnCfg>(chnCfg);
  return Array.isArray(chn) && Array.isArray(chnMaxLimit) ? (chnCfg as ChnCfg) : undefined;
};

const soundLists = (lists: unknown): ProgramList[] =>
  mapKeep(asRecords<ProgramList>(lists) as ProgramList[], (list) =>
    patch(list, {b_program_parts: asRecords(list.b_program_parts) as ProgramPart[]}),
  );

/** A group, or the part of one that is to change: what cannot be used is left out. */
export const soundGroup = <T extends Partial<MeshGroup>>(group: T): T => {
  const lists = Array.isArray(group.b_program_lists) ? soundLists(group.b_program_lists) : undefined;
  return patch<Partial<MeshGroup>>(group, {b_program_lists: lists, chnCfg: soundChnCfg(group.chnCfg)}) as T;
};

/** A node, or the part of one that is to change, without what is no list or record where there must be one. */
export const soundNode = <T extends Partial<MeshNode>>(node: T): T =>
  patch<Partial<MeshNode>>(node, {
    g: asList(node.g),
    cl: asList(node.cl),
    cm: asList(node.cm),
    p: isRecord(node.p) ? node.p : undefined,
  }) as T;

const soundNodes = (nodes: unknown) => mapKeep(asRecords(nodes) as MeshNode[], soundNode);

const soundMesh = (mesh: MeshConfig): MeshConfig =>
  patch(mesh, {
    c_client_config: asRecord(mesh.c_client_config) as ClientConfig,
    b_screen_groups: mapKeep(asRecords(mesh.b_screen_groups) as MeshGroup[], (group) =>
      soundGroup(Array.isArray(group.b_program_lists) ? group : {...group, b_program_lists: []}),
    ),
    b_virtual_screens: soundNodes(mesh.b_virtual_screens),
    gateways: soundNodes(mesh.gateways),
  });

export const soundMeshes = (meshes: unknown): MeshConfig[] => mapKeep(asRecords(meshes) as MeshConfig[], soundMesh);
