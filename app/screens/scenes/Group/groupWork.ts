// What takes its time: members move to other groups, and a group ends.

import type {Actions} from '../../../cloud/actions';
import {findSameGroup, getNodesInGroup} from '../../../common/groupQueries';
import type {MeshModule} from '../../../common/meshModule';
import type {MeshGroup, MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {alerts} from '../../../platform/alerts';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {say} from '../../../utils/say';
import {sleepMs} from '../../../utils/timing';
import {operationsOn} from '../../nodes/operations';
import {stillMember} from './groupRules';

interface Work {
  getState(): RootState;
  actions: Actions;
}

const present = ({getState}: Work, group: MeshGroup) => findSameGroup(viewOf(getState()).mesh?.b_screen_groups, group);

/** A member that could not leave stays where it is; the list has said why. */
export async function moveNode(work: Work, group: MeshGroup, node: MeshNode, target: MeshGroup): Promise<void> {
  const list = operationsOn({...work, group});
  await list.del4Group([node]);
  if (stillMember(present(work, group), node)) return;
  await list.addNodes2Group({nodes: [node], group: present(work, target)});
}

const alone = {
  cascadeSeq: 0,
  groupNodes: 0,
  groupBulbs: 0,
  bulbOffset: 0,
  largestBulbs: 0,
  groupWidth: 0,
  groupHeight: 0,
  nodeX: 0,
  nodeY: 0,
  nodeWidth: 0,
  nodeHeight: 0,
  largestWidth: 0,
  largestHeight: 0,
};

/** The strings of a group that is no more make pictures of their own again. */
async function endCascade(work: Work, driver: MeshModule, group: MeshGroup, members: readonly MeshNode[]) {
  for (const {a: meshAddress} of members) driver.cascadeLightStringGroup({meshAddress, ...alone});
  const list = operationsOn({...work, group});
  for (const node of members) {
    const {group_address: groupAddress} = group;
    await list.setNodeGroupAddr({node, groupAddress, toDel: true, isCascading: true}).catch(() => undefined);
    await sleepMs(driver.DELAY_MS_AFTER_UPDATE_MESH_COMPLETED);
  }
}

/** Gives true when the group is gone: nobody may be left in it. */
export async function deleteGroup(work: Work, group: MeshGroup): Promise<boolean> {
  if (!present(work, group)) {
    say('GroupDeletedElsewhere', {about: group.name});
    return false;
  }
  const {device, nodesFetched} = viewOf(work.getState());
  const members = getNodesInGroup({group, nodesFetched});
  if (members.length && !(await operationsOn({...work, group}).del4Group(members, true))) return false;
  const {id, name, group_address} = present(work, group) ?? group;
  work.actions.delMeshGroup({id, name, group_address});
  if (group.is_cascaded && device.meshModule) void endCascade(work, device.meshModule, group, members);
  return true;
}

export const ask = (message: string, onPress: () => void): void =>
  alerts.alert(t('Remind'), message, [{text: t('Cancel')}, {text: t('Confirm'), onPress}]);

export function askToDelete(group: MeshGroup, members: readonly MeshNode[], onConfirm: () => void): void {
  const cascaded = group.is_cascaded ? `(${t('WillTryDiscascade')})` : '';
  ask(members.length ? t('RemoveDevicesFromGroupThenDeleteGroup') + cascaded : t('DeleteGroup'), onConfirm);
}
