// Lists of lights that come from the server page by page, as node records.

import type {AreaRecord, CloudLight} from '../../common/cloudRecords';
import {checkNodeIsFlexModule} from '../../common/nodeKinds';
import type {MeshConfig, MeshGroup, MeshNode} from '../../common/records';
import {isOnlineStatus} from '../../common/serverHealth';
import type {EndpointName} from '../../configs/api';
import {macOfRow as macOf, nodeOfLight} from '../../store/device/cloudNodes';
import {asRecord, asRecords} from '../../store/device/input';
import {serverFailure} from '../../store/serverFailure';
import {LOG} from '../../utils/log';
import type {Actions} from '../actions';
import {askForData, type Patience} from './request';

const SUM_LIMIT = 500;

export function light2Node({light}: {light: Partial<CloudLight>}): MeshNode {
  const node = nodeOfLight(light, {network: {id: light.networkId, name: light.networkName}});
  const told = light.profileCfg?.channel || (checkNodeIsFlexModule({node}) ? node.cl?.length : undefined);
  return {...node, m: macOf(light), c: told ?? light.chnCfg?.chn?.length ?? null, cs: node.cs || SUM_LIMIT};
}

/** Rejects without a reason: the caller shows an empty page, whatever went wrong. */
async function askForList(name: EndpointName, query: object, patience: Patience): Promise<unknown> {
  const data = await askForData(name, query, patience).catch((failure) => {
    if (serverFailure(failure).isTimeout) LOG.extend('UTILS').warn('Timeout :-(');
  });
  return data ?? Promise.reject();
}

/** An answer whose rows are none says nothing: what is shown stays. */
function rowsOf<T extends object>(list: unknown, isRow: (row: Partial<T>) => unknown): T[] | Promise<never> {
  if (!Array.isArray(list)) return Promise.reject();
  const rows = asRecords<T>(list).filter(isRow);
  return rows.length || !list.length ? (rows as T[]) : Promise.reject();
}

const hasId = ({id}: {id?: number}) => id;

export const getAreaMapList = async ({projectId: pid, ...patience}: {projectId?: number | string} & Patience) =>
  rowsOf<{id: number; name: string}>(await askForList('areaMapListGET', {pid}, patience), hasId);

export const getAreaList = async ({mapId, ...patience}: {mapId: number} & Patience) =>
  rowsOf<AreaRecord>(await askForList('areaListGET', {mapId}, patience), hasId);

interface LightQuery extends Patience {
  actions: Pick<Actions, 'addMeshNodesOnline'>;
  page?: number;
  pageSize?: number;
  meshs?: readonly MeshConfig[];
  filterMeshName?: string;
  searchWord?: string;
  filterLightStatus?: string;
  /** label of a device model */
  modelIdString?: string;
  /** false: only lights in no group */
  isGrouped?: boolean;
  excludedGroupIds?: readonly number[];
  groupsFetched?: readonly MeshGroup[];
  filterGroupName?: string;
  /** When the answer is there, it tells of which lights something was said meanwhile: that is newer. */
  toldSince?(): (mac: string) => boolean;
}

/** The store learns how they are before the caller has the page. */
export async function getLightList({
  actions,
  page = 1,
  pageSize = 20,
  meshs = [],
  filterMeshName,
  searchWord,
  filterLightStatus,
  modelIdString: baseModel,
  isGrouped: groupedFlag = true,
  excludedGroupIds,
  groupsFetched = [],
  filterGroupName,
  toldSince = () => () => false,
  msTimeout,
}: LightQuery): Promise<MeshNode[]> {
  const query = {
    page,
    pageSize,
    networkId: filterMeshName
      ? meshs.find((mesh) => mesh.c_client_config?.name === filterMeshName)?.cloudId
      : undefined,
    keyword: searchWord || undefined,
    lightStatus: filterLightStatus || undefined,
    baseModel,
    groupedFlag,
    excludedGroupIds,
    groupId: filterGroupName ? groupsFetched.find(({name}) => name === filterGroupName)?.id : undefined,
  };
  const data = await askForList('lightListRequest', query, {msTimeout});
  const rows = await rowsOf<CloudLight>(asRecord<{rows: unknown}>(data).rows, (row) => row.id || macOf(row));
  const lights = rows.map((light) => light2Node({light}));
  const isTold = toldSince();
  actions.addMeshNodesOnline(
    lights.flatMap(({m: macAddress, l, cl}, place) => {
      const {status, onOff, level, chnCfg} = rows[place];
      if (!macAddress || isTold(macAddress)) return [];
      return {
        macAddress,
        isOnline: isOnlineStatus(status),
        isOn: !!onOff,
        ...(level !== undefined && {level: l}),
        ...(chnCfg?.chn && {levels: cl}),
      };
    }),
  );
  return lights;
}

export async function getLightListInGroup({
  groupId,
  searchWord,
  filterLightStatus,
  msTimeout,
}: {groupId: number} & Pick<LightQuery, 'searchWord' | 'filterLightStatus' | 'msTimeout'>): Promise<MeshNode[]> {
  const query = {groupId, lightKeyword: searchWord || undefined, lightStatus: filterLightStatus || undefined};
  const data = await askForList('groupListDetailRequest', query, {msTimeout});
  const groups = await rowsOf<{id: number; lights: unknown}>(asRecord<{groups: unknown}>(data).groups, hasId);
  const entries = asRecords<{light: unknown}>(groups.find(({id}) => id === groupId)?.lights);
  return entries.map(({light}) => light2Node({light: asRecord<CloudLight>(light)}));
}
