// How a group shines, and whether that can be known: what its lamps have told, taken together.

import {stateOfGroup} from '../../../common/lightState';
import {nodesOf} from '../../../common/nodeStatus';
import {isKnownOn} from '../../../common/onlineQueries';
import type {MeshConfig, MeshGroup} from '../../../common/records';
import {ordersOf} from '../../../mesh/orders';
import type {DeviceState} from '../../../store/device/state';
import {localMembers, placesOnline} from './localMembers';

/** Why a group may be otherwise than it shows: no lamp of it has been heard on this link, or all have been given up. */
export function silenceOf(
  group: MeshGroup,
  mesh: MeshConfig | undefined,
  {meshOnline: online, connected}: Pick<DeviceState, 'meshOnline' | 'connected'>,
): 'unheard' | 'offline' | undefined {
  const members = localMembers(group, mesh);
  const places = placesOnline(members, nodesOf(mesh), online);
  if (!members.length || places.some((place) => online[place]?.isOnline)) return undefined;
  return connected && places.every((place) => online[place]?.isSilent) ? 'offline' : 'unheard';
}

/** What is known of some lamps together. */
interface Sum {
  isTold: boolean;
  isOn: boolean;
  lowest: number;
  highest: number;
}
const nobody = (): Sum => ({isTold: false, isOn: false, lowest: Number.POSITIVE_INFINITY, highest: 0});

/** How a group shines. */
export interface Shine {
  isOn: boolean;
  /** percent */
  level: number;
  /** where its lamps differ: the lowest level, and `level` is the highest */
  lowest?: number;
}

/**
 * A group is on while one of its lamps is, and as bright as those that are. Who has been given up counts only where nobody
 * else is left. Until they have told, it is as it was left.
 */
export function shineOf(
  group: MeshGroup,
  mesh: MeshConfig | undefined,
  {meshOnline: online, meshModule: driver}: Pick<DeviceState, 'meshOnline' | 'meshModule'>,
): Shine {
  const nodes = nodesOf(mesh);
  const members = localMembers(group, mesh);
  const places = placesOnline(members, nodes, online);
  const orders = driver && ordersOf(driver);
  const [heard, silent] = [nobody(), nobody()];
  // This is done for each card at each report of a lamp, so nothing is searched here.
  for (let i = 0; i < members.length; i++) {
    const node = nodes[members[i]];
    const entry = online[places[i]];
    const late = orders?.lateOrder(node.a);
    const isOn = late?.isOn ?? isKnownOn(node, entry);
    const sum = entry?.isSilent ? silent : heard;
    sum.isTold ||= isOn !== undefined;
    if (!isOn) continue;
    sum.isOn = true;
    if (!node.l || late) continue;
    sum.lowest = Math.min(sum.lowest, node.l);
    sum.highest = Math.max(sum.highest, node.l);
  }
  const {isTold, isOn, lowest, highest} = heard.isTold ? heard : silent;
  const {isOn: wasOn, level} = stateOfGroup(group);
  if (!isTold) return {isOn: wasOn, level};
  // Lamps round their levels, each in its own way.
  if (!highest || (level - lowest <= 1 && highest - level <= 1)) return {isOn, level};
  return highest - lowest <= 1 ? {isOn, level: highest} : {isOn, level: highest, lowest};
}
