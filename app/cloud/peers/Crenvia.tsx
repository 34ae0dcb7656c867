import {useEffect} from 'react';
import {useStore} from 'react-redux';
import type {RootState} from '../../store/rootReducer';
import {useActions} from '../actions';
import {startPeersService} from './service';

/** The service of the peer-to-peer editions, for as long as it is mounted. It shows nothing. */
export const Crenvia = () => {
  const store = useStore<RootState>();
  const actions = useActions();
  useEffect(() => startPeersService(store, actions), [store, actions]);
  return null;
};
