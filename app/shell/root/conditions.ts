import {config} from '../../configs/config';
import {cloudFlags} from '../../store/cloudFlags';
import type {RootState} from '../../store/rootReducer';

type NavigatorMode = 'Blank' | 'Auth' | 'App';

/** What to show: nothing while the stored state is unknown, the start pages without a login, the home with one. */
export function navigatorMode({device, user}: Pick<RootState, 'device' | 'user'>, ipfsBackend: boolean): NavigatorMode {
  // Peers know no login: who holds the key of the first mesh is in.
  const [isKnown, isIn] = ipfsBackend
    ? [device.gotReducerFromAsyncStorage, device.ndata[0]?.c_client_config?.user_mesh_pwd]
    : [user.gotReducerFromAsyncStorage, user.secret];
  return isKnown ? (isIn ? 'App' : 'Auth') : 'Blank';
}

/** Nobody is at home on the start pages: the phone needs no lamp, and leaves them to others. */
export const hasNetworkInUse = ({user}: Pick<RootState, 'user'>, ipfsBackend: boolean): boolean =>
  ipfsBackend || !!user.secret;

/** Whether the server's reports are wanted: they tell of lamps that it controls, in the projects of this account. */
export function wantsPush(state: Pick<RootState, 'device' | 'user' | 'localPersistence'>): boolean {
  const {gotDataFromServer, pids} = state.device;
  return (
    gotDataFromServer &&
    config.isWebsocketClientEnabled &&
    !!state.user.secret &&
    cloudFlags(state).isCloudCtrl &&
    pids.length > 0
  );
}
