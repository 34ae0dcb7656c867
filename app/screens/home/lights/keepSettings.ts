import type {Actions} from '../../../cloud/actions';
import {VorentaController} from '../../../cloud/vorenta';
import {goesByCloud, ifServerTakesTransitions} from '../../../cloud/vorenta/roadChoice';
import type {MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {cancelPending} from '../../../store/device/debounce';
import {say} from '../../../utils/say';
import type {HomeState} from '../shared/homeState';
import {whyRefused} from '../shared/whyRefused';

const MOST_MS = 9000;

const reasons = {
  timeout: 'InquireDeviceOnServerTimeout',
  forbidden: 'InquireDeviceApiOnServerIsNotSupported',
  other: 'UpdateLightOnServerFailed',
};

/** Makes how the light is set now its configuration. */
export async function keepSettings(
  actions: Actions,
  {isCloudCtrl, isCloudLogin, meshOnline}: HomeState,
  node: MeshNode,
): Promise<true | string> {
  const online = meshOnline.find(({macAddress}) => macAddress === node.m);
  const update = {
    lightId: node.id,
    chnCfg: {chn: node.cl, chnMaxLimit: node.cm, chnSumLimit: node.cs},
    level: node.l,
    ...(online && {onOff: !!online.isOn}),
    transitionTime: ifServerTakesTransitions(node.d),
    msTimeout: MOST_MS,
  };
  if (goesByCloud({isCloudCtrl}, node)) {
    // An older answer that still waits would undo this one.
    cancelPending(config.ctrlLightTimer, Number(node.id));
    try {
      await VorentaController.fetchPutUpdateNode(update);
    } catch (failure) {
      const text = whyRefused(failure, reasons);
      say(text, {isError: true, about: node.n});
      return text;
    }
  } else if (isCloudLogin && node.id) {
    // The phone is right about lamps that it controls itself, whatever the server makes of it.
    VorentaController.fetchPutUpdateNode(update).catch(() => undefined);
  }
  actions.saveMeshNode(node);
  return true;
}
