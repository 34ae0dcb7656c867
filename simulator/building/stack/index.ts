/*
 * Assembles the simulated mesh stack from parts that share one session, and ties it to the
 * switches of the phone. `doInit` hands over the keys, and `serve` then announces the service
 * once, provided that the permission is there. Later changes of the phone come in through the
 * building's listener and go out as events. Those events are put off by a timer of 0 ms, so
 * callers get them after their own call has returned. `doDestroy` takes everything back, so that
 * `doInit` can start afresh.
 */
import type {MeshStack, StackDevice} from '../../../app/platform/meshStack/types';
import type {Building} from '../building';
import {createCommands} from './chipCommands';
import {createMembership} from './chipMembership';
import {createFirmware} from './firmware';
import {createLights} from './lights';
import {createLink} from './link';
import {createScan} from './scan';
import {createSchedule} from './schedule';
import {createSession} from './session';

/** The mesh stack of a phone that stands in the building. */
export function createMeshStack(building: Building) {
  const session = createSession(building);
  const {events, queue, after} = session;
  const {phone} = building.state;
  const link = createLink(session);
  const scan = createScan(session);
  const commands = createCommands(session);

  let isServing = false;
  // A copy, because `phone` is the building's live object: comparing that with itself would show
  // no change.
  let known = {...phone};
  let manuallyCheckSystemLocation = false;
  let manuallyRequestLocationPermissions = false;

  const tellBluetooth = () => events.emit(phone.bluetooth ? 'bluetoothEnabled' : 'bluetoothDisabled');
  const tellLocation = () => events.emit(phone.location ? 'systemLocationEnabled' : 'systemLocationDisabled');

  /** The switches of the phone can be pressed at any time. */
  building.listen(() => {
    if (!session.keys()) return;
    const before = known;
    known = {...phone};
    if (before.bluetooth !== phone.bluetooth) after(0, tellBluetooth);
    if (before.location !== phone.location || before.permission !== phone.permission) after(0, tellLocation);
  });

  function setMesh(
    netKey: string,
    appKey: string,
    address: number,
    devices: StackDevice[],
    sno: number,
    ivIndex: number,
  ) {
    // A link belongs to its network, so it is dropped when the network key changes. With the same
    // key, for example after a device was added, it stays.
    if (session.keys()?.netKey !== netKey) link.drop();
    session.setKeys({netKey, appKey, address, ivIndex}, devices, sno);
  }

  function serve() {
    // Needs the keys from `doInit`. Without permission nothing is announced, and granting it later
    // does not make up for that: `doInitAfterCheckPermissions` has to be called again.
    if (isServing || !phone.permission || !session.keys()) return;
    isServing = true;
    after(0, () => {
      events.emit('serviceConnected');
      tellBluetooth();
      session.reportSno();
    });
  }

  const stack: MeshStack = {
    available: true,
    addListener: events.add,
    removeListener: events.remove,

    doInit(netKey, appKey, ownAddress, devices, sno, ivIndex) {
      known = {...phone};
      setMesh(netKey, appKey, ownAddress, devices, sno, ivIndex);
      if (!manuallyCheckSystemLocation) after(0, tellLocation);
      if (!manuallyRequestLocationPermissions) serve();
    },
    replaceMeshSetting6(...mesh) {
      setMesh(...mesh);
      // Before serving starts there is no need to report, as `serve` does it.
      if (isServing) session.reportSno();
    },
    doInitAfterCheckPermissions: serve,
    doDestroy() {
      isServing = false;
      // Stopping the session clears the timers, a pending `connect` among them. If `isConnecting`
      // stayed true, no later search for a node would begin.
      link.reset();
      scan.stop();
      session.stop();
    },

    getCommandsQueueIntervalMs: queue.interval,
    setCommandsQueueIntervalMs: queue.setInterval,
    getCommandQueueLength: queue.length,
    clearCommandQueue: queue.clear,
    ...commands,

    getManuallyCheckSystemLocation: () => manuallyCheckSystemLocation,
    setManuallyCheckSystemLocation(on) {
      // Read by `doInit` only, so it has to be set before that call. It outlasts `doDestroy`.
      manuallyCheckSystemLocation = on;
    },
    getManuallyRequestLocationPermissions: () => manuallyRequestLocationPermissions,
    setManuallyRequestLocationPermissions(on) {
      manuallyRequestLocationPermissions = on;
    },
    isLocationPermissionsGranted: () => phone.permission,
    isSystemLocationEnabled: () => phone.location,
    checkSystemLocation: () => {
      after(0, tellLocation);
    },
    // If the phone does not consent, the switch stays as it is.
    enableSystemLocation: () => phone.consents && building.setPhone({location: true}),
    requestLocationPermissions: () => phone.consents && building.setPhone({permission: true}),
    enableBluetooth: () => phone.consents && building.setPhone({bluetooth: true}),
    resetExtendBearerMode: () => undefined,

    async notModeAutoConnectMesh() {
      // Ends the search for a node but keeps a link that already stands.
      link.giveUp();
    },
    autoConnect: link.connect,
    idleMode(disconnect) {
      link.giveUp();
      scan.stop();
      if (disconnect) link.drop();
    },
    startScan: scan.start,

    ...createLights(commands),
    ...createMembership(session),
    ...createSchedule(session),
    ...createFirmware(session),
  };
  /** For tests: `report` tells events that the building itself has no cause for. */
  return Object.assign(stack, {report: events.emit, dropLink: link.drop});
}
