import type {CloudGroup} from '../../common/cloudRecords';
import type {ChnCfg, MeshGroup} from '../../common/records';
import {config} from '../../configs/config';
import {pick} from '../../store/device/keep';
import type {GroupControlChange} from '../actions/changes';
import {httpClient} from '../httpClient';
import {levelsToSend} from './levels';

const {api} = config;
const {get, post, put, del} = httpClient;

export interface GroupListAnswer {
  success?: boolean;
  data?: {groups?: CloudGroup[]};
}

export interface GroupPage {
  pageSize?: number;
  page?: number;
  keyword?: string;
}

export interface GroupUpdate {
  group?: Partial<MeshGroup> & {newName?: string};
  groupId?: number;
  groupName?: string;
  isGroupSync?: boolean;
  chnCfg?: Partial<ChnCfg>;
  onOff?: boolean | 0 | 1;
  level?: number;
  levels?: number[];
  transitionTime?: number | null;
  /** else only the phone's record changes */
  isCloud?: boolean;
  notChangeGroupSelected?: boolean;
}

export interface GroupControl extends Omit<GroupControlChange, 'groupId'> {
  group?: Pick<MeshGroup, 'chnCfg'> & Partial<Pick<MeshGroup, 'name'>>;
  groupId: number;
}

const updateFields = [
  'groupId',
  'groupName',
  'isGroupSync',
  'chnCfg',
  'onOff',
  'level',
  'levels',
  'transitionTime',
] as const;

export const groupService = {
  createOneGroup: ({groupName}: {groupName: string}) => post(api.createOneGroupPOST.path, {groupName}),
  updateOneGroup: async ({isCloud, ...update}: GroupUpdate): Promise<unknown> =>
    isCloud ? put(api.updateOneGroupPUT.path, pick(update, updateFields)) : {},
  getDisGroup: ({pageSize = 10, page = 1, keyword}: GroupPage) =>
    get<GroupListAnswer>(api.dispGroupsGET.path, {pageSize, page, keyword: keyword || undefined, isAllGroup: false}),
  getGroupDetail: ({groupId, dynamicInfo}: {groupId: number; dynamicInfo?: unknown}) =>
    get(api.dispGroupDetailGET.path, {groupId, dynamicInfo}),
  deleteDisGroup: ({groupId}: {groupId: number}) => del(api.rmDispGroupsDELETE.path, {groupId}),
  getGroupScreen: ({groupDbid, perpage = 20, page = 1}: {groupDbid: number; perpage?: number; page?: number}) =>
    get(api.dispGroupsScreensGET.path.replace(':userDbid', '0').replace(':groupDbid', String(groupDbid)), {
      perpage,
      page,
    }),
  ctrlGroupScreen: ({group, groupId, onOff, level, levels, transitionTime}: GroupControl) =>
    post(api.dispGroupScreenCTRL.path, {
      groupId,
      onOff,
      level,
      levels: levelsToSend(group?.chnCfg?.chn?.length === 1, levels),
      transitionTime,
    }),
};
