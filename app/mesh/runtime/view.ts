import {isValid, nodesOf} from '../../common/nodeStatus';
import type {MeshNode} from '../../common/records';
import {cloudFlags, gatewaysInUse} from '../../store/cloudFlags';
import {currentMesh} from '../../store/device/meshes';
import type {RootState} from '../../store/rootReducer';

interface Members {
  /** valid ones, in the order of the mesh */
  nodesFetched: readonly MeshNode[];
  /** the same and those aside, which come back when they are heard */
  byAddress: ReadonlyMap<number, MeshNode>;
}

const members = new WeakMap<readonly MeshNode[], Members & {aside?: readonly MeshNode[]}>();

/** Lamps report in bursts, and the list of a large mesh seldom changes. */
function membersAmong(nodes: readonly MeshNode[], aside?: readonly MeshNode[]): Members {
  let found = members.get(nodes);
  if (!found || found.aside !== aside) {
    const nodesFetched = nodes.filter(isValid);
    const byAddress = new Map([...(aside ?? []), ...nodesFetched].map((node) => [node.a, node]));
    found = {nodesFetched, byAddress, aside};
    members.set(nodes, found);
  }
  return found;
}

/** What the runtime reads of the store. */
export function viewOf(state: RootState) {
  const {device, deviceUI, user, localPersistence, textile} = state;
  const mesh = currentMesh(device);
  return {
    device,
    deviceUI,
    textile,
    /** the current one */
    mesh,
    ...membersAmong(nodesOf(mesh), mesh?.aside),
    gateways: gatewaysInUse(mesh),
    /** the login record, null when logged out */
    secret: user.secret,
    ...cloudFlags(state),
    debugFwPrint: localPersistence.debugFwPrint,
  };
}

export type MeshView = ReturnType<typeof viewOf>;
