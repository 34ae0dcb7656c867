import {getNodesInGroup} from '../../common/groupQueries';
import type {MeshGroup, MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import {asRecord} from '../../store/device/input';
import {pick} from '../../store/device/keep';
import {outcome} from '../../store/outcome';
import type {RootState} from '../../store/rootReducer';
import {viewOf} from '../../store/view';
import {eventEmitter} from '../../utils/eventEmitter';
import type {Actions} from '../actions';
import type {GroupChange} from '../actions/changes';

interface Upload {
  actions: Actions;
  groupSelected: MeshGroup;
  /** valid nodes of the current mesh */
  nodesFetched: readonly MeshNode[];
}

/** names of groups that the server is making */
const underWay = new Set<string>();
export const isBeingMade = ({name}: Pick<MeshGroup, 'name'>): boolean => underWay.has(name);

/** What the server is told of a group that it has just learned of. */
export const settingsOf = (group: MeshGroup, groupId: number) => ({
  ...pick(group, ['chnCfg', 'transitionTime']),
  group: {...pick(group, ['name', 'chnCfg', 'transitionTime']), id: groupId},
  groupId,
  groupName: group.name,
});

/** A new name holds on the phone at once, and until the server has it: whoever reads its groups tells it first. */
export function renameGroup(
  {actions, isCloudLogin}: {actions: Actions; isCloudLogin: boolean},
  group: Pick<MeshGroup, 'id' | 'name'>,
  edit: GroupChange,
): void {
  actions.saveMeshGroup(edit);
  const {newName: groupName = group.name} = edit;
  const {id: groupId} = group;
  if (isCloudLogin && groupId && groupName !== group.name) {
    const rejected = () => void eventEmitter.emit('ReportsMissed', {toleratedMs: 0});
    actions.updateOneGroup({group: {id: groupId, name: groupName}, groupId, groupName, rejected});
  }
}

async function create({actions, groupSelected: group, nodesFetched}: Upload): Promise<void> {
  const answer = await outcome(actions.createOneGroup, {groupName: group.name, isNoted: true});
  const {groupId} = asRecord<{groupId: number}>(asRecord<{data: unknown}>(answer).data);
  const nodes = getNodesInGroup({group, nodesFetched}).filter(({id}) => id);
  if (groupId && nodes.length) {
    await outcome(actions.cloudGroupAddNodes, {groupId, groupAddress: group.group_address, nodes});
  }
  if (groupId && group.chnCfg) await outcome(actions.updateOneGroup, settingsOf(group, groupId));
  await new Promise((resolve, reject) => actions.updateDisGroup({}, resolve, reject));
}

/** A group that was just made on the phone is for the other phones of the account too. */
export function shareNewGroup(actions: Actions, state: RootState): void {
  const {mesh, isCloudLogin} = viewOf(state);
  const group = mesh?.b_screen_groups.at(-1);
  if (isCloudLogin && mesh?.cloudId && group) {
    void createOrUpdateOneGroup({actions, groupSelected: group, nodesFetched: []});
  }
}

/** Brings a group of the phone to the server, with its members, or tells the server how it has changed. */
export async function createOrUpdateOneGroup(request: Upload & {gatewaySn?: string}): Promise<void> {
  const {actions, groupSelected: group} = request;
  const {id: groupId, name: groupName, chnCfg} = group;
  if (!config.token) return;
  if (groupId) actions.updateOneGroup({group, groupId, groupName, chnCfg});
  if (groupId || group.is_all_group || underWay.has(groupName)) return;
  underWay.add(groupName);
  // The store has shown what went wrong.
  await create(request).catch(() => undefined);
  underWay.delete(groupName);
}
