import {useEffect} from 'react';
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';

const areDue = ({device}: RootState): boolean =>
  device.connected &&
  !device.meshConfiging &&
  !!currentMesh(device)?.b_screen_groups.some(({joining, leaving}) => joining?.length || leaving?.length);

/** Lamps may have been told of a group when the app ended, before its record knew. */
export function useUnfinishedChanges(): void {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const isDue = useSelector(areDue);
  useEffect(() => {
    // Few starts need it. It comes with the pages of devices: what two scripts share, the first load would carry.
    if (isDue) void import('../../deviceScreens').then(({finishChanges}) => finishChanges({getState, actions}));
  }, [isDue, getState, actions]);
}
