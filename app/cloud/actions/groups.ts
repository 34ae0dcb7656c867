// Groups of the account server.

import type {Action} from '../../store/action';
import type {ActionType} from '../../store/actionTypes';
import type {Callbacks} from '../../store/commonActions';
import {type GroupListAnswer, type GroupPage, groupService} from '../services/groupService';
import type {GroupControlChange} from './changes';
import {local, request} from './creators';

const withData = (data: unknown) => ({data, sync: 'device'}) as const;

const page =
  (type: ActionType) =>
  (query: GroupPage, resolved?: Callbacks<GroupListAnswer>['resolved'], rejected?: Callbacks['rejected']): Action => ({
    type,
    payload: groupService.getDisGroup(query),
    meta: {resolved, rejected, sync: 'device'},
  });

export const groupActions = {
  createOneGroup: request('CREATE_ONE_GROUP', groupService.createOneGroup, ({groupName}) => withData({groupName})),
  updateOneGroup: request('CLOUD_GROUP_UPDATE', groupService.updateOneGroup, ({group, isCloud}) => ({
    ...withData({group, isCloud}),
    subject: group?.name,
  })),
  /** The first page takes the place of the groups known so far, further ones join them. */
  updateDisGroup: page('UPDATE_MY_DISGROUP'),
  getDisGroup: page('GET_MY_DISGROUP'),
  getGroupDetail: request('GET_GROUP_DETAIL', groupService.getGroupDetail, ({groupId, dynamicInfo}) => ({
    data: {groupId, dynamicInfo},
  })),
  deleteDisGroup: request('DELETE_DISGROUP', groupService.deleteDisGroup, ({groupId}) => withData(groupId)),
  /** The server has no such group any more. */
  forgetDisGroup: local<number>('DELETE_DISGROUP', 'device'),
  updateGroupScreen: request('UPDATA_GROUP_SCREEN', groupService.getGroupScreen),
  getGroupScreen: request('GET_GROUP_SCREEN', groupService.getGroupScreen),
  ctrlGroupScreen: request(
    'CTRL_GROUP_SCREEN',
    groupService.ctrlGroupScreen,
    ({group, actionDelayMsInRedux, actions, groupId, onOff, level, levels, transitionTime}) => ({
      ...withData({actionDelayMsInRedux, actions, groupId, onOff, level, levels, transitionTime}),
      subject: group?.name,
    }),
  ),
  fakeCtrlGroupScreen: local<GroupControlChange>('CTRL_GROUP_SCREEN', 'device'),
};
