import {replaceDomainHttp} from '../../common/meshQueries';
import type {MeshConfig, MeshGroup} from '../../common/records';
import {config} from '../../configs/config';

/** Server and login before the last login, as a refresh from the server carries them. */
export interface OldOwner {
  oldAppServerAddr?: string;
  oldAppLoginName?: string;
}

interface Request {
  /** the new mesh list */
  ndata: readonly MeshConfig[];
  /** those of it that are offered to the user */
  meshs: readonly MeshConfig[];
  /** serial of the mesh that was current */
  oldMeshSn?: string;
  oldNeedReplaceMeshSetting?: boolean;
  oldMeshGroupSelected?: MeshGroup;
  extraData?: OldOwner;
}

interface NewCurrent {
  currentMeshSn?: string;
  /** the driver must be handed the mesh again */
  newNeedReplaceMeshSetting: boolean;
  newMeshGroupSelected?: MeshGroup;
  newCurrent: number;
}

/** Which mesh is current after the mesh list, the server or the login has changed. */
export function getNewCurrent({
  ndata,
  meshs,
  oldMeshSn,
  oldNeedReplaceMeshSetting = false,
  oldMeshGroupSelected,
  extraData,
}: Request): NewCurrent {
  if (!ndata.length) return {newNeedReplaceMeshSetting: oldNeedReplaceMeshSetting, newCurrent: 0};
  const found = ndata.findIndex(({sn}) => (oldMeshSn ? sn === oldMeshSn : sn));
  const start = found < 0 ? ndata.length - 1 : found;
  const startSn = ndata[start].sn;
  const isOldMesh = startSn === oldMeshSn;
  const isForeign = belongsElsewhere(ndata[start], extraData);
  const newCurrent = isForeign ? chooseAnew(ndata, meshs, startSn) : start;
  const chosen = ndata[newCurrent];
  return {
    currentMeshSn: chosen.sn,
    newNeedReplaceMeshSetting: oldNeedReplaceMeshSetting || !isOldMesh || chosen.sn !== startSn,
    // A group selected in another mesh says nothing in this one.
    newMeshGroupSelected: isOldMesh && !isForeign ? oldMeshGroupSelected : chosen.b_screen_groups[0],
    newCurrent,
  };
}

function belongsElsewhere(mesh: MeshConfig, oldOwner: OldOwner | undefined): boolean {
  const server = replaceDomainHttp(mesh.appServerAddr);
  if (server !== replaceDomainHttp(config.domain) || mesh.appLoginName !== config.loginName) return true;
  if (!oldOwner) return false;
  return replaceDomainHttp(oldOwner.oldAppServerAddr) !== server || oldOwner.oldAppLoginName !== mesh.appLoginName;
}

function chooseAnew(ndata: readonly MeshConfig[], meshs: readonly MeshConfig[], startSn: string | undefined): number {
  const isOffered = startSn !== undefined && meshs.some(({sn}) => sn === startSn);
  const id = meshs.length ? meshs[0].id : 0;
  return Math.max(
    0,
    ndata.findIndex((mesh) => (isOffered ? mesh.sn === startSn : mesh.id === id)),
  );
}
