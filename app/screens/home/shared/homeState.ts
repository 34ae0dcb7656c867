import type {MeshModule} from '../../../common/meshModule';
import {isValid, nodesOf} from '../../../common/nodeStatus';
import {cloudFlags} from '../../../store/cloudFlags';
import {currentMesh, validMeshes} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {sleepMs} from '../../../utils/timing';

/** What a command needs of the store, as it stands when the command goes out. */
export function homeState(state: RootState) {
  const {device} = state;
  const {isCloudLogin, isCloudCtrl} = cloudFlags(state);
  const mesh = currentMesh(device);
  return {
    isCloudLogin,
    isCloudCtrl,
    connected: device.connected,
    /** `untilDriver` waits for it. */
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

const LOOK_MS = 50;
const MOST_MS = 10_000;

/** In the first moments after a start the driver is still being chosen, and a press waits for it. */
export async function untilDriver(getState: () => RootState): Promise<void> {
  const isAwaited = () => !getState().device.meshModule && !cloudFlags(getState()).isCloudCtrl;
  for (const end = Date.now() + MOST_MS; isAwaited() && Date.now() < end; ) await sleepMs(LOOK_MS);
}

export type HomeState = ReturnType<typeof homeState>;

/** What the server reports of single lamps comes in batches, up to 5 s old: a newer command is right until then. */
export const REPORTS_MAY_BE_OLD_MS = 6000;
