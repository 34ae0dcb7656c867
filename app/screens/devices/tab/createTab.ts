// What the tab does with devices, made once for the page. What it shows is kept by the page.

import type {SetStateAction} from 'react';
import type {Actions} from '../../../cloud/actions';
import type {ProfileToEdit} from '../../../cloud/vorenta/editProfile';
import {refusesEdits} from '../../../common/readOnlyMesh';
import {t} from '../../../configs/t';
import {alerts} from '../../../platform/alerts';
import {openNetwork} from '../../../store/openNetwork';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {macOfDeviceCode} from '../../../utils/bluetoothNames';
import {say} from '../../../utils/say';
import {createCodeReader} from './claimEntries';
import {createDeviceActions} from './deviceActions';

/** One dialog at a time. */
export type TabDialog = {kind: 'claim'} | {kind: 'qrClaim'; mac: string} | {kind: 'gateway'; mac: string};

/**
 * The part of the navigation used here, so that a test can pass a plain object.
 */
interface TabNavigation {
  navigate(route: string, parameters?: object): void;
}

interface Tab {
  getState(): RootState;
  actions: Actions;
  navigation: TabNavigation;
  /**
   * Called without an argument it closes the dialog; with a function it decides from the dialog
   * that is open at that moment.
   */
  open(dialog?: SetStateAction<TabDialog | undefined>): void;
  search(text: string): void;
  showProfile(request: ProfileToEdit): void;
}

export type TabActions = ReturnType<typeof createTab>;

/**
 * Builds the actions around one getState. They read the store when they are called, so the object
 * can outlive many renders without going stale.
 */
export function createTab(tab: Tab) {
  const {getState, actions, navigation, open} = tab;
  const view = () => viewOf(getState());
  const readCode = createCodeReader({getState});

  // Under local control the dialog does not open, and a short message says why.
  function toGatewayConfiguration(mac: string): void {
    if (view().secret?.localControl) say('NowIsLocalControl', {ms: 1000});
    else open({kind: 'gateway', mac});
  }

  function offerGatewaySetting(mac: string): void {
    // Closes whatever dialog is open before the alert asks. Confirm then goes through
    // toGatewayConfiguration, so the check for local control applies here too; an empty mac leads
    // nowhere.
    open();
    alerts.alert(t('Remind'), t('GatewayAddedSuccessfullyPleaseRememberGoToConfigHttpConnectionOfTheGateway'), [
      {text: t('Cancel'), style: 'cancel'},
      {text: t('Confirm'), onPress: () => mac && toGatewayConfiguration(mac)},
    ]);
  }

  // These actions get the two gateway functions from here, so that they share the same dialog and
  // checks.
  const devices = createDeviceActions({
    getState,
    actions,
    toGatewayConfiguration,
    offerGatewaySetting,
    navigate: navigation.navigate,
    showProfile: tab.showProfile,
  });

  return {
    ...devices,
    toGatewayConfiguration,
    offerGatewaySetting,

    showModalMeshClaim(): void {
      const {mesh} = openNetwork(getState());
      // A missing mesh is explained to the user, while one that refuses edits leaves the dialog
      // closed without a word.
      if (!mesh) say('PleaseAddMeshFirst');
      else if (!refusesEdits(mesh, view().isCloudLogin)) open({kind: 'claim'});
    },
    claimToQrCode(): void {
      // The dialog goes first, so that it does not lie over the page that opens.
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
      // Remembers the very object that this call opened, to recognise it later by identity.
      let dialog: TabDialog | undefined;
      // The device is looked for while the server is asked.
      const mac = await readCode(code, (meant) => {
        dialog = {kind: 'qrClaim', mac: meant};
        open(dialog);
      });
      // Closes only its own dialog. If a second code has opened another meanwhile, the first ends
      // without a MAC, but before is then a different object and stays, even with the same mac in
      // it.
      if (!mac) open((before) => (before === dialog ? undefined : before));
    },
    takeSearchCode(code: string): void {
      // Searches for the MAC that was read from the code, not for the code as scanned:
      // A4C138001010 becomes A4:C1:38:00:10:10.
      const mac = macOfDeviceCode(code);
      if (mac) tab.search(mac);
      else say('InvalidQRCode');
    },
  };
}
