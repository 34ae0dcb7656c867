/*
 * Hands a page its node list once there is a connected driver, and ties scanning to the page's
 * focus. The list component reports itself through `refThis`; from there it moves into state, so
 * that its claiming flag can be subscribed to and `claim` works on the same instance.
 */
import {useFocusEffect} from '@react-navigation/native';
import {useCallback, useEffect, useLayoutEffect, useRef, useState, useSyncExternalStore} from 'react';
import {useSelector} from 'react-redux';
import {keepSearching, meshServices} from '../../../mesh/nearby';
import {bleCentral} from '../../../platform/bleCentral';
import type {RootState} from '../../../store/rootReducer';
import type {MeshNodeListInstance} from '../list/types';
import {claimTicked} from './claimTicked';
import {useClaimContext} from './useClaimContext';

const nothing = () => () => undefined;

/** The list of devices in reach on a page that claims them. It looks for them whenever the page comes into sight. */
export function useUnclaimedList() {
  const context = useClaimContext();
  const hasDriver = useSelector(({device}: RootState) => !!device.meshModule && device.meshModuleServiceConnected);
  const made = useRef<MeshNodeListInstance>(undefined);
  const [list, setList] = useState<MeshNodeListInstance>();
  // Only a state change renders the page again; the ref alone would leave `list` undefined.
  useLayoutEffect(() => setList(hasDriver ? made.current : undefined), [hasDriver]);
  const isClaiming = useSyncExternalStore(list?.subscribe ?? nothing, () => !!list?.configing);
  // A new list gives a new callback, so the focus effect below runs again and scans with it.
  const refresh = useCallback(() => void list?.refreshMeshNodes(), [list]);
  useFocusEffect(refresh);
  useEffect(() => keepSearching(bleCentral, meshServices), []);

  return {
    /** Without it there is no list either. */
    hasDriver,
    list,
    isClaiming,
    refresh,
    claim: () => list && void claimTicked(list, context),
    refThis(instance: MeshNodeListInstance): void {
      made.current = instance;
    },
  };
}
