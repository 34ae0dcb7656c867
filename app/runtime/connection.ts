import {config} from '../configs/config';
import {isVorenta} from '../configs/project';
import {lampsOnView} from '../mesh/lampsOnView';
import {linkRest} from '../mesh/linkRest';
import {uptime} from '../platform/uptime';
import type {createBeacon} from './beacon';
import type {Context} from './context';

/** What has dropped the link may still be busy with the radio. */
const SOON_MS = 200;
/** for which it looks all the time; lamps that are near are found by then */
const EAGER_MS = 30_000;
/** After that it looks as long as a sleeping lamp needs to show itself, this often. */
const LOOK_MS = 10_000;
const BETWEEN_MS = 60_000;
/** Whoever looks at light strings sees soon that he is back with them. To wake other lamps the phone bears another name meanwhile. */
const SEEN_MS = 15_000;

export type Connection = ReturnType<typeof createConnection>;

/** Keeps the phone in its mesh, as long as the app is in front and somebody needs it there. */
export function createConnection({view, timers, isResting}: Context, beacon: ReturnType<typeof createBeacon>) {
  let eagerUntil = 0;
  /** Until then somebody waits for a link, whatever the page on view can do without. */
  let wantedUntil = 0;
  const lookIn = (ms: number) => timers.set('connect', ms, pass);

  const pauseMs = () => (!isVorenta() && lampsOnView.isAny() ? SEEN_MS : BETWEEN_MS);

  /** Whether the phone may find a lamp at all. */
  function canConnect(): boolean {
    const {device, mesh, nodesFetched} = view();
    const {meshModule: driver, connect, bluetoothEnabled} = device;
    if (!driver || !bluetoothEnabled || isResting() || driver.isLocationPermissionsGranted?.() === false) return false;
    const isOwnMesh = connect.meshName === mesh?.c_client_config.user_mesh_name;
    const hasMembers = !!nodesFetched.length || !!mesh?.aside?.length;
    return !(driver.needClaimedBeforeConnect && isOwnMesh && !hasMembers);
  }

  function pass(): void {
    const isEager = uptime() < eagerUntil;
    lookIn(isEager ? config.autoConnectTimeout : pauseMs());
    const {meshModule: driver, connect, connected, meshConfiging, meshModuleServiceConnected} = view().device;
    if (connected || meshConfiging || !meshModuleServiceConnected) return;
    if (!canConnect() || (linkRest.isOn() && uptime() >= wantedUntil)) return void beacon.stop();
    // Lamps that sleep take a connection only after they were woken.
    if (isVorenta()) void beacon.start();
    if (!isEager) timers.set('look', LOOK_MS, beacon.stop);
    if (!connect.meshPwd) return;
    driver?.autoConnect({
      userMeshName: connect.meshName,
      userMeshPwd: connect.meshPwd,
      otaMac: connect.mac ?? undefined,
      searchMs: isEager ? undefined : LOOK_MS,
    });
  }

  /** There is a reason to look again: from now on with all means. */
  function connectSoon(): void {
    eagerUntil = uptime() + EAGER_MS;
    timers.clear('look');
    lookIn(SOON_MS);
  }

  return {
    canConnect,
    connectSoon,
    /** Somebody waits for a lamp that the link there is does not reach. */
    renew(): void {
      const {connected, meshConfiging, meshModule: driver} = view().device;
      if (connected && !meshConfiging) driver?.idleMode({disconnect: true, leavesScan: true});
      wantedUntil = uptime() + EAGER_MS;
      connectSoon();
    },
    rest(): void {
      timers.clear('connect');
      timers.clear('look');
    },
  };
}
