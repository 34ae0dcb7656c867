import {config} from '../../configs/config';
import {isVorenta} from '../../configs/project';
import type {createBeacon} from './beacon';
import type {Context} from './context';

/** after a drop or a wish to connect anew */
const FIRST_TRY_MS = 2000;

export type Connection = ReturnType<typeof createConnection>;

/** Keeps the phone in its mesh: from the first try on it looks every few seconds, for the life of the app. */
export function createConnection({view, timers}: Context, beacon: ReturnType<typeof createBeacon>) {
  const look = (ms: number) => timers.set('connect', ms, pass);

  function pass(): void {
    look(config.autoConnectTimeout);
    const {device, mesh, nodesFetched} = view();
    const {meshModule: driver, connect, connected, meshConfiging} = device;
    if (!driver || connected || meshConfiging) return;
    const isOwnMesh = connect.meshName === mesh?.c_client_config.user_mesh_name;
    const hasMembers = !!nodesFetched.length || !!mesh?.aside?.length;
    if (driver.needClaimedBeforeConnect && isOwnMesh && !hasMembers) return;
    // Lamps that sleep take a connection only after they were woken.
    if (isVorenta()) beacon.start();
    if (!connect.meshPwd) return;
    driver.autoConnect({
      userMeshName: connect.meshName,
      userMeshPwd: connect.meshPwd,
      otaMac: connect.mac ?? undefined,
    });
  }

  return {connectSoon: () => look(FIRST_TRY_MS)};
}
