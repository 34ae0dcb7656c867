// A node keeps a few slots for the groups that it listens to; the record mirrors them in their order. A slot that was given
// up holds the node's own address. With software groups the list lives in the app alone, and nobody is told.

import type {MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {outcome} from '../../../store/outcome';
import {Reason} from '../../../utils/reason';
import {type ListContext, log} from '../list/context';

interface Change {
  node: MeshNode;
  groupAddress: number;
  toDel?: boolean;
}

interface Slots {
  /** the one that changes */
  groupIndex: number;
  groupAddresses: number[];
}

/** Gives nothing when all is as wanted already; throws when it cannot be. */
export function slotsAfter({node: {a, g}, groupAddress, toDel}: Change, slotCount: number): Slots | undefined {
  const place = g?.indexOf(groupAddress) ?? -1;
  const put = (groupIndex: number, address: number) => ({
    groupIndex,
    groupAddresses: Object.assign([...(g ?? [])], {[groupIndex]: address}),
  });
  if (toDel) {
    if (!g) throw new Error('The node has no list of groups.');
    if (place < 0) return undefined;
    return config.swGroup ? {groupIndex: place, groupAddresses: g.filter((_, i) => i !== place)} : put(place, a);
  }
  if (place >= 0) return undefined;
  const free = g?.indexOf(a) ?? -1;
  if (free >= 0) return put(free, groupAddress);
  const next = g?.length ?? 0;
  // In the place of another group the node would leave that one without anybody's knowing.
  if (next >= slotCount) throw new Reason(t('GroupsNumberMax8'));
  return put(next, groupAddress);
}

/** Gives all group addresses of the node after the change, and rejects when the node keeps those it had. */
export async function setNodeGroupAddr(
  {view, actions, current}: ListContext,
  {node: listed, groupAddress, toDel = false, isCascading}: Change & {isCascading?: boolean},
): Promise<number[]> {
  const node = current(listed);
  const {m: macAddress, a: meshAddress} = node;
  const {meshModule: module, meshTotalOfGroupIndex} = view().device;
  let slots: Slots | undefined;
  try {
    slots = slotsAfter({node, groupAddress, toDel}, meshTotalOfGroupIndex);
    // A string of a cascade listens to its group in the first slot, whatever the record says.
    if (isCascading) slots = {groupIndex: 0, groupAddresses: slots?.groupAddresses ?? node.g ?? []};
  } catch (failure) {
    log.warn(`The groups of ${macAddress} stay:`, failure);
    throw failure;
  }
  if (!slots) return node.g ?? [];
  const {groupIndex, groupAddresses} = slots;
  if (config.swGroup && !isCascading) {
    actions.setNodeSwGroupAddr({macAddress, groupAddresses});
    return groupAddresses;
  }
  if (!module) throw new Reason(t('NotConnect'));
  const request = {
    toDel,
    macAddress,
    meshAddress,
    groupIndex,
    groupAddress: module.del4GroupStillSendOriginGroupAddress
      ? groupAddress
      : (groupAddresses[groupIndex] ?? meshAddress),
    groupAddresses,
    module,
  };
  try {
    await outcome(actions.setNodeGroupAddr, request);
  } catch (failure) {
    log.warn(`${macAddress} was not told its groups:`, failure);
    throw failure;
  }
  return groupAddresses;
}
