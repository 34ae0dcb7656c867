// The three answers from which the phone's records are made anew. Each promise ends when the store has taken them over.
// `isUnasked`: no user waits for them, and none is told that they could not be had.

import type {Actions} from '../../../cloud/actions';
import type {GroupList} from '../../../store/carried';
import {outcome} from '../../../store/outcome';

export const readNetworks = ({updateDevices}: Actions, isUnasked?: boolean) => outcome(updateDevices, {isUnasked});

export const readNetwork = ({getDevConfig}: Actions, meshCloudId: number, isUnasked?: boolean) =>
  outcome(getDevConfig, {meshCloudId, isUnasked});

/** All groups, whatever is searched for: the store drops those that the answer lacks. */
export const readGroups = ({updateDisGroup}: Actions, isUnasked?: boolean) =>
  new Promise<GroupList>((resolve, reject) => updateDisGroup({isUnasked}, resolve, reject));
