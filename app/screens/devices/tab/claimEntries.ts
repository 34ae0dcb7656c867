// What the tab makes of a scanned code.

import type {NetworkContext} from '../../../cloud/networks/context';
import {toasts} from '../../../platform/toasts';
import {readClaimCode} from '../../../runtime/claims/claimCode';
import {validMeshes} from '../../../store/device/meshes';
import {viewOf} from '../../../store/view';
import {say} from '../../../utils/say';

/** What an earlier code was refused for is gone. Gives the MAC of the device to claim; of two codes read one soon after the other, the second counts. */
export function createCodeReader({getState}: Pick<NetworkContext, 'getState'>) {
  let latest = 0;
  return async (code: string, meant: (mac: string) => void): Promise<string | undefined> => {
    const own = ++latest;
    toasts.hide();
    const {device, isCloudLogin} = viewOf(getState());
    const meshs = validMeshes(device.ndata, {...device, isCloudLogin});
    const context = {view: () => viewOf(getState())};
    const outcome = await readClaimCode(context, {code, meshs, meant});
    if (own !== latest) return undefined;
    if ('mac' in outcome) return outcome.mac;
    const {text, ms, isError} = outcome;
    say(text, {ms, isError, stays: ms === undefined});
    return undefined;
  };
}
