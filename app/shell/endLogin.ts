import type {Actions} from '../cloud/actions';
import {config} from '../configs/config';
import {currentMesh} from '../store/device/meshes';
import type {RootState} from '../store/rootReducer';

/** The phone is logged out at once; the server hears of it when it can. The navigators then show the start screen. */
export function endLogin(actions: Actions): void {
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
  if (user.secret.localControl !== true || currentMesh(device)?.cloudId) endLogin(actions);
  else
    confirm(() => {
      actions.saveLogin(null);
      actions.saveGotDataFromServer(false);
    });
}
