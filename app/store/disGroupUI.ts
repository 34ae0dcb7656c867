import {type Action, isStartOrFailure, isStartPhase} from './action';
import {pendingCases, slice} from './slice';

const defaults = () => ({
  pullRefreshPending: false,
  reachedEndPending: false,
  perpage: 20,
  /** the next one to ask for */
  page: 1,
  /** counts completed refreshes */
  flag: 0,
  createDisGroupPending: false,
  modifyDisGroupNamePending: false,
  deleteDisGroupPending: false,
  addScreenToGroupPending: false,
  pullRefreshPendingGroupScreen: false,
  reachedEndPendingGroupScreen: false,
  pageGroupScreen: 1,
  flagGroupScreen: 0,
});

export type DisGroupUIState = ReturnType<typeof defaults>;

const completed = (action: Action) => (isStartOrFailure(action) ? 0 : 1);

export const disGroupUIReducer = slice<DisGroupUIState>(defaults, {
  ...pendingCases<DisGroupUIState>({DELETE_DISGROUP: 'deleteDisGroupPending'}),
  UPDATE_MY_DISGROUP: (state, action) => ({
    ...state,
    pullRefreshPending: isStartPhase(action),
    page: 1,
    flag: state.flag + completed(action),
  }),
  GET_MY_DISGROUP: (state, action) => ({
    ...state,
    reachedEndPending: isStartPhase(action),
    page: state.page + completed(action),
  }),
  UPDATA_GROUP_SCREEN: (state, action) => ({
    ...state,
    pullRefreshPendingGroupScreen: isStartPhase(action),
    pageGroupScreen: 1,
    flagGroupScreen: state.flagGroupScreen + completed(action),
  }),
  GET_GROUP_SCREEN: (state, action) => ({
    ...state,
    reachedEndPendingGroupScreen: isStartPhase(action),
    pageGroupScreen: state.pageGroupScreen + completed(action),
  }),
  LOGOUT: defaults,
});
