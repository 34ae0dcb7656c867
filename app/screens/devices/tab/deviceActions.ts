// What can be done with one device of the list, or with those that are ticked.

import type {NetworkContext} from '../../../cloud/networks/context';
import {VorentaController} from '../../../cloud/vorenta';
import {editProfile, type ProfileToEdit} from '../../../cloud/vorenta/editProfile';
import type {MeshModule} from '../../../common/meshModule';
import {checkNodeIsGateway, checkNodeIsLightString, denyBlink, getModelIdStringType} from '../../../common/nodeKinds';
import {refusesEdits} from '../../../common/readOnlyMesh';
import type {MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {alerts} from '../../../platform/alerts';
import {untilDriver} from '../../../runtime/untilDriver';
import {currentNetwork} from '../../../store/device/meshes';
import {leavingIn, withoutRemovals, withRemovals} from '../../../store/device/removals';
import {viewOf} from '../../../store/view';
import {say} from '../../../utils/say';
import {someNames} from '../../../utils/texts';
import {type DeviceState, stateOf} from './deviceList';

interface DeviceContext extends NetworkContext {
  navigate(route: string, parameters: object): void;
  /** opens the settings of a gateway */
  toGatewayConfiguration(mac: string): void;
  /** offers the settings of a gateway that has just been claimed */
  offerGatewaySetting(mac: string): void;
  showProfile(request: ProfileToEdit): void;
}

const LONGER_MS = 3000;
const SHORT_MS = 1000;

const stateTexts: Record<Exclude<DeviceState, 'silent'>, () => string> = {
  toConfigure: () => `${t('PleaseConfigureThisFlexModuleFirstOnTheWebpage')}: ${config.domain}`,
  fault: () => t('DeviceFailure'),
  online: () => t('CurrentDeviceIsOnline'),
  offline: () => t('CurrentDeviceIsOfflineIfItCanNotBeOnlineIn15SecondsPleaseCheckThePowerSupplyOrClaimItAgain'),
};

export function createDeviceActions(context: DeviceContext) {
  const {getState, actions, navigate} = context;
  /** As it stands now: rows are drawn less often than the link comes and goes. */
  const road = () => {
    const {device, isCloudCtrl} = viewOf(getState());
    const {connected, meshOnline, meshModule} = device;
    return {actions, connected, meshOnline, meshModule: meshModule as MeshModule, isCloudCtrl};
  };

  const toDeviceInfo = (node: MeshNode) =>
    navigate('VorentaDeviceInfo', {gatewayMac: node.m, deviceMac: node.m, type: getModelIdStringType({node})});

  /** The runtime does it, and tells how it has ended. */
  const remove = (nodes: readonly MeshNode[]) => actions.saveRemovals(withRemovals(getState().device, nodes));

  /** They are leaving already, which may take minutes. The one in hand may be gone. */
  function offerToKeep(leaving: readonly MeshNode[]) {
    alerts.alert(t('Remind'), `${someNames(leaving)}\n\n${t('Removing')}`, [
      {
        text: t('DoNotDelete'),
        onPress: () => actions.saveRemovals(withoutRemovals(getState().device, leaving)),
      },
      {text: t('OK'), style: 'cancel'},
    ]);
  }

  /** Asks first: a device that keeps its power after a failed removal disturbs the others. */
  function askToRemove(chosen: readonly MeshNode[]) {
    const network = currentNetwork(getState().device);
    // The server may close the network that is open, and the devices of another one are not meant.
    const isStillOpen = () => currentNetwork(getState().device) === network;
    if (!chosen.length) return say('SelectAOrMore');
    const {mesh, isCloudLogin} = viewOf(getState());
    if (refusesEdits(mesh, isCloudLogin)) return;
    const leaving = leavingIn(mesh, getState().device.removals);
    const nodes = chosen.filter(({m}) => !leaving.has(m));
    if (!nodes.length) return offerToKeep(chosen);
    const why = t(
      'IfYouChooseToDeleteADevicePleaseEnsureYouDisconnectPowerSupplyOfItAfterDeletionFailureToDoSoMayResultInUnstableBluetoothConnectivityForOtherDevices',
    );
    alerts.alert(t('Remind'), `${someNames(nodes)}\n\n${why}`, [
      {text: t('Cancel'), style: 'cancel'},
      {text: t('Delete'), onPress: () => (isStillOpen() ? remove(nodes) : say('RemoveFailed', {isError: true}))},
    ]);
  }

  return {
    toDeviceInfo,
    askToRemove,
    removeOne: (node: MeshNode) => askToRemove([node]),

    blink(node: MeshNode) {
      if (checkNodeIsGateway({node})) return toDeviceInfo(node);
      const isLightString = checkNodeIsLightString({node});
      if (denyBlink({node}) && !isLightString) {
        return say('ThisLightDoesNotSupportBlink', {isError: true, ms: LONGER_MS});
      }
      say('LightWillBlink', {ms: SHORT_MS});
      void untilDriver(getState).then(() => {
        // Light strings have a message of their own for it.
        if (isLightString) road().meshModule.remind({meshAddress: node.a});
        else void VorentaController.blink({...road(), node});
      });
    },

    /** Says what the status dot means, and what to do about it. */
    dotHelp(node: MeshNode): void {
      const entry = road().meshOnline.find(({macAddress}) => macAddress === node.m);
      const state = stateOf(node, entry);
      if (state === 'silent') context.offerGatewaySetting(node.m);
      else alerts.alert(t('Remind'), stateTexts[state]());
    },

    showEditProfileModal(node: MeshNode): void {
      const kind = getModelIdStringType({node});
      if (kind === 'gateway') context.toGatewayConfiguration(node.m);
      else if (kind === 'light') void editProfile({getState, actions, node}, context.showProfile);
    },
  };
}
