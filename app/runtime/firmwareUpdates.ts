// New firmware on its way: through the mesh to many nodes at once, or from the phone to one node after the other.

import {chosenFirmware} from '../common/otaFirmwareTable';
import type {TextKey} from '../i18n';
import {keepAwake} from '../platform/keepAwake';
import type {StackEvents} from '../platform/meshStack/types';
import {say} from '../utils/say';
import {type Context, log} from './context';

/**
 * Held from the start of a distribution until it reaches 100 percent or reports another status;
 * activate and deactivate have to name the same tag.
 */
const TAG = 'ota';

export type FirmwareUpdates = ReturnType<typeof createFirmwareUpdates>;

/**
 * Nothing about a running update is kept in this closure. otaSndState, the two complete flags and
 * the mode stand in the store, so an update can go on after the link was lost and made anew, and
 * the handlers read view() when their event comes.
 */
export function createFirmwareUpdates({view, actions}: Context) {
  // Both flags go back together with the state, as goOn() and onDataGetOtaStateNotify() read them:
  // one left at true would let the next update pass for finished.
  function end(): void {
    actions.saveOtaSndState('idle');
    actions.saveOtaRcvMasterComplete(false);
    actions.saveOtaRcvSlaveComplete(false);
  }
  /** Every node tells its new version. */
  function finish(text: TextKey): void {
    say(text);
    view().device.meshModule?.getFirmwareVersion({});
    end();
  }
  function fail(): void {
    say('PushFirmwareFail');
    end();
  }

  /** The next node that still has another version, unless it is the one that was just updated. */
  function nextNode(candidates: readonly {m: string; a?: number}[]) {
    const {connectMeshAddress, meshOnline, meshOta, fileVersion} = view().device;
    // A node without a reported version is passed over. The comparison ignores case, so "V1.2b"
    // and "v1.2B" are the same version, while "1.2" and "1.3" differ.
    const hasOtherVersion = (address: number | undefined) => {
      const version = meshOta.find(({meshAddress}) => meshAddress === address)?.version;
      return version !== undefined && version.localeCompare(fileVersion, undefined, {sensitivity: 'base'}) !== 0;
    };
    return candidates.findLast(
      ({a, m}) => a !== connectMeshAddress && meshOnline.some(({macAddress}) => macAddress === m) && hasOtherVersion(a),
    );
  }

  return {
    /** After a login during an update. Tells whether there was one. */
    goOn(): boolean {
      const {meshModule: driver, otaSndState, isMeshOtaMode, otaRcvMasterComplete} = view().device;
      if (otaSndState === 'idle') return false;
      // From the phone to single nodes, onDeviceStatusOtaMasterComplete() sets the flag only when
      // no node is left. A login without it therefore still has an image to bring, and a login
      // with it is the end of the last reboot.
      if (isMeshOtaMode || !otaRcvMasterComplete) driver?.continueMeshOta?.();
      else finish('OtaComplete');
      return true;
    },

    onDataGetMeshOtaProgressNotify({otaSlaveProgress}: StackEvents['notificationDataGetMeshOtaProgress']): void {
      actions.saveOtaRcvSlaveProgress(otaSlaveProgress);
      actions.saveOtaRcvMasterProgress(otaSlaveProgress);
      // Below 100 only the two progress values move. At 100 both flags are set, and a later
      // otaState of "complete" ends the update through finish().
      if (otaSlaveProgress !== 100) return;
      actions.saveOtaRcvSlaveComplete(true);
      actions.saveOtaRcvMasterComplete(true);
      say('MeshOtaDeviceRebooting');
      keepAwake.deactivate(TAG);
    },

    onDataGetMeshOtaApplyStatusNotify: (node: StackEvents['notificationDataGetMeshOtaApplyStatus']) =>
      actions.addMeshNodesOta(node as unknown as Parameters<typeof actions.addMeshNodesOta>[0]),

    onDataGetMeshOtaFirmwareDistributionStatusNotify({
      status,
    }: StackEvents['notificationDataGetMeshOtaFirmwareDistributionStatus']): void {
      if (status === 'start') {
        keepAwake.activate(TAG);
        return;
      }
      keepAwake.deactivate(TAG);
      if (status === 'stop') {
        actions.saveOtaSndState('idle');
        return;
      }
      view().device.meshModule?.stopMeshOta({});
      fail();
    },

    onDataGetOtaStateNotify({otaState}: StackEvents['notificationDataGetOtaState']): void {
      const {device} = view();
      const {otaSndState, otaRcvMasterComplete, otaRcvSlaveComplete, isMeshOtaMode, meshModule: driver} = device;
      if (otaSndState === 'idle') return;
      // For "idle" during "meshOta" the flags decide. Master not complete: the mode is set, and
      // the answer starts the transfer in onDataSetOtaModeResNotify(). Master complete but slave
      // not: nothing is done, and the update waits. Both complete: it is finished. Any other
      // state, except "complete" with the slave flag set, stops the update as failed.
      if (otaState === 'idle' && otaSndState === 'meshOta') {
        if (!otaRcvMasterComplete) {
          actions.saveOtaRcvSlaveComplete(false);
          driver?.setOtaMode({otaMode: isMeshOtaMode ? 'mesh' : 'gatt'});
        } else if (otaRcvSlaveComplete) finish('MeshOtaComplete');
      } else if (otaState === 'complete' && otaRcvSlaveComplete) finish('MeshOtaComplete');
      else {
        log.warn(`An update ends, as a node is in the state "${otaState}".`);
        driver?.stopMeshOta({});
        fail();
      }
    },

    /** The connected node is ready for its image. */
    onDataSetOtaModeResNotify({setOtaModeRes}: StackEvents['notificationDataSetOtaModeRes']): void {
      const {device, byAddress} = view();
      const {meshModule: driver, connectMeshAddress = 0} = device;
      const firmware = chosenFirmware();
      if (setOtaModeRes !== 'ok') {
        say('SetOtaModeResErr');
        actions.saveOtaSndState('idle');
      } else if (!firmware || !driver?.isValidFirmware(firmware)) {
        say('InvalidFirmware');
        actions.saveOtaSndState('idle');
      } else {
        say('OtaFirmwarePushing');
        // Promise.resolve() gives the result a catch(), whether startOta() returns a promise or
        // not.
        const update = Promise.resolve(driver.startOta({mac: byAddress.get(connectMeshAddress)?.m, firmware}));
        // A failure may have been reported as an event too.
        update.catch(() => view().device.otaSndState !== 'idle' && fail());
      }
    },

    onDeviceStatusOtaMasterProgress: ({otaMasterProgress}: StackEvents['deviceStatusOtaMasterProgress']) =>
      actions.saveOtaRcvMasterProgress(otaMasterProgress),

    /** The connected node has its image. Whoever holds the radio goes on by himself. */
    onDeviceStatusOtaMasterComplete(): void {
      const {device, mesh, nodesFetched} = view();
      if (device.meshConfiging) return;
      const isOwnMesh = device.connect.meshName === mesh?.c_client_config.user_mesh_name;
      const candidates = isOwnMesh ? nodesFetched : device.meshUnclaimed;
      const next = device.isMeshOtaMode ? undefined : nextNode(candidates);
      // Without a next node the phone returns to the one it has just served, and the login there
      // lets goOn() close the update.
      const target = next ?? candidates.find(({a}) => a === device.connectMeshAddress);
      if (!next) actions.saveOtaRcvMasterComplete(true);
      if (next) say('UpdatingNextConnectedNode');
      else if (!device.isMeshOtaMode) say('OtaDeviceRebooting');
      actions.setMeshConfigStatus(false);
      actions.setAutoConnectParams({mac: target?.m ?? null});
      // This comes last: follow() in app/runtime/index.ts answers the flag by dropping the link or
      // starting a search, and by then the mac to connect to has to stand in the store.
      actions.setReconnect(true);
    },

    onDeviceStatusOtaMasterFail(): void {
      if (!view().device.meshConfiging) fail();
    },
  };
}
