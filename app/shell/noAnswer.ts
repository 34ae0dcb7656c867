/*
 * Chooses the words and the one button for a page that lacks the server's data. The cases are
 * tried in order: no cloud login, then an expired one, then a server that does not answer. Only
 * the last uses the caller's `onRefresh` and `busy`.
 */
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../cloud/actions';
import {t} from '../configs/t';
import {cloudFlags} from '../store/cloudFlags';
import {isLoginExpired} from '../store/openNetwork';
import type {RootState} from '../store/rootReducer';
import {eventEmitter} from '../utils/eventEmitter';
import {leave} from './endLogin';

interface NoAnswer {
  title: string;
  text?: string;
  button: {label: string; onPress(): void; busy?: boolean};
}

/** Why the phone does not have what the server knows, and what helps. */
export function useNoAnswer(onRefresh: () => void, busy?: boolean): NoAnswer {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const isExpired = useSelector(isLoginExpired);
  const isCloudLogin = useSelector((state: RootState) => cloudFlags(state).isCloudLogin);
  if (!isCloudLogin) {
    // The state is read at the press, not at the drawing, so `leave` decides by the login and mesh
    // of that moment.
    return {
      title: t('NetworkNotFetched'),
      text: t('GetNetworkFromServerOrShare'),
      button: {label: t('Login'), onPress: () => leave(getState(), actions)},
    };
  }
  return isExpired
    ? {
        title: t('LoginExpiredPleaseLoginAgain'),
        button: {label: t('Login'), onPress: () => eventEmitter.emit('LoginWanted', undefined)},
      }
    : {
        title: t('NetworkLinkError'),
        text: t('ServerSilentTryingAgain'),
        button: {label: t('Refresh'), onPress: onRefresh, busy},
      };
}
