// Lamps without power join a group in the records and at the server, but nobody can tell them to listen to it. As soon as they
// are heard, they are told: over the server, or by the phone itself.

import {goesByCloud} from '../cloud/vorenta/roadChoice';
import {findSameGroup, getNodesInGroup} from '../common/groupQueries';
import {nodesOf} from '../common/nodeStatus';
import {getNodesOnline} from '../common/onlineQueries';
import type {MeshConfig, MeshGroup, MeshNode} from '../common/records';
import {holdRadio, isNetworkHeld} from '../mesh/holdRadio';
import {uptime} from '../platform/uptime';
import {validMeshes} from '../store/device/meshes';
import {outcome} from '../store/outcome';
import {underWay} from '../utils/underWay';
import {type Context, log} from './context';

/** after a failure */
const AGAIN_MS = 60_000;

const hasUntold = ({b_screen_groups}: MeshConfig) => b_screen_groups.some(({untold}) => untold?.length);

export function createLateMembers({view, actions, timers, isResting}: Context) {
  let isRunning = false;
  let notBefore = 0;

  function next(): {group: MeshGroup; nodes: MeshNode[]} | undefined {
    const {device, mesh, isCloudLogin, isCloudCtrl} = view();
    // This is asked after each report, and mostly nobody is owed anything.
    if (!device.ndata.some(hasUntold) || isResting()) return undefined;
    // The phone reaches the lamps of its own network alone.
    const meshes = isCloudCtrl ? validMeshes(device.ndata, {...device, isCloudLogin}) : mesh ? [mesh] : [];
    for (const each of meshes.filter(hasUntold)) {
      for (const group of each.b_screen_groups) {
        if (
          !goesByCloud({isCloudCtrl}, group) &&
          (!device.connected || device.meshConfiging || isNetworkHeld(actions))
        ) {
          continue;
        }
        if (!group.untold?.length) continue;
        const members = getNodesInGroup({group, nodesFetched: nodesOf(each)});
        const untold = members.filter(({a}) => group.untold?.includes(a));
        const nodes = getNodesOnline({nodes: untold, nodesOnline: device.meshOnline});
        if (nodes.length) return {group, nodes};
      }
    }
    return undefined;
  }

  /** The phone has told the lamp, which has agreed. */
  function noteTold(group: MeshGroup, {a}: MeshNode): void {
    const now = findSameGroup(view().mesh?.b_screen_groups, group);
    if (now) actions.saveMeshGroup({...now, untold: now.untold?.filter((address) => address !== a)}, true);
  }

  async function tell({group, nodes}: NonNullable<ReturnType<typeof next>>): Promise<unknown> {
    const {device, isCloudCtrl} = view();
    const {group_address: groupAddress, id} = group;
    if (goesByCloud({isCloudCtrl}, group)) {
      return outcome(actions.cloudGroupAddNodes, {groupId: Number(id), groupAddress, nodes, isAgain: true});
    }
    const {meshModule: module} = device;
    const [node] = nodes;
    if (!module) return undefined;
    const {m: macAddress, a: meshAddress, g: groupAddresses = []} = node;
    const groupIndex = groupAddresses.indexOf(groupAddress);
    const request = {module, toDel: false, macAddress, meshAddress, groupIndex, groupAddress, groupAddresses};
    await holdRadio({actions, leavesRadio: true, holdsNetwork: 'Adding'}, () =>
      outcome(actions.setNodeGroupAddr, request),
    );
    return noteTold(group, node);
  }

  /** To be called when anybody may have been heard. */
  function follow(): void {
    if (isRunning || uptime() < notBefore) return;
    const late = next();
    if (!late) return;
    isRunning = true;
    underWay
      .until(tell(late))
      .catch((failure) => {
        log.warn(`Late members of ${late.group.name} were not told:`, failure);
        notBefore = uptime() + AGAIN_MS;
        timers.set('lateMembers', AGAIN_MS, follow);
      })
      .finally(() => {
        isRunning = false;
        follow();
      });
  }

  return {follow};
}
