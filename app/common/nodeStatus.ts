import type {MeshConfig, MeshNode} from './records';
import {moduleStatus} from './status';

const {valid, invalid} = moduleStatus.virtualScreen;

export const isValid = (node: Pick<MeshNode, 's'>) => node.s === valid.val;

/** Records without a status count too. */
export const isNotInvalid = (node: Pick<MeshNode, 's'>) => node.s !== invalid.val;

/** Nodes and gateways of a mesh; a record may lack either list. */
export const nodesOf = (mesh: MeshConfig | null | undefined): readonly MeshNode[] => mesh?.b_virtual_screens ?? [];
export const gatewaysOf = (mesh: MeshConfig | null | undefined): readonly MeshNode[] => mesh?.gateways ?? [];
