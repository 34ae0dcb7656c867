import {useEffect, useRef, useState} from 'react';
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {config} from '../../../configs/config';
import {isVorenta} from '../../../configs/project';
import {device} from '../../../platform/device';
import {useAgain} from '../../../shell/useAgain';
import {cloudFlags} from '../../../store/cloudFlags';
import {isBeingRead, openNetwork} from '../../../store/openNetwork';
import type {RootState} from '../../../store/rootReducer';
import {type AppEvents, eventEmitter} from '../../../utils/eventEmitter';
import {createCatchUp, PAUSE_MS} from './catchUp';
import {createCloudData, firstCloudData} from './cloudData';

/** The opening page comes first. */
const IDLE = {timeout: 500};

/** The server has yet to tell of the network that is open, wherever that was chosen, and nobody is asking. */
function isOpenOwed(state: RootState): boolean {
  const {mesh, knowledge} = openNetwork(state);
  if (!cloudFlags(state).isCloudLogin || (mesh && isBeingRead(state, mesh))) return false;
  return knowledge === 'old' || knowledge === 'unread';
}

/**
 * Reads the server when the home opens, when the app comes back, and when reports are not enough; `onReturn` is told then. What
 * it did not get it asks for until it does.
 */
export function useCloudData(onReturn?: () => void) {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const [data, show] = useState(() => firstCloudData(getState()));
  const [source] = useState(() => createCloudData({getState, actions, show}));
  const token = useSelector(({user}: RootState) => user.secret?.token);
  const readWith = useRef(token);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the home lives as long as the login
  useEffect(() => {
    if (!cloudFlags(getState()).isCloudLogin) {
      actions.saveGotDataFromServer(true);
      return;
    }
    if (!config.apiVersion) {
      actions.getServerCfg({serverAddr: config.domain, rejected: actions.getServerCfgFailDefault});
    }
    if (isVorenta()) void source.findAreas();
    const waiting = requestIdleCallback(() => void source.refresh(), IDLE);
    const catchUp = createCatchUp(() => {
      onReturn?.();
      void source.readAgain();
    });
    let wasAway = false;
    const end = device.onAppState((state) => {
      if (state === 'background') wasAway = true;
      if (state !== 'active' || !wasAway) return;
      wasAway = false;
      catchUp.now();
    });
    const missed = ({toleratedMs}: AppEvents['ReportsMissed']) => catchUp.missed(toleratedMs);
    eventEmitter.on('ReportsMissed', missed);
    return () => {
      cancelIdleCallback(waiting);
      end();
      catchUp.end();
      eventEmitter.off('ReportsMissed', missed);
    };
  }, []);

  // The user has logged in again where the login had expired.
  useEffect(() => {
    if (token === readWith.current) return;
    readWith.current = token;
    void source.refresh();
  }, [token, source]);

  const isNetworkOwed = useSelector(isOpenOwed);
  const isDear = data.hasNetwork && !isNetworkOwed;
  const isOwed = isNetworkOwed || data.hasFailed;
  useAgain(isOwed && !data.isRunning, () => void source.readAgain(), isDear ? PAUSE_MS : undefined);

  return {
    ...data,
    refresh: () => void source.refresh(),
  };
}
