import {replaceDomainHttp} from '../../common/meshQueries';
import {isSameNetwork} from '../../common/networkKey';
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
  /** the mesh that was current */
  before: MeshConfig | undefined;
  oldMeshGroupSelected?: MeshGroup;
  extraData?: OldOwner;
}

interface NewCurrent {
  /** the driver must be handed the mesh */
  newNeedReplaceMeshSetting: boolean;
  newMeshGroupSelected?: MeshGroup;
  newCurrent: number;
}

/** Which mesh is current after the mesh list, the server or the login has changed. */
export function getNewCurrent({ndata, meshs, before, oldMeshGroupSelected, extraData}: Request): NewCurrent {
  if (!ndata.length) return {newNeedReplaceMeshSetting: false, newCurrent: 0};
  const start = startFrom(ndata, before);
  const newCurrent = belongsElsewhere(start, extraData) ? chooseAnew(ndata, meshs, start) : ndata.indexOf(start);
  const chosen = ndata[newCurrent];
  const isSame = isSameNetwork(chosen, before);
  return {
    newNeedReplaceMeshSetting: !isSame,
    // A group selected in another mesh says nothing in this one.
    newMeshGroupSelected: (isSame && oldMeshGroupSelected) || chosen.b_screen_groups[0],
    newCurrent,
  };
}

/** The phone's own mesh, which has no serial, gives way to those that have one. */
function startFrom(ndata: readonly MeshConfig[], before: MeshConfig | undefined): MeshConfig {
  const found = before?.sn ? undefined : ndata.find(({sn}) => sn);
  return found ?? ndata.find((mesh) => isSameNetwork(mesh, before)) ?? ndata[ndata.length - 1];
}

function belongsElsewhere(mesh: MeshConfig, oldOwner: OldOwner | undefined): boolean {
  const server = replaceDomainHttp(mesh.appServerAddr);
  if (server !== replaceDomainHttp(config.domain) || mesh.appLoginName !== config.loginName) return true;
  if (!oldOwner) return false;
  return replaceDomainHttp(oldOwner.oldAppServerAddr) !== server || oldOwner.oldAppLoginName !== mesh.appLoginName;
}

function chooseAnew(ndata: readonly MeshConfig[], meshs: readonly MeshConfig[], start: MeshConfig): number {
  const [first] = meshs;
  const chosen = meshs.includes(start) ? start : first;
  return Math.max(
    0,
    ndata.findIndex((mesh) => (chosen ? mesh === chosen : mesh.id === 0)),
  );
}
