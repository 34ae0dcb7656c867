// The meshes of another phone or gateway of the account, as they stand in a file that all of them share.

import {peerGatewaysOf} from '../../common/busNodes';
import {isSameNetwork, networkKey} from '../../common/networkKey';
import {nodesOf} from '../../common/nodeStatus';
import type {MeshConfig} from '../../common/records';
import {patch, pick, sameValue} from './keep';
import {mergeEdits} from './mergeEdits';
import {currentMesh, sameNameGroup, withOwnIds} from './meshes';
import type {DeviceState} from './state';

/** They say something of the phone, not of the mesh. */
const ownFields = [
  'id',
  'meshAddressOfApp',
  'meshSnoOfApp',
  'ivIndex',
] as const satisfies readonly (keyof MeshConfig)[];

/** Somebody has set something up there. */
export const isInUse = (mesh: MeshConfig) =>
  nodesOf(mesh).length > 0 || peerGatewaysOf(mesh).some(({buses}) => buses.length);

/**
 * Takes the place of the list, except for what others do not know yet: meshes with devices that the file lacks, and edits of
 * this device. `base`: the meshes before these edits; without them a current one that waits to be saved stays as it is.
 */
export function takeShared(
  state: DeviceState,
  shared: readonly MeshConfig[],
  base: readonly MeshConfig[] = [],
): DeviceState {
  const current = currentMesh(state);
  const known = new Map(state.ndata.map((mesh) => [networkKey(mesh), mesh]));
  let isToShare = state.needSave;
  const listed = shared.map((mesh) => {
    const before = known.get(networkKey(mesh));
    const next = before ? {...mesh, ...pick(before, ownFields)} : mesh;
    const common = before && base.find((each) => isSameNetwork(each, mesh));
    if (common) {
      const old = {...common, ...pick(before, ownFields)};
      // All devices that bring the same two together come to the same: the newer one counts.
      const merged = state.needSave ? mergeEdits(old, before, next) : mergeEdits(old, next, before);
      isToShare ||= !sameValue(merged, next);
      return merged;
    }
    if (before && before === current && state.needSave) return before;
    return before && sameValue(before, next) ? before : next;
  });
  const keys = new Set(listed.map(networkKey));
  const onlyHere = state.ndata.filter((mesh) => !keys.has(networkKey(mesh)) && isInUse(mesh));
  const ndata = withOwnIds([...listed, ...onlyHere]);
  const place = Math.max(
    0,
    ndata.findIndex((mesh) => isSameNetwork(mesh, current)),
  );
  return patch(state, {
    ndata:
      ndata.length === state.ndata.length && ndata.every((mesh, i) => mesh === state.ndata[i]) ? state.ndata : ndata,
    current: place,
    needSave: isToShare,
    meshGroupSelected: sameNameGroup(ndata[place], state.meshGroupSelected),
  });
}
