import {VorentaController} from '../../../cloud/vorenta';
import {goesByCloud} from '../../../cloud/vorenta/roadChoice';
import {checkNodeIsLight} from '../../../common/nodeKinds';
import type {MeshNode} from '../../../common/records';
import {say} from '../../../utils/say';
import {homeState} from '../shared/homeState';
import {whyRefused} from '../shared/whyRefused';
import type {LightsContext} from './commands';

const MOST_MS = 9000;

/** Tells whether the light has the name now; if not, the user has read why. */
export async function rename(context: LightsContext, light: MeshNode, typed: string): Promise<boolean> {
  const {getState, actions, mirror} = context;
  const {meshFetched, isCloudCtrl, isCloudLogin} = homeState(getState());
  const name = typed.trim();
  if (name === light.n) return true;
  const others = meshFetched.filter((node) => checkNodeIsLight({node}) && node.m !== light.m);
  const refusal = !name ? 'DeviceNameNotEmpty' : others.some(({n}) => n === name) ? 'DeviceNameExisted' : undefined;
  if (refusal) {
    say(refusal);
    return false;
  }
  const request = {lightId: light.id, name, msTimeout: MOST_MS};
  if (goesByCloud({isCloudCtrl}, light)) {
    try {
      await VorentaController.fetchPutUpdateNode(request);
    } catch (failure) {
      const reasons = {
        timeout: 'InquireDeviceOnServerTimeout',
        forbidden: 'InquireDeviceApiOnServerIsNotSupported',
        other: 'UpdateLightOnServerFailed',
      };
      say(whyRefused(failure, reasons), {isError: true, about: light.n});
      return false;
    }
  } else if (isCloudLogin && light.id) {
    VorentaController.fetchPutUpdateNode(request).catch(() => undefined);
  }
  actions.saveMeshNode({m: light.m, n: name});
  mirror({...light, n: name});
  return true;
}
