import {VorentaController} from '../../../cloud/vorenta';
import {goesByCloud} from '../../../cloud/vorenta/roadChoice';
import type {MeshNode} from '../../../common/records';
import {say} from '../../../utils/say';
import type {HomeState} from '../shared/homeState';
import {whyRefused} from '../shared/whyRefused';

const MOST_MS = 9000;

const reasons = {
  timeout: 'InquireDeviceOnServerTimeout',
  other: 'UpdateLightOnServerFailed',
};

type Changes = Omit<Parameters<typeof VorentaController.fetchPutUpdateNode>[0], 'lightId' | 'msTimeout'>;

/** Gives true where the phone may note the same, or why not, which the user has then read. */
export async function updateOnServer(
  {isCloudCtrl, isCloudLogin}: HomeState,
  light: MeshNode,
  changes: Changes,
): Promise<true | string> {
  const update = () => VorentaController.fetchPutUpdateNode({lightId: light.id, ...changes, msTimeout: MOST_MS});
  if (!goesByCloud({isCloudCtrl}, light)) {
    // The phone is right about lamps that it controls itself, whatever the server makes of it.
    if (isCloudLogin && light.id) update().catch(() => undefined);
    return true;
  }
  try {
    await update();
    return true;
  } catch (failure) {
    const text = whyRefused(failure, reasons);
    say(text, {isError: true, about: light.n});
    return text;
  }
}
