// Lamps without power join a group in the records and at the server, but nobody can tell them to listen to it. Others were told
// by the phone, and nobody knows whether they have obeyed. As soon as they are heard, they are told what the records say: over
// the server, or by the phone itself.

import {goesByCloud} from '../cloud/vorenta/roadChoice';
import {findSameGroup, getNodesInGroup} from '../common/groupQueries';
import {nodesOf} from '../common/nodeStatus';
import {getNodesOnline} from '../common/onlineQueries';
import type {MeshConfig, MeshGroup, MeshNode} from '../common/records';
import {isEndOfLink, isSilence} from '../mesh/driverFailure';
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

  const mayTell = () => {
    const {connected, meshConfiging} = view().device;
    return connected && !meshConfiging && !isNetworkHeld(actions);
  };

  function nextUntold(): (() => Promise<unknown>) | undefined {
    const {device, mesh, isCloudLogin, isCloudCtrl} = view();
    // This is asked after each report, and mostly nobody is owed anything.
    if (!device.ndata.some(hasUntold)) return undefined;
    // The phone reaches the lamps of its own network alone.
    const meshes = isCloudCtrl ? validMeshes(device.ndata, {...device, isCloudLogin}) : mesh ? [mesh] : [];
    for (const each of meshes.filter(hasUntold)) {
      for (const group of each.b_screen_groups) {
        if (!group.untold?.length || (!goesByCloud({isCloudCtrl}, group) && !mayTell())) continue;
        const members = getNodesInGroup({group, nodesFetched: nodesOf(each)});
        const untold = members.filter(({a}) => group.untold?.includes(a));
        const nodes = getNodesOnline({nodes: untold, nodesOnline: device.meshOnline});
        if (nodes.length) return () => tellUntold(group, nodes);
      }
    }
    return undefined;
  }

  function tellLamp({m: macAddress, a: meshAddress, g = []}: MeshNode, groupAddress: number, toDel: boolean) {
    const {meshModule: module} = view().device;
    if (!module) return undefined;
    const groupIndex = g.indexOf(groupAddress);
    const groupAddresses = toDel ? g.map((address) => (address === groupAddress ? meshAddress : address)) : g;
    const request = {module, toDel, macAddress, meshAddress, groupIndex, groupAddress, groupAddresses};
    return holdRadio({actions, leavesRadio: true, holdsNetwork: toDel ? 'Removing' : 'Adding'}, () =>
      outcome(actions.setNodeGroupAddr, request),
    );
  }

  async function tellUntold(group: MeshGroup, nodes: MeshNode[]): Promise<unknown> {
    const {group_address: groupAddress, id} = group;
    if (goesByCloud(view(), group)) {
      return outcome(actions.cloudGroupAddNodes, {groupId: Number(id), groupAddress, nodes, isAgain: true});
    }
    const [node] = nodes;
    await tellLamp(node, groupAddress, false);
    // The lamp has agreed.
    const now = findSameGroup(view().mesh?.b_screen_groups, group);
    if (now) actions.saveMeshGroup({...now, untold: now.untold?.filter((address) => address !== node.a)}, true);
  }

  const groupWith = (address: number) =>
    view().mesh?.b_screen_groups.find(({group_address}) => group_address === address);
  const isMember = (node: MeshNode, address: number) =>
    getNodesInGroup({group: groupWith(address), nodesFetched: [node]}).length > 0;
  /** The user has asked for it, and reads how it ends. */
  function isAsked({a}: MeshNode, address: number): boolean {
    const {joining, leaving} = groupWith(address) ?? {};
    return !!joining?.includes(a) || !!leaving?.includes(a);
  }

  function nextUnsure(): (() => Promise<unknown>) | undefined {
    const {device, nodesFetched} = view();
    const unsure = nodesFetched.filter((node) => node.unsure?.length);
    if (!unsure.length || !mayTell()) return undefined;
    for (const node of getNodesOnline({nodes: unsure, nodesOnline: device.meshOnline})) {
      const address = node.unsure?.find((each) => !isAsked(node, each));
      if (address !== undefined) return () => tellUnsure(node, address);
    }
    return undefined;
  }

  async function tellUnsure(node: MeshNode, address: number): Promise<void> {
    const wasMember = isMember(node, address);
    try {
      await tellLamp(node, address, !wasMember);
    } catch (failure) {
      if (isSilence(failure) || isEndOfLink(failure)) throw failure;
      log.warn(`${node.m} refuses to be told of group ${address}:`, failure);
    }
    // Else the lamp is told once more.
    if (isMember(node, address) !== wasMember || isAsked(node, address)) return;
    const now = view().nodesFetched.find(({m}) => m === node.m);
    if (now) actions.saveMeshNodes([{m: now.m, unsure: now.unsure?.filter((other) => other !== address)}]);
  }

  /** To be called when anybody may have been heard. */
  function follow(): void {
    if (isRunning || uptime() < notBefore || isResting()) return;
    const tell = nextUntold() ?? nextUnsure();
    if (!tell) return;
    isRunning = true;
    underWay
      .until(tell())
      .catch((failure) => {
        log.warn('Late members of a group were not told:', failure);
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
