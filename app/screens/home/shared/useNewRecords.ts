import {useEffect} from 'react';
import {useSelector, useStore} from 'react-redux';
import {cloudFlags} from '../../../store/cloudFlags';
import type {RootState} from '../../../store/rootReducer';
import type {Wishes} from './wishes';

/**
 * A failure stands until something newer is known. Over the server that is another record of the lamp or group. What has
 * failed for want of a link into the mesh can be tried again once there is one.
 */
export function useNewRecords<W extends object>({follow, forgetFailures}: Wishes<W>): void {
  const {subscribe} = useStore<RootState>();
  useEffect(() => subscribe(follow), [subscribe, follow]);
  const isLinked = useSelector((state: RootState) => state.device.connected && !cloudFlags(state).isCloudCtrl);
  useEffect(() => {
    if (isLinked) forgetFailures();
  }, [isLinked, forgetFailures]);
}
