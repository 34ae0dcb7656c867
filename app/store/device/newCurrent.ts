import {isSameNetwork} from '../../common/networkKey';
import type {MeshConfig, MeshGroup} from '../../common/records';
import {listedMeshes} from './meshes';

interface Request {
  /** the new mesh list */
  ndata: readonly MeshConfig[];
  /** those of it that are offered to the user */
  meshs: readonly MeshConfig[];
  /** the mesh that was current */
  before: MeshConfig | undefined;
  oldMeshGroupSelected?: MeshGroup;
}

interface NewCurrent {
  /** the driver must be handed the mesh */
  newNeedReplaceMeshSetting: boolean;
  newMeshGroupSelected?: MeshGroup;
  newCurrent: number;
}

/** Which mesh is current after the mesh list, the server or the login has changed. */
export function getNewCurrent({ndata, meshs, before, oldMeshGroupSelected}: Request): NewCurrent {
  if (!ndata.length) return {newNeedReplaceMeshSetting: false, newCurrent: 0};
  const same = ndata.find((mesh) => isSameNetwork(mesh, before));
  // The list of all networks leads also to those that are not offered.
  const [stillOpen] = listedMeshes(same ? [same] : []);
  // The phone's own mesh, which has no serial, gives way to those that have one.
  const start = before?.sn ? same : (ndata.find(({sn}) => sn) ?? same);
  const offered = meshs.find((mesh) => mesh === start) ?? meshs[0];
  const chosen = stillOpen ?? offered ?? ndata.find(({id}) => id === 0) ?? ndata[0];
  const isSame = isSameNetwork(chosen, before);
  return {
    newNeedReplaceMeshSetting: !isSame,
    // A group selected in another mesh says nothing in this one.
    newMeshGroupSelected: (isSame && oldMeshGroupSelected) || chosen.b_screen_groups[0],
    newCurrent: ndata.indexOf(chosen),
  };
}
