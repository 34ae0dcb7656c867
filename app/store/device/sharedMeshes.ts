// The meshes of another phone or gateway of the account, as they stand in a file that all of them share.

import {peerGatewaysOf} from '../../common/busNodes';
import {isSameNetwork, networkKey} from '../../common/networkKey';
import {nodesOf} from '../../common/nodeStatus';
import type {MeshConfig} from '../../common/records';
import {patch, pick, sameValue} from './keep';
import {mergeEdits} from './mergeEdits';
import {currentMesh, sameNameGroup} from './meshes';
import type {DeviceState} from './state';

/** They say something of the phone, not of the mesh. */
const ownFields = ['meshAddressOfApp', 'meshSnoOfApp', 'ivIndex'] as const satisfies readonly (keyof MeshConfig)[];

/** Somebody has set something up there. */
export const isInUse = (mesh: MeshConfig) =>
  nodesOf(mesh).length > 0 || peerGatewaysOf(mesh).some(({buses}) => buses.length);

/**
 * Takes the place of the list, except for what has not been shared yet: meshes with devices that the file lacks, and edits
 * of the current one that wait to be saved. `base`: the meshes as they were shared before these edits; without them the
 * current one stays as it is.
 */
export function takeShared(
  state: DeviceState,
  shared: readonly MeshConfig[],
  base: readonly MeshConfig[] = [],
): DeviceState {
  const current = currentMesh(state);
  const known = new Map(state.ndata.map((mesh) => [networkKey(mesh), mesh]));
  const listed = shared.map((mesh) => {
    const before = known.get(networkKey(mesh));
    const next = before ? {...mesh, ...pick(before, ownFields)} : mesh;
    if (before && before === current && state.needSave) {
      const common = base.find((each) => isSameNetwork(each, mesh));
      return common ? mergeEdits({...common, ...pick(before, ownFields)}, before, next) : before;
    }
    return before && sameValue(before, next) ? before : next;
  });
  const keys = new Set(listed.map(networkKey));
  const ndata = [...listed, ...state.ndata.filter((mesh) => !keys.has(networkKey(mesh)) && isInUse(mesh))];
  const place = Math.max(
    0,
    ndata.findIndex((mesh) => isSameNetwork(mesh, current)),
  );
  return patch(state, {
    ndata:
      ndata.length === state.ndata.length && ndata.every((mesh, i) => mesh === state.ndata[i]) ? state.ndata : ndata,
    current: place,
    meshGroupSelected: sameNameGroup(ndata[place], state.meshGroupSelected),
  });
}
