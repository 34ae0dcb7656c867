// Meshes from storage or from outside may lack what every edit relies on. A bad record costs itself, not its mesh.

import type {MeshConfig, MeshGroup, MeshNode, ProgramList, ProgramPart} from '../../common/records';
import {asRecords} from './input';
import {mapKeep, patch} from './keep';

const soundGroup = (group: MeshGroup): MeshGroup =>
  patch(group, {
    b_program_lists: mapKeep(asRecords(group.b_program_lists) as ProgramList[], (list) =>
      patch(list, {b_program_parts: asRecords(list.b_program_parts) as ProgramPart[]}),
    ),
  });

const soundNodes = (nodes: unknown) => asRecords(nodes) as MeshNode[];

const soundMesh = (mesh: MeshConfig): MeshConfig =>
  patch(mesh, {
    c_client_config: mesh.c_client_config ?? {},
    b_screen_groups: mapKeep(asRecords(mesh.b_screen_groups) as MeshGroup[], soundGroup),
    b_virtual_screens: soundNodes(mesh.b_virtual_screens),
    gateways: soundNodes(mesh.gateways),
  });

export const soundMeshes = (meshes: unknown): MeshConfig[] => mapKeep(asRecords(meshes) as MeshConfig[], soundMesh);
