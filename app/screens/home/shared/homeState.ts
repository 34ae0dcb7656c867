import type {MeshModule} from '../../../common/meshModule';
import {isValid, nodesOf} from '../../../common/nodeStatus';
import {cloudFlags} from '../../../store/cloudFlags';
import {currentMesh, validMeshes} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';

/** What a command needs of the store, as it stands when the command goes out. */
export function homeState(state: RootState) {
  const {device} = state;
  const {isCloudLogin, isCloudCtrl} = cloudFlags(state);
  const mesh = currentMesh(device);
  return {
    isCloudLogin,
    isCloudCtrl,
    connected: device.connected,
    /** Soon after a start it is there: `untilDriver`. */
    meshModule: device.meshModule as MeshModule,
    meshOnline: device.meshOnline,
    mesh,
    /** of this server and login */
    meshs: validMeshes(device.ndata, {...device, isCloudLogin}),
    /** valid nodes of the current mesh */
    meshFetched: nodesOf(mesh).filter(isValid),
    groups: mesh?.b_screen_groups ?? [],
  };
}

export type HomeState = ReturnType<typeof homeState>;

/** Soon after something has changed on the server it is reported. */
export const REPORT_MS = 500;

/** A report may have been on its way when the server agreed to a command: that is right until then. */
export const REPORTS_MAY_BE_OLD_MS = 2500;
