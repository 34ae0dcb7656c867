// What a press on the home of the bus editions sends, and to whom. The editions differ in what their gateways understand.

import {type BusRoad, isRadioReady, radioBuses, wiredBuses} from '../../../cloud/peers/busSender';
import {areLinksExpected} from '../../../cloud/peers/connected';
import {parseBusNodeAddress} from '../../../common/busNodes';
import type {MeshModule} from '../../../common/meshModule';
import {getNodesOnline, type OnlineEntry} from '../../../common/onlineQueries';
import type {MeshGroup, MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import type {TextKey} from '../../../i18n';

export type LampCommand =
  | {name: 'changePower'; value: 0 | 1}
  /** percent */
  | {name: 'changeBrightness'; value: number}
  | {name: 'changeScene'; scene: number};

/** Whom the page means. */
export interface Meant {
  /** the valid nodes of the mesh */
  nodes: readonly MeshNode[];
  online: readonly OnlineEntry[];
  node?: MeshNode;
  group?: MeshGroup;
  /** of the group */
  members: readonly MeshNode[];
}

interface Sending {
  meant: Meant;
  road: BusRoad & {driver: MeshModule};
  refuse(reason: TextKey): void;
}

export type SendCommand = (command: LampCommand, sending: Sending) => void | Promise<void>;

type Target = {to: 'node' | 'members' | 'group'; addresses: unknown[]} | {to: 'all'};

function targetOf({nodes, online, node, group, members}: Meant, driver: MeshModule): Target | undefined {
  // A node that has left the mesh since is meant no more.
  if (node && nodes.some(({a}) => a === node.a)) return {to: 'node', addresses: [node.a]};
  if (!group) return undefined;
  const isEverybody = group.is_all_group && driver.defaultAllGroupAddress !== undefined;
  if (config.swGroup && !group.is_cascaded && !isEverybody) {
    return {to: 'members', addresses: getNodesOnline({nodes: members, nodesOnline: online}).map(({a}) => a)};
  }
  return group.is_all_group ? {to: 'all'} : {to: 'group', addresses: [group.group_address]};
}

/** Nobody has told lamps on radio buses which groups they are in: each member is told what to do. */
const oneByOne = (target: Target | undefined, {members}: Meant): Target | undefined =>
  target?.to === 'group' ? {to: 'members', addresses: members.map(({a}) => a)} : target;

const frameOf = ({opdata}: MeshModule, {name, ...given}: LampCommand, meshAddress?: number): number[] => {
  const build = opdata?.[name] as ((values: object) => number[]) | undefined;
  return build?.({value: 1, scene: 0, ...given, meshAddress}) ?? [];
};

/** brightness on a DALI bus */
const DALI_MOST = 254;

/** Frames for wired buses hold the address of the lamp, so each target has its own. */
export const wiredCommands: SendCommand = (given, {meant, road, refuse}) => {
  const {driver} = road;
  const command =
    given.name === 'changeBrightness' ? {...given, value: Math.trunc((given.value * DALI_MOST) / 100)} : given;
  const target = targetOf(meant, driver);
  if (!target) return undefined;
  if (target.to === 'members' && !meant.members.length) return refuse('NoDeviceInThisGroup');
  const sender = wiredBuses(road);
  if (target.to === 'all') {
    return sender.toAll({valueArray: frameOf(driver, command, driver.defaultAllGroupAddress)});
  }
  for (const address of target.addresses) {
    const place = parseBusNodeAddress(address);
    if (!place) return refuse(target.to === 'group' ? 'InvalidGroupAddress' : 'InvalidNodeAddress');
    void sender.toOne(address, {valueArray: frameOf(driver, command, place.a)});
  }
  return undefined;
};

/** Gateways with radio buses put the address to the frame. */
export const radioCommands: SendCommand = async (command, {meant, road, refuse}) => {
  const {driver} = road;
  if (!isRadioReady(road) && !areLinksExpected())
    return command.name === 'changeScene' ? undefined : refuse('NotConnect');
  const target = oneByOne(targetOf(meant, driver), meant);
  if (!target) return undefined;
  if (target.to !== 'node' && !meant.members.length) return refuse('NoDeviceInThisGroup');
  const opcode = driver.opcode?.[command.name];
  const frame = {valueArray: frameOf(driver, command), opcode};
  const sender = radioBuses(road);
  if (target.to === 'all') return sender.toAll(frame);
  await Promise.all(target.addresses.map((address) => sender.toOne(address, frame)));
};
