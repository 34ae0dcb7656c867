// The three answers from which the phone's records are made anew. Each promise ends when the store has taken them over.
// `isUnasked`: no user waits for them, and none is told that they could not be had. `after`: what the store takes over first.

import type {Actions} from '../../../cloud/actions';
import type {GroupList} from '../../../store/carried';
import {outcome} from '../../../store/outcome';

export const readNetworks = ({updateDevices}: Actions, isUnasked?: boolean) => outcome(updateDevices, {isUnasked});

export const readNetwork = (
  {getDevConfig}: Actions,
  meshCloudId: number,
  isUnasked?: boolean,
  after?: Promise<unknown>,
) => outcome(getDevConfig, {meshCloudId, isUnasked, after});

/** All groups, whatever is searched for: the store drops those that the answer lacks. */
export const readGroups = (
  {updateDisGroup}: Actions,
  isUnasked?: boolean,
  known: {answer?: Promise<GroupList>; after?: Promise<unknown>} = {},
) => new Promise<GroupList>((resolve, reject) => updateDisGroup({isUnasked, ...known}, resolve, reject));
