import type {Actions} from '../cloud/actions';
import {config} from '../configs/config';
import {freeNetwork, isNetworkHeld} from '../mesh/holdRadio';
import {toasts} from '../platform/toasts';
import {currentMesh} from '../store/device/meshes';
import type {RootState} from '../store/rootReducer';
import {say} from '../utils/say';

/** A device that is joining or leaving comes through first: without the login the server would never hear of it. */
async function endWork(actions: Actions): Promise<void> {
  say('Logging', {isModal: true, stays: true});
  await freeNetwork(actions);
  toasts.hide();
}

/** The phone is logged out at once; the server hears of it when it can. The navigators then show the start screen. */
export async function endLogin(actions: Actions): Promise<void> {
  if (isNetworkHeld(actions)) await endWork(actions);
  actions.logout();
  if (config.token) actions.logoutBackend({});
  actions.saveGotDataFromServer(false);
}

/** Leaves the account or local control; `confirm` is asked first where all the user's data lies on this phone alone. */
export function leave(
  {user, device}: Pick<RootState, 'user' | 'device'>,
  actions: Actions,
  confirm = (goOn: () => void) => goOn(),
): void {
  if (!user.secret) return;
  if (user.secret.localControl !== true || currentMesh(device)?.cloudId) void endLogin(actions);
  else
    confirm(async () => {
      if (isNetworkHeld(actions)) await endWork(actions);
      actions.saveLogin(null);
      actions.saveGotDataFromServer(false);
    });
}
