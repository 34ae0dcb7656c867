import {getNodesInGroup} from '../../common/groupQueries';
import type {MeshGroup, MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import {asRecord} from '../../store/device/input';
import {outcome} from '../../store/outcome';
import type {Actions} from '../actions';

interface Upload {
  actions: Actions;
  groupSelected: MeshGroup;
  /** valid nodes of the current mesh */
  nodesFetched: readonly MeshNode[];
}

/** names of groups that the server is making */
const underWay = new Set<string>();

async function create({actions, groupSelected: group, nodesFetched}: Upload): Promise<void> {
  const answer = await outcome(actions.createOneGroup, {groupName: group.name});
  const {groupId} = asRecord<{groupId: number}>(asRecord<{data: unknown}>(answer).data);
  const nodes = getNodesInGroup({group, nodesFetched}).filter(({id}) => id);
  if (groupId && nodes.length) {
    await outcome(actions.cloudGroupAddNodes, {groupId, groupAddress: group.group_address, nodes});
  }
  actions.updateDisGroup({});
}

/** Brings a group of the phone to the server, with its members, or tells the server how it has changed. */
export async function createOrUpdateOneGroup(request: Upload & {gatewaySn?: string}): Promise<void> {
  const {actions, groupSelected: group} = request;
  const {id: groupId, name: groupName, chnCfg} = group;
  if (!config.token) return;
  if (groupId) actions.updateOneGroup({group, groupId, groupName, chnCfg, isCloud: true});
  if (groupId || group.is_all_group || underWay.has(groupName)) return;
  underWay.add(groupName);
  // The store has shown what went wrong.
  await create(request).catch(() => undefined);
  underWay.delete(groupName);
}
