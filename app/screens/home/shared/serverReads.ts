// The three answers from which the phone's records are made anew. Each promise ends when the store has taken them over.

import type {Actions} from '../../../cloud/actions';
import type {GroupList} from '../../../store/carried';
import {outcome} from '../../../store/outcome';

export const readNetworks = ({updateDevices}: Actions) => outcome(updateDevices, {});

export const readNetwork = ({getDevConfig}: Actions, meshCloudId: number) => outcome(getDevConfig, {meshCloudId});

/** All groups, whatever is searched for: the store drops those that the answer lacks. */
export const readGroups = ({updateDisGroup}: Actions) =>
  new Promise<GroupList>((resolve, reject) => updateDisGroup({}, resolve, reject));
