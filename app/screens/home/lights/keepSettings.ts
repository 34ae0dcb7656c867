import {failureText, VorentaController} from '../../../cloud/vorenta';
import {goesByCloud, ifServerTakesTransitions} from '../../../cloud/vorenta/roadChoice';
import {type LightState, nodeWith} from '../../../common/lightState';
import type {MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {cancelPending} from '../../../store/device/debounce';
import {asRecord} from '../../../store/device/input';
import {say} from '../../../utils/say';
import {homeState} from '../shared/homeState';
import type {LightsContext} from './control';

const MOST_MS = 9000;

function sayWhy(failure: unknown, about: string): void {
  const {status} = asRecord<{status: number}>(failure);
  const text = failureText(failure, {
    timeout: 'InquireDeviceOnServerTimeout',
    forbidden: 'InquireDeviceApiOnServerIsNotSupported',
    other: 'UpdateLightOnServerFailed',
  });
  say(status && status !== 403 ? `${text} ${status}` : text, {isError: true, about});
}

/** Makes what was set in the dialog the configuration of the light, after all its commands have been answered. */
export async function keepSettings(
  {getState, actions, wishes, find, mirror}: LightsContext,
  mac: string,
  transitionMs: LightState['transitionMs'],
): Promise<void> {
  await wishes.finish(mac);
  const light = find(mac);
  if (!light) return;
  const node: MeshNode = nodeWith(light, {...wishes.of(mac)?.asked, transitionMs});
  const {isCloudCtrl, isCloudLogin, meshOnline} = homeState(getState());
  const online = meshOnline.find(({macAddress}) => macAddress === mac);
  const update = {
    lightId: node.id,
    chnCfg: {chn: node.cl, chnMaxLimit: node.cm, chnSumLimit: node.cs},
    level: node.l,
    ...(online && {onOff: !!online.isOn}),
    transitionTime: ifServerTakesTransitions(transitionMs),
    msTimeout: MOST_MS,
  };
  const keepHere = () => {
    actions.saveMeshNode(node);
    mirror(node);
  };
  if (!goesByCloud({isCloudCtrl}, node)) {
    keepHere();
    // The phone is right about lamps that it controls itself, whatever the server makes of it.
    if (isCloudLogin && node.id) VorentaController.fetchPutUpdateNode(update).catch(() => undefined);
    return;
  }
  // An older answer that still waits would undo this one.
  cancelPending(config.ctrlLightTimer, Number(node.id));
  await VorentaController.fetchPutUpdateNode(update).then(keepHere, (failure) => sayWhy(failure, node.n));
}
