// The page that controls whatever is selected: the node if it is there, else the group.

import type {MeshModule} from '../../common/meshModule';
import type {MeshGroup, MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import type {MeshNodeOnline} from '../../store/device/state';
import {LOG} from '../../utils/log';
import {say} from '../../utils/say';
import {sleepMs} from '../../utils/timing';
import type {Actions} from '../actions';
import {addressOfGroup} from './groups';
import {sendLevels} from './levels';
import {messageTo} from './messages';
import {goesByCloud, hasLink, type Road} from './roadChoice';

export const NO_DEVICE_IN_THIS_GROUP = 'NoDeviceInThisGroup';

interface Selection extends Road {
  meshModule: MeshModule;
  nodeSelected?: Pick<MeshNode, 'a'> | null;
  groupSelected?: MeshGroup | null;
  /** valid nodes of the current mesh */
  nodesFetched: readonly MeshNode[];
  /** members of the selected group */
  nodes: readonly MeshNode[];
}

/** Percent. */
interface ChannelValues {
  chnValue?: number;
  chn1Value?: number;
  chn2Value?: number;
  chn3Value?: number;
  chn4Value?: number;
  chn5Value?: number;
}

const selectedNode = ({nodeSelected, nodesFetched}: Selection) =>
  nodeSelected ? nodesFetched.find(({a}) => a === nodeSelected.a) : undefined;

function isEmpty({nodes}: Selection): boolean {
  if (!nodes.length) say(NO_DEVICE_IN_THIS_GROUP, {ms: 1000});
  return !nodes.length;
}

export function changeBrightness(
  request: Selection & ChannelValues & {actions: Pick<Actions, 'ctrlGroupScreen'>},
): typeof NO_DEVICE_IN_THIS_GROUP | undefined {
  const {actions, groupSelected: group, meshModule, chnValue: level, chn1Value} = request;
  const {chn2Value, chn3Value, chn4Value, chn5Value} = request;
  const channels = [chn1Value, chn2Value, chn3Value, chn4Value, chn5Value].map((value) => value ?? 0);
  const node = selectedNode(request);
  const isByCloud = !node && goesByCloud(request, group ?? undefined);
  if (!isByCloud && !hasLink(request)) return undefined;
  const shineAt = (address: number) =>
    void sendLevels(meshModule, address, [messageTo(address, 'VD_NODE_CHANNELS_SET', {channels})]);
  if (node) shineAt(node.a);
  if (node || !group) return undefined;
  if (isEmpty(request)) return NO_DEVICE_IN_THIS_GROUP;
  const levels = chn1Value === undefined ? undefined : channels;
  if (isByCloud) actions.ctrlGroupScreen({groupId: Number(group.id), level, levels});
  else shineAt(addressOfGroup(group, meshModule));
  return undefined;
}

type PowerCommand = Parameters<MeshModule['changePower']>[0];

/** Light strings answer; one that does not must not keep the others from their turn. */
async function tell(meshModule: MeshModule, command: PowerCommand): Promise<void> {
  try {
    await meshModule.changePower(command);
  } catch (error) {
    LOG.extend('UTILS').warn('changePower', error);
  }
}

/** `value` 1 switches on, anything else off. */
export async function changePower(
  request: Selection & {value: number; delaySec?: number; meshOnline: readonly MeshNodeOnline[]},
): Promise<void> {
  const {delaySec, groupSelected: group, meshModule, meshOnline, nodes} = request;
  if (!hasLink(request)) return;
  const value = request.value === 1 ? meshModule.NODE_STATUS_ON : meshModule.NODE_STATUS_OFF;
  const node = selectedNode(request);
  if (node) {
    const parVer = meshModule.PAR_VER_useAddressesInsteadOfGroup;
    return tell(meshModule, {meshAddress: node.a, meshAddresses: [node.a], value, delaySec, type: node.t, parVer});
  }
  if (!group || isEmpty(request)) return;
  const isForAll = group.is_all_group && meshModule.defaultAllGroupAddress !== undefined;
  if (!config.swGroup || group.is_cascaded || isForAll) {
    return tell(meshModule, {meshAddress: addressOfGroup(group, meshModule), value, delaySec, type: nodes[0].t});
  }
  const isOnline = (member: MeshNode) =>
    meshOnline.some((entry) => entry.isOnline && (entry.macAddress === member.m || entry.meshAddress === member.a));
  for (const member of nodes.filter(isOnline)) {
    if (nodes.length > 1) await sleepMs(meshModule.DELAY_MS_COMMAND);
    await tell(meshModule, {meshAddress: member.a, value, type: member.t});
  }
}
