// Groups of the account server.

import type {GroupList} from '../../store/carried';
import type {Callbacks} from '../../store/commonActions';
import {type GroupPage, groupService} from '../services/groupService';
import {afterwards, local, request} from './creators';

const withData = <D>(data: D) => ({data});

const page =
  <T extends 'UPDATE_MY_DISGROUP' | 'GET_MY_DISGROUP'>(type: T) =>
  (query: GroupPage, resolved?: Callbacks<GroupList>['resolved'], rejected?: Callbacks['rejected']) => ({
    type,
    payload: afterwards(query.answer ?? groupService.getDisGroup(query), query.after),
    meta: {resolved, rejected, suppressErrorToast: query.isUnasked},
  });

export const groupActions = {
  /** `isNoted`: the phone has it already, and tells the server later where that gives no answer. */
  createOneGroup: request('CREATE_ONE_GROUP', groupService.createOneGroup, ({isNoted}) =>
    isNoted ? {suppressErrorToast: 'unanswered'} : {},
  ),
  /** Tells the server how a group is set. Once it has agreed, the phone's record follows. */
  updateOneGroup: request('CLOUD_GROUP_UPDATE', groupService.updateOneGroup, ({group, isNoted}) => ({
    ...withData({group, isOnServer: true}),
    subject: group.name,
    ...(isNoted && {suppressErrorToast: 'unanswered'}),
  })),
  /** Changes the phone's record alone. */
  noteOneGroup: local('CLOUD_GROUP_UPDATE'),
  /** The first page takes the place of the groups known so far, further ones join them. */
  updateDisGroup: page('UPDATE_MY_DISGROUP'),
  getDisGroup: page('GET_MY_DISGROUP'),
  getGroupDetail: request('GET_GROUP_DETAIL', groupService.getGroupDetail),
  deleteDisGroup: request('DELETE_DISGROUP', groupService.deleteDisGroup, ({groupId, name, isNoted}) => ({
    ...withData(groupId),
    subject: name,
    ...(isNoted && {suppressErrorToast: 'unanswered'}),
  })),
  /** The server has no such group any more. */
  forgetDisGroup: local('DELETE_DISGROUP'),
  /** It was deleted on this phone, and others have lamps in it. */
  keepDisGroup: local('KEEP_DISGROUP'),
  renameNewGroup: local('RENAME_NEW_GROUP'),
  updateGroupScreen: request('UPDATA_GROUP_SCREEN', groupService.getGroupScreen),
  getGroupScreen: request('GET_GROUP_SCREEN', groupService.getGroupScreen),
  ctrlGroupScreen: request(
    'CTRL_GROUP_SCREEN',
    groupService.ctrlGroupScreen,
    ({group, groupId, onOff, level, levels, transitionTime}) => ({
      ...withData({groupId, onOff, level, levels, transitionTime}),
      // Its lamps may have obeyed: whoever has pressed its card looks at it first.
      ...(group && {subject: group.name, suppressErrorToast: 'unanswered' as const}),
    }),
  ),
  fakeCtrlGroupScreen: local('CTRL_GROUP_SCREEN'),
};
