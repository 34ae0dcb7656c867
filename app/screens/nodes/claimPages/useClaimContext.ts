import {useMemo} from 'react';
import {useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import type {ClaimContext} from '../../../runtime/claims/context';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';

/** What claims have around them, the same for as long as the page is open. */
export function useClaimContext(): ClaimContext {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  return useMemo(() => ({view: () => viewOf(getState()), actions}), [getState, actions]);
}
