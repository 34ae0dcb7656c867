// The stack's service, Bluetooth and location: what the phone must offer, and asking the user for it.

import {t} from '../configs/t';
import type {TextKey} from '../i18n';
import {alerts} from '../platform/alerts';
import {device as phone} from '../platform/device';
import {forbiddenText, needsLocation} from '../utils/bluetoothPermissions';
import {say} from '../utils/say';
import type {Context} from './context';

const REFRESH = {repeatCount: 2, Interval: 2000};

const REFUSED_MS = 3900;

const asked = new Set<TextKey>();

/** The phone tells again what is missing each time the app comes back; one question at a time is enough. */
function askUser(key: TextKey, agreed: () => void): void {
  if (asked.has(key)) return;
  asked.add(key);
  const answer = (text: TextKey, act?: () => void) => ({
    text: t(text),
    onPress: () => {
      asked.delete(key);
      act?.();
    },
  });
  alerts.alert(t('Remind'), t(key), [answer('Cancel'), answer('Confirm', agreed)]);
}

export function createRequirements({view, actions, isAway}: Context) {
  /** The phone was asked for the permission since the app has started. */
  let isAsked = false;
  let isTold = false;

  /** Some drivers keep the nodes themselves. */
  async function loadNodes(): Promise<void> {
    const {device, nodesFetched} = view();
    const {meshModule: driver, ndata, current} = device;
    if (!driver?.loadNodes || driver.directWiFiSocket) return;
    const nodes = await driver.loadNodes({oldNodes: nodesFetched});
    if (!nodes) return;
    const meshes = ndata.map((mesh, place) => (place === current ? {...mesh, b_virtual_screens: nodes} : mesh));
    actions.updateDevicesFromData({data: {p: 'tf', device: {num: meshes.length, ndata: meshes}}});
  }

  return {
    onBluetoothEnabled: () => actions.setBluetoothStatus(true),
    onBluetoothDisabled(): void {
      // From behind another app nobody is asked.
      if (!isAway()) view().device.meshModule?.enableBluetooth();
      actions.setBluetoothStatus(false);
    },

    onSystemLocationEnabled(): void {
      actions.setSystemLocationStatus(true);
      const {meshModule: driver} = view().device;
      const request = () => driver?.requestLocationPermissions?.();
      if (!driver?.isLocationPermissionsGranted) request();
      else if (!driver.isLocationPermissionsGranted()) {
        if (isAsked) {
          // Whoever has refused finds the way on the pages that need it.
          if (!isTold) say(forbiddenText(), {ms: REFUSED_MS});
          isTold = true;
          return;
        }
        isAsked = true;
        // Why a lamp needs the location has to be said first; devices near by speak for themselves.
        if (needsLocation()) askUser('WithBluetoothDeviceOnAndroidNeedRequestLocationPermissions', request);
        else request();
      } else if (driver.manuallyRequestLocationPermissions) driver.doInitAfterCheckPermissions?.();
    },
    onSystemLocationDisabled(): void {
      actions.setSystemLocationStatus(false);
      askUser('PleaseEnableSystemLocationBecauseItsNeededByBluetoothDeviceOnAndroid', () =>
        view().device.meshModule?.enableSystemLocation(),
      );
    },

    async onServiceConnected(): Promise<void> {
      const {meshModule: driver} = view().device;
      const {user_mesh_name: meshName, user_mesh_pwd: meshPwd} = view().mesh?.c_client_config ?? {};
      if (meshPwd) driver?.setNetworkPassPhrase?.({passPhrase: meshPwd});
      await loadNodes();
      if (meshPwd) {
        actions.setMeshConfigStatus(false);
        actions.setAutoConnectParams({meshName, meshPwd, mac: null});
        actions.setReconnect(true);
      }
      driver?.autoRefreshNotify(REFRESH);
      actions.setMeshModuleServiceConnectStatus(true);
    },
    onServiceDisconnected: () => phone.exitApp(),
  };
}
