// What happens when the phone joins its mesh, and when it loses it.

import {isVorenta} from '../configs/project';
import {noteLinked} from '../mesh/deviceLink/meshEntry';
import type {StackEvents} from '../platform/meshStack/types';
import type {createBeacon} from './beacon';
import type {Context} from './context';
import type {FirmwareUpdates} from './firmwareUpdates';
import type {Passes} from './passes';
import type {States} from './states';

const PROPERTIES_MS = 100;
const FORGET_MS = 15_000;
const FIRST_TIME_MS = 3000;
const FIRST_ALARMS_MS = 6000;

interface Parts {
  beacon: ReturnType<typeof createBeacon>;
  updates: FirmwareUpdates;
  states: States;
  time: Passes;
  alarms: Passes;
}

export function createLink({view, actions, timers}: Context, {beacon, updates, states, time, alarms}: Parts) {
  // An `address` that `byAddress` doesn't know falls back to the first fetched node. Without
  // `postConnected` on the driver nothing is sent at all, not even `states.askAll()`. A driver
  // with a direct WiFi socket gets the address as reported, so it needs no node.
  function greet(meshAddress: number): void {
    const {device, byAddress, nodesFetched} = view();
    const driver = device.meshModule;
    // The link may lead through a member that only another phone knows.
    const node = byAddress.get(meshAddress) ?? nodesFetched[0];
    if (!driver?.postConnected) return;
    if (driver.directWiFiSocket) driver.postConnected({meshAddress});
    else if (node && isVorenta()) states.askAll();
    // Nobody waits for it; who does not answer tells nothing.
    else if (node) driver.postConnected({meshAddress: node.a, type: node.t}).catch(() => undefined);
  }

  function askProperties(): void {
    const {device, nodesFetched} = view();
    const {getNodesProperties, defaultAllGroupAddress} = device.meshModule ?? {};
    // Destructuring has taken the method off its object, so `call` gives it back its `this`.
    getNodesProperties?.call(device.meshModule, {
      meshAddresses: defaultAllGroupAddress === undefined ? nodesFetched.map(({a}) => a) : [defaultAllGroupAddress],
    });
  }

  return {
    onDeviceStatusLogin(node: StackEvents['deviceStatusLogin']): void {
      noteLinked();
      const {connectMeshAddress} = node ?? {};
      const {meshModule: driver, meshConfiging} = view().device;
      // Such a driver, while lamps are being claimed, isn't marked as connected here; the steps
      // below run all the same.
      if (!driver?.needRefreshMeshNodesBeforeConfig || !meshConfiging) {
        actions.setMeshConnectStatus({connected: true, connectMeshAddress});
      }
      // `goOn()` has to run at each login, so it stands first; when it gives true, the greeting is
      // left out. The comparison with `undefined` lets address 0 through.
      if (!updates.goOn() && connectMeshAddress !== undefined) greet(connectMeshAddress);
      timers.set('properties', PROPERTIES_MS, askProperties);
      if (!isVorenta()) {
        time.start(FIRST_TIME_MS);
        alarms.start(FIRST_ALARMS_MS);
      }
      void beacon.stop();
    },

    onDeviceStatusLogout(): void {
      // The timer asks `view()` afresh after 15 s: a phone that is connected again by then keeps
      // what it knows of the nodes being online.
      const {isCloudLogin, device} = view();
      actions.setMeshConnectStatus({connected: false});
      // The link is mostly back before anybody sees that it was gone.
      if (!isCloudLogin)
        timers.set('forget', FORGET_MS, () => view().device.connected || actions.clearMeshNodesOnline());
      if (device.otaSndState !== 'idle' && device.isMeshOtaMode) device.meshModule?.pauseMeshOta?.();
      // Besides clearing the timer, this makes a pass that is still under way count as over.
      time.stop();
      alarms.stop();
    },
  };
}
