/*
 * Tracks which requests about groups are running and how far two paged lists, groups and screens,
 * have been read; a logout sets everything back to the defaults.
 */
import {pagedCases, pendingCases, slice} from './slice';

/**
 * The fields ending in `GroupScreen` belong to the second list, which has its own page and flag;
 * `perpage` exists once.
 */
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

type DisGroupUIState = ReturnType<typeof defaults>;

export const disGroupUIReducer = slice<DisGroupUIState>(defaults, {
  ...pendingCases<DisGroupUIState>({DELETE_DISGROUP: 'deleteDisGroupPending'}),
  ...pagedCases<DisGroupUIState>('UPDATE_MY_DISGROUP', 'GET_MY_DISGROUP'),
  ...pagedCases<DisGroupUIState>('UPDATA_GROUP_SCREEN', 'GET_GROUP_SCREEN', 'GroupScreen'),
  LOGOUT: defaults,
});
