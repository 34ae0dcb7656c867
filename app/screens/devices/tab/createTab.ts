// Everything that the tab does, made once for the page. What it shows is kept by the page.

import type {Actions} from '../../../cloud/actions';
import {readMesh} from '../../../cloud/networks/openMesh';
import type {ProfileToEdit} from '../../../cloud/vorenta/editProfile';
import {refusesEdits} from '../../../common/readOnlyMesh';
import type {MeshConfig} from '../../../common/records';
import {t} from '../../../configs/t';
import {viewOf} from '../../../mesh/runtime/view';
import {alerts} from '../../../platform/alerts';
import type {RootState} from '../../../store/rootReducer';
import {macOfDeviceCode} from '../../../utils/bluetoothNames';
import {generateRandomNumber} from '../../../utils/randomValues';
import {say} from '../../../utils/say';
import {isMacAddress} from '../../../utils/validators';
import {createCodeReader} from './claimEntries';
import {createDeviceActions} from './deviceActions';
import {createNetworkActions} from './networkActions';
import type {useSelection} from './useSelection';

/** One dialog at a time. */
export type TabDialog =
  | {kind: 'newMesh'; name: string}
  | {kind: 'meshName'; mesh: MeshConfig}
  | {kind: 'claim'}
  | {kind: 'qrClaim'; mac: string}
  | {kind: 'gateway'; mac: string};

export interface TabNavigation {
  navigate(route: string, parameters?: object): void;
}

interface Tab {
  getState(): RootState;
  actions: Actions;
  navigation: TabNavigation;
  open(dialog?: TabDialog): void;
  search(text: string): void;
  showProfile(request: ProfileToEdit): void;
  selection: Pick<ReturnType<typeof useSelection>, 'end' | 'drop'>;
  /** the device that is being removed */
  setRemoved(mac?: string): void;
  /** The network is being made, read or changed. */
  setBusy(isBusy: boolean): void;
}

export type TabActions = ReturnType<typeof createTab>;

export function createTab(tab: Tab) {
  const {getState, actions, navigation, open, selection, setBusy} = tab;
  const view = () => viewOf(getState());
  const networks = createNetworkActions({getState, actions});
  const readCode = createCodeReader({getState});

  let running = 0;
  async function during(work: Promise<unknown>): Promise<void> {
    setBusy(++running > 0);
    await work.finally(() => setBusy(--running > 0));
  }

  function toGatewayConfiguration(mac: string): void {
    if (view().secret?.localControl) say('NowIsLocalControl', {ms: 1000});
    else open({kind: 'gateway', mac});
  }

  function offerGatewaySetting(mac: string): void {
    open();
    alerts.alert(t('Remind'), t('GatewayAddedSuccessfullyPleaseRememberGoToConfigHttpConnectionOfTheGateway'), [
      {text: t('Cancel'), style: 'cancel'},
      {text: t('Confirm'), onPress: () => mac && toGatewayConfiguration(mac)},
    ]);
  }

  const devices = createDeviceActions(
    {
      getState,
      actions,
      toGatewayConfiguration,
      offerGatewaySetting,
      navigate: navigation.navigate,
      showProfile: tab.showProfile,
    },
    {onProgress: tab.setRemoved, onRemoved: selection.drop, onAllRemoved: selection.end},
  );

  return {
    ...networks,
    ...devices,
    toGatewayConfiguration,
    offerGatewaySetting,

    showModalCreateMeshName(): void {
      selection.end();
      open({kind: 'newMesh', name: `Mesh${generateRandomNumber(6)}`});
    },
    /** Gives true when the dialog may close; the network is made after that. */
    postCreateMesh(name: string): boolean {
      if (networks.isNameRefused(name)) return false;
      void during(networks.createMesh(name));
      return true;
    },
    showModalEditMeshName(): void {
      const {mesh} = view();
      if (mesh && networks.mayRename()) open({kind: 'meshName', mesh});
    },
    selectMeshNetwork: (meshSn: string) => during(networks.selectMeshNetwork(meshSn)),
    deleteMesh: () => networks.deleteMesh(selection.end),

    async refresh(): Promise<void> {
      const cloudId = view().mesh?.cloudId;
      if (!cloudId) return say('PleaseAddMeshFirst');
      say('FetchingDataFromServer');
      await during(readMesh({actions}, cloudId).catch(() => undefined));
      actions.justReplaceMeshSetting();
    },

    showModalMeshClaim(): void {
      if (view().mesh?.sn) open({kind: 'claim'});
      else say('PleaseAddMeshFirst');
    },
    claimToQrCode(): void {
      open();
      navigation.navigate('QRCodes', {returnResultName: 'QrCodeDeviceClaim'});
    },
    claimToNfc(): void {
      open();
      const {mesh, isCloudLogin} = view();
      if (!refusesEdits(mesh, isCloudLogin)) navigation.navigate('VorentaNfcClaim');
    },
    filterToQrCode: () => navigation.navigate('QRCodes', {returnResultName: 'QrCodeDevicesFilter'}),

    async takeClaimCode(code: string): Promise<void> {
      const mac = await readCode(code);
      if (mac) open({kind: 'qrClaim', mac});
    },
    takeSearchCode(code: string): void {
      const mac = isMacAddress(code.trim()) && macOfDeviceCode(code);
      if (mac) tab.search(mac);
      else say('InvalidQRCode');
    },
  };
}
