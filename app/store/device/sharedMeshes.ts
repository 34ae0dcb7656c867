// The meshes of another phone or gateway of the account, as they stand in a file that all of them share.

import {isSameNetwork, networkKey} from '../../common/networkKey';
import type {MeshConfig} from '../../common/records';
import type {Followed} from './configHistory';
import {patch, pick, sameValue} from './keep';
import {ownFields} from './mergeMesh';
import {areSameMeshes, inOneHouse, isInUse, mergeMeshes} from './mergeMeshes';
import {currentMesh, groupNow, withOwnIds} from './meshes';
import type {DeviceState} from './state';

/** The list, with what the records here say of this device, and with the records themselves where they say the same. */
function withOwnFields(ndata: readonly MeshConfig[], meshes: readonly MeshConfig[]): MeshConfig[] {
  const known = new Map(ndata.map((mesh) => [networkKey(mesh), mesh]));
  return meshes.map((mesh) => {
    const before = known.get(networkKey(mesh));
    const next = before ? {...mesh, ...pick(before, ownFields)} : mesh;
    return before && sameValue(before, next) ? before : next;
  });
}

function withMeshes(state: DeviceState, meshes: readonly MeshConfig[], open: MeshConfig | undefined): DeviceState {
  const ndata = withOwnIds(withOwnFields(state.ndata, meshes));
  const place = Math.max(
    0,
    ndata.findIndex((mesh) => isSameNetwork(mesh, open)),
  );
  const isSame = ndata.length === state.ndata.length && ndata.every((mesh, i) => mesh === state.ndata[i]);
  return patch(state, {
    ndata: isSame ? state.ndata : ndata,
    current: place,
    meshGroupSelected: groupNow(ndata[place], state.meshGroupSelected),
  });
}

/**
 * Takes the place of the list, except for meshes with devices that it lacks, and for the current one where edits of it wait
 * to be saved.
 */
export function takeShared(state: DeviceState, shared: readonly MeshConfig[]): DeviceState {
  const current = currentMesh(state);
  const isListed = (mesh: MeshConfig) => shared.some((each) => isSameNetwork(each, mesh));
  const listed = shared.map((mesh) => (current && state.needSave && isSameNetwork(mesh, current) ? current : mesh));
  return withMeshes(state, [...listed, ...state.ndata.filter((mesh) => !isListed(mesh) && isInUse(mesh))], current);
}

/**
 * The same for a configuration whose history is known. `base`: the meshes as they were before the edits that only this
 * device knows.
 */
export function takeFollowed(
  state: DeviceState,
  shared: readonly MeshConfig[],
  {base, followed}: {base: readonly MeshConfig[] | undefined; followed: Followed},
): DeviceState {
  const {ndata, needSave} = state;
  const isListed = (mesh: MeshConfig) => shared.some((each) => isSameNetwork(each, mesh));
  const merged = needSave
    ? mergeMeshes(base, ndata, shared)
    : // Of what was not edited only meshes that the others have never had are news.
      [
        ...shared,
        ...mergeMeshes(
          base,
          ndata.filter((mesh) => !isListed(mesh)),
          [],
        ),
      ];
  const meshes = inOneHouse(merged);
  return {
    ...withMeshes(state, meshes, currentMesh(state)),
    configHeads: followed.heads,
    configHistory: followed.history,
    configDate: followed.date,
    needSave: !!followed.isNews || !areSameMeshes(meshes, shared),
  };
}
