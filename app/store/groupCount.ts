import {getGroupIndexInGroups, getNodesLengthInGroup} from '../common/groupQueries';
import type {MeshConfig, MeshGroup} from '../common/records';
import {config} from '../configs/config';
import {cloudFlags} from './cloudFlags';
import {currentMesh, validMeshes} from './device/meshes';
import type {RootState} from './rootReducer';

/**
 * Lamps of the group wherever they are; `count` are those in the open network. Of others in networks of the account only the
 * server knows for sure, of others in private ones the phone alone.
 */
export function countOfGroup(state: RootState, group: MeshGroup, count: number): number {
  const {device} = state;
  const {isCloudLogin} = cloudFlags(state);
  if (isCloudLogin) return group.id ? Math.max(group.totalCnt ?? 0, count) : count;
  if (!config.modifyGroupCrossMeshsInLocalControl) return count;
  const open = currentMesh(device);
  const countIn = ({b_screen_groups: groups}: MeshConfig) => {
    const place = getGroupIndexInGroups({groups, group, ignoreCompareGroupId: true, isOtherMesh: true});
    return getNodesLengthInGroup({group: groups[place]});
  };
  const others = validMeshes(device.ndata, {isCloudLogin}).filter((mesh) => mesh !== open);
  return others.reduce((sum, mesh) => sum + countIn(mesh), count);
}
