// Looks for devices. A scan begins with an empty list, and what it hears joins at the end.

import type {ClientConfig} from '../../../common/records';
import {isLeaving} from '../../../mesh/holdRadio';
import {handleAndroidBtPermissions} from '../../../utils/bluetoothPermissions';
import {say} from '../../../utils/say';
import type {ListContext} from '../list/context';

/**
 * Used for the time limit of the driver and for the refreshing sign of the list, so that both run
 * equally long.
 */
const SCAN_SECONDS = 15;
/**
 * Only the time that the text stands; nothing waits for the connection.
 */
const CONNECTING_MS = 5000;

/**
 * The lists made here share one refresh timer per call. Whoever creates the scans has to call
 * end(), or the timer may still write to the list's state after it is gone.
 */
export function createScans(context: ListContext) {
  const {view, actions, own, run, props} = context;
  let refreshTimer: ReturnType<typeof setTimeout> | undefined;

  function scan(kind: 'claimed' | 'unclaimed') {
    const {mesh, device} = view();
    const {meshModule: module, connected} = device;
    const {user_mesh_name, agent_mesh_name} = mesh?.c_client_config ?? {};
    const isClaimed = kind === 'claimed';
    // Without a mesh name there is nothing to look for, so this returns before ticks, failures or
    // the link are touched.
    if (!user_mesh_name) return say(isClaimed ? 'ConfigureMeshSettingFirst' : 'ClaimOrder');
    // The driver would take a scan for the end of the claim that is under way.
    if (!module || run.get().configing) return;
    if (module.needRefreshMeshNodesBeforeConfig) actions.setMeshConfigStatus(true);
    // A device may be told to leave over this very link.
    if (!isLeaving(actions)) module.idleMode({disconnect: true, newcomer: isClaimed ? undefined : ''});
    // Ticks and failures belong to the list that this scan replaces.
    own.set({selected: []});
    run.set({failures: new Map()});
    // The old timer is cleared first: a scan begun 10 seconds after another would otherwise lose
    // its refreshing sign after 5 seconds instead of 15. Without a link only the sign is left out
    // and a text shown; the request below still goes to the driver.
    if (connected || module.canConfigEvenDisconnected) {
      clearTimeout(refreshTimer);
      own.set({refreshing: true});
      refreshTimer = setTimeout(() => own.set({refreshing: false}), SCAN_SECONDS * 1000);
    } else say('NotConnect');
    const meshName = isClaimed ? user_mesh_name : agent_mesh_name;
    const request = {module, meshName, outOfMeshName: 'kick', timeoutSeconds: SCAN_SECONDS, isSingleNode: false};
    if (isClaimed) actions.refreshMeshNodesClaimed(request);
    else actions.refreshMeshNodesUnclaimed(request);
  }

  return {
    // Resolves when the scan has been started, not when it ends. A list of claimed devices is
    // scanned here only if the driver asks for it, while refreshMeshNodesClaimed scans in either
    // case.
    async refreshMeshNodes(): Promise<void> {
      const tell = () => say('PleaseAllowNearbyDevicesInAppPermissionOfPhoneSettings', {ms: 3900});
      const isForbidden = !(await handleAndroidBtPermissions({rejectTip: tell}));
      own.set({isForbidden});
      if (isForbidden) return;
      if (!props().isClaimed) scan('unclaimed');
      else if (view().device.meshModule?.needRefreshMeshNodesClaimed) scan('claimed');
    },
    refreshMeshNodesClaimed: () => scan('claimed'),
    refreshMeshNodesUnclaimed: () => scan('unclaimed'),

    /** Connects to the mesh, or to devices as they leave the factory. */
    stopScanToConnect({isUser}: {isUser: boolean}): void {
      // The link is dropped before autoConnect gets the other name and password. Without a mesh
      // these are undefined, and without a driver only the text and the status change.
      const {mesh, device} = view();
      const names: Partial<ClientConfig> & {ota_mac?: string} = mesh?.c_client_config ?? {};
      say('Connecting', {ms: CONNECTING_MS});
      actions.setMeshConfigStatus(false);
      device.meshModule?.idleMode({disconnect: true});
      device.meshModule?.autoConnect({
        userMeshName: isUser ? names.user_mesh_name : names.agent_mesh_name,
        userMeshPwd: isUser ? names.user_mesh_pwd : names.agent_mesh_pwd,
        otaMac: names.ota_mac,
      });
    },

    end: () => clearTimeout(refreshTimer),
  };
}
