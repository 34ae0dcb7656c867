import type {CloudGroup} from '../../common/cloudRecords';
import type {ChnCfg, MeshGroup} from '../../common/records';
import {config} from '../../configs/config';
import type {GroupList, ScreenList} from '../../store/carried';
import {pick} from '../../store/device/keep';
import type {GroupChange, GroupControlChange} from '../actions/changes';
import {httpClient} from '../httpClient';
import {levelsToSend} from './levels';

const {api} = config;
const {get, post, put, del} = httpClient;

export interface GroupPage {
  pageSize?: number;
  /** absent: all pages in one answer */
  page?: number;
  keyword?: string;
  /** The app reads them by itself, and no user waits. */
  isUnasked?: boolean;
  /** to a question that was asked before */
  answer?: Promise<GroupList>;
  /** What the store has to learn before the answer; without that it is worth nothing. */
  after?: Promise<unknown>;
}

interface GroupUpdate {
  /** what becomes of the phone's record; the other fields are for the server */
  group: GroupChange;
  /** the phone has noted it already */
  isNoted?: boolean;
  groupId?: number;
  groupName?: string;
  isGroupSync?: boolean;
  chnCfg?: Partial<ChnCfg>;
  onOff?: boolean | 0 | 1;
  level?: number;
  levels?: number[];
  transitionTime?: number | null;
}

interface GroupControl extends Omit<GroupControlChange, 'groupId'> {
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

/** Few accounts have more. */
const MANY = 100;

export const pageQuery = ({pageSize = MANY, page = 1, keyword}: GroupPage) => ({
  pageSize,
  page,
  keyword: keyword || undefined,
  isAllGroup: false,
});

const getPage = ({pageSize = 10, ...rest}: GroupPage) =>
  get<GroupList>(api.dispGroupsGET.path, pageQuery({pageSize, ...rest}));

/** A server may give fewer than it was asked for; fewer than these are its last. */
const FEW = 10;
/** far more than there are group addresses for */
const MOST_GROUPS = 16_384;

/** For a refresh: it drops every group that the answer lacks. */
async function getAllPages({pageSize = MANY, keyword}: GroupPage): Promise<GroupList> {
  const groups = new Map<number | undefined, CloudGroup>();
  for (let page = 1; ; page++) {
    const answer = await getPage({pageSize, page, keyword});
    const found = answer?.data?.groups;
    if (!found) return answer;
    const before = groups.size;
    for (const group of found) groups.set(group.id, group);
    const isLast = found.length < Math.min(FEW, pageSize) || groups.size === before || groups.size >= MOST_GROUPS;
    if (isLast) return {...answer, data: {...answer.data, groups: [...groups.values()]}};
  }
}

export const groupService = {
  createOneGroup: ({groupName}: {groupName: string; isNoted?: boolean}) =>
    post(api.createOneGroupPOST.path, {groupName}),
  updateOneGroup: (update: GroupUpdate) => put(api.updateOneGroupPUT.path, pick(update, updateFields)),
  getDisGroup: (query: GroupPage) => (query.page ? getPage(query) : getAllPages(query)),
  getGroupDetail: ({groupId, dynamicInfo}: {groupId: number; dynamicInfo?: unknown}) =>
    get(api.dispGroupDetailGET.path, {groupId, dynamicInfo}),
  deleteDisGroup: ({groupId}: {groupId: number; name?: string; isNoted?: boolean}) =>
    del(api.rmDispGroupsDELETE.path, {groupId}),
  getGroupScreen: ({groupDbid, perpage = 20, page = 1}: {groupDbid: number; perpage?: number; page?: number}) =>
    get<ScreenList>(api.dispGroupsScreensGET.path.replace(':userDbid', '0').replace(':groupDbid', String(groupDbid)), {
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
