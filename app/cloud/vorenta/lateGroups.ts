// Groups that were made or changed while the server gave no answer: it learns of them later, and with it the other phones.

import {nodesOf} from '../../common/nodeStatus';
import type {MeshConfig, MeshGroup} from '../../common/records';
import {isPrivate, listedMeshes} from '../../store/device/meshes';
import {outcome} from '../../store/outcome';
import {isUnanswered} from '../../store/serverFailure';
import type {Actions} from '../actions';
import {requests} from './requests';
import {isBeingMade} from './uploadGroup';

interface Surroundings {
  view(): {device: {ndata: readonly MeshConfig[]}; isCloudLogin: boolean};
  actions: Pick<Actions, 'updateDisGroup' | 'cloudGroupAddNodes' | 'cloudGroupRemoveNodes'>;
}

const isNew = (group: MeshGroup) => !group.id && !group.is_all_group && !isBeingMade(group);

/** Rejects when the server does not take all of it now. */
export async function tellGroups({view, actions}: Surroundings): Promise<void> {
  /** A network that was made without an account is uploaded as a whole, when the user wants that. */
  const meshes = () =>
    view().isCloudLogin ? listedMeshes(view().device.ndata).filter((mesh) => mesh.cloudId && !isPrivate(mesh)) : [];
  const failures: unknown[] = [];
  const note = (failure: unknown) => void failures.push(failure);

  const made = new Set(meshes().flatMap(({b_screen_groups}) => b_screen_groups.filter(isNew).map(({name}) => name)));
  for (const groupName of made) {
    await requests.fetchPostCreateOneGroup({groupName}).catch(note);
    if (failures.some(isUnanswered)) throw failures[0];
  }
  // The server's list tells the id of each new group, also where the answer to its making was lost, and its members.
  if (made.size) await new Promise((resolve, reject) => actions.updateDisGroup({}, resolve, reject));

  for (const mesh of meshes()) {
    for (const {id: groupId, group_address: groupAddress, ...group} of mesh.b_screen_groups) {
      if (!groupId) continue;
      const joined = nodesOf(mesh).filter(({id, a}) => id && group.uploadCreateAs?.includes(a));
      const left = group.uploadDeleteIds ?? [];
      const how = {groupId, isAgain: true};
      if (joined.length) {
        await outcome(actions.cloudGroupAddNodes, {...how, groupAddress, offlineNodesInAs: joined}).catch(note);
      }
      if (left.length) await outcome(actions.cloudGroupRemoveNodes, {...how, offlineNodeIds: left}).catch(note);
    }
  }
  if (failures.length) throw failures[0];
}
