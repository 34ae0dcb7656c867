import {useEffect} from 'react';
import {useSelector} from 'react-redux';
import {cloudFlags} from '../../../store/cloudFlags';
import type {RootState} from '../../../store/rootReducer';
import type {Wishes} from './wishes';

/** What failed for want of a link into the mesh can be tried again once there is one, and no row says otherwise. */
export function useNewLink<W extends object>({forgetFailures}: Wishes<W>): void {
  const isLinked = useSelector((state: RootState) => state.device.connected && !cloudFlags(state).isCloudCtrl);
  useEffect(() => {
    if (isLinked) forgetFailures();
  }, [isLinked, forgetFailures]);
}
