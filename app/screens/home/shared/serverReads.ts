// The three answers from which the phone's records are made anew. Each promise ends when the store has taken them over.

import type {Actions} from '../../../cloud/actions';
import type {GroupListAnswer} from '../../../cloud/services/groupService';
import {config} from '../../../configs/config';
import {outcome} from '../../../store/outcome';

/** Records may still be those of the login before this one. */
const previousLogin = () => {
  const {oldAppServerAddr, oldAppLoginName} = config;
  return {oldAppServerAddr, oldAppLoginName};
};

export const readNetworks = ({updateDevices}: Actions) => outcome(updateDevices, previousLogin());

export const readNetwork = ({getDevConfig}: Actions, meshCloudId: number) =>
  outcome(getDevConfig, {meshCloudId, ...previousLogin()});

/** All groups, whatever is searched for: the store drops those that the answer lacks. */
export const readGroups = ({updateDisGroup}: Actions) =>
  new Promise<GroupListAnswer>((resolve, reject) => updateDisGroup({}, previousLogin(), resolve, reject));
