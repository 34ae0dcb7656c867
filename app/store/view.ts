import {isValid, nodesOf} from '../common/nodeStatus';
import type {MeshNode} from '../common/records';
import {cloudFlags, gatewaysInUse} from './cloudFlags';
import {tableOf} from './device/listEdit';
import {currentMesh, selectedGroup} from './device/meshes';
import type {RootState} from './rootReducer';

const validAmong = new WeakMap<readonly MeshNode[], readonly MeshNode[]>();

function validOf(nodes: readonly MeshNode[]): readonly MeshNode[] {
  const valid = validAmong.get(nodes) ?? nodes.filter(isValid);
  validAmong.set(nodes, valid);
  return valid;
}

const none: readonly MeshNode[] = [];
const nodeAt = (nodes: readonly MeshNode[], address: number): MeshNode | undefined =>
  nodes[tableOf(nodes, 'a').get(address) ?? -1];

function validAt(nodes: readonly MeshNode[], address: number): MeshNode | undefined {
  const node = nodeAt(nodes, address);
  return !node || isValid(node) ? node : validOf(nodes).find(({a}) => a === address);
}

/** What the runtime reads of the store. */
export function viewOf(state: RootState) {
  const {device, deviceUI, user, localPersistence, textile} = state;
  const mesh = currentMesh(device);
  const nodes = nodesOf(mesh);
  return {
    device,
    deviceUI,
    textile,
    /** the current one */
    mesh,
    /** Valid ones, in the order of the mesh. Each report makes a new list, so they are looked through only when asked for. */
    get nodesFetched() {
      return validOf(nodes);
    },
    /** the same and those aside, which come back when they are heard */
    byAddress: {get: (address: number) => validAt(nodes, address) ?? nodeAt(mesh?.aside ?? none, address)},
    gateways: gatewaysInUse(mesh),
    get groupSelected() {
      return selectedGroup(device);
    },
    /** the login record, null when logged out */
    secret: user.secret,
    ...cloudFlags(state),
    debugFwPrint: localPersistence.debugFwPrint,
  };
}

export type MeshView = ReturnType<typeof viewOf>;
