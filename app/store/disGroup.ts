/*
 * Keeps the server's groups and the screens of a group as lists that grow page by page. The
 * `UPDATE_MY_DISGROUP` and `UPDATA_GROUP_SCREEN` results replace a list, the two `GET_` results
 * append to it.
 */
import type {PayloadOf} from './carried';
import {asRecord, asRecords} from './device/input';
import {sliceOfResults} from './slice';

const defaults = () => ({
  count: 0,
  disGroupsCount: 0,
  groupScreenCount: 0,
  /** the server's groups */
  disGroups: [] as object[],
  groupScreen: [] as object[],
});

type DisGroupState = ReturnType<typeof defaults>;

const groupsOf = (payload: PayloadOf<'GET_MY_DISGROUP'> | undefined) => asRecords(payload?.data?.groups);

const screensOf = (payload: PayloadOf<'GET_GROUP_SCREEN'> | undefined) => {
  const {count, screens} = asRecord(payload);
  // A count that is missing or not a number becomes 0, and the text "12" becomes 12.
  return {groupScreenCount: Number(count) || 0, screens: asRecords(screens)};
};

export const disGroupReducer = sliceOfResults<DisGroupState>(defaults, {
  UPDATE_MY_DISGROUP: (state, {payload}) => {
    // A refresh that failed leaves the old list and its count standing.
    if (!payload?.success) return state;
    const disGroups = groupsOf(payload);
    return {...state, disGroups, disGroupsCount: disGroups.length};
  },
  GET_MY_DISGROUP: (state, {payload}) => ({...state, disGroups: [...state.disGroups, ...groupsOf(payload)]}),
  UPDATA_GROUP_SCREEN: (state, {payload}) => {
    const {groupScreenCount, screens} = screensOf(payload);
    return {...state, groupScreenCount, groupScreen: screens};
  },
  // The count is replaced, not summed: 20 screens held and an answer with 5 more and count 25 give
  // 25 screens and count 25.
  GET_GROUP_SCREEN: (state, {payload}) => {
    const {groupScreenCount, screens} = screensOf(payload);
    return {...state, groupScreenCount, groupScreen: [...state.groupScreen, ...screens]};
  },
});
