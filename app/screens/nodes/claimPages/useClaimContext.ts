import {useMemo} from 'react';
import {useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {VorentaController} from '../../../cloud/vorenta';
import type {ClaimContext} from '../../../mesh/claims/context';
import {viewOf} from '../../../mesh/runtime/view';
import type {RootState} from '../../../store/rootReducer';

/** What claims have around them, the same for as long as the page is open. */
export function useClaimContext(): ClaimContext {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  return useMemo(() => ({view: () => viewOf(getState()), actions, controller: VorentaController}), [getState, actions]);
}
