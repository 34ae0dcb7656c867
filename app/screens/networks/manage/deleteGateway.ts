import type {NetworkContext} from '../../../cloud/networks/context';
import {VorentaController} from '../../../cloud/vorenta';
import {forgetNode} from '../../../cloud/vorenta/removal';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {alerts} from '../../../platform/alerts';
import {outcome} from '../../../store/outcome';
import {failureText, serverFailure} from '../../../store/serverFailure';
import {viewOf} from '../../../store/view';
import {say} from '../../../utils/say';

const TOLD_MS = 5000;

/** Forgets a gateway of the current mesh without a word to it. If the server keeps it, so does the phone. */
export function deleteGateway({getState, actions}: NetworkContext, gateway: MeshNode) {
  const {mesh, isCloudLogin} = viewOf(getState());
  const cloudId = mesh?.cloudId;
  if (!isCloudLogin && cloudId) return say('DeletingThisDeviceNeedLoginFirst');

  /** It may know a gateway by its serial number alone, or not at all. */
  async function tellServer(networkId: number): Promise<void> {
    if (gateway.id) {
      await VorentaController.fetchDelNodes({networkId, nodeType: 'gateway', nodes: [gateway]});
    } else if (gateway.sn) {
      // A server that does not answer may know it well.
      const isUnknown = (failure: unknown) => serverFailure(failure).status === 404;
      await outcome(actions.delGateway, {gatewaySN: gateway.sn, isCloud: true}).catch((failure) => {
        if (!isUnknown(failure)) throw failure;
      });
    }
  }

  async function remove(): Promise<void> {
    say('DeletingGateway', {ms: TOLD_MS});
    try {
      if (cloudId) await tellServer(cloudId);
    } catch (failure) {
      const why = failureText(failure, {
        timeout: 'InquireGatewayOnServerTimeout',
        other: 'DeleteGatewayOnServerFailed',
      });
      return say(why, {isError: true});
    }
    const {meshModule} = viewOf(getState()).device;
    await forgetNode({actions, meshModule}, gateway, {isToLeave: false, isCloudLogin: true});
    say('Success');
    const {nodesFetched, device} = viewOf(getState());
    // The runtime connects again, with the mesh as it is now.
    if (nodesFetched.length) device.meshModule?.idleMode({disconnect: true});
  }

  const warning = 'ForceDeleteDeviceInfoWithoutUnbindAndIfYouStillKeepPowerSupplyTheBluetoothConnectionWillBeUnstable';
  alerts.alert(t('Remind'), t(warning), [
    {text: t('Cancel'), style: 'cancel'},
    {text: t('Confirm'), onPress: () => void remove()},
  ]);
}
