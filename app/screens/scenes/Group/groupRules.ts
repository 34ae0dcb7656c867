// What may become of a group that is edited.

import type {MeshModule} from '../../../common/meshModule';
import type {MeshGroup, MeshNode} from '../../../common/records';
import {refusalOfGroupName} from '../../../common/saveNewGroup';
import {config} from '../../../configs/config';
import type {TextKey} from '../../../i18n';
import type {GroupChange} from '../../../store/changes';
import {getGroupAddr, getGroupAddrNum, getGroupAddrSlash, isSameBus} from './groupAddress';

interface Draft {
  name: string;
  /** name of the icon */
  icon: string;
  /** on its mesh or bus; undefined where the address tells none */
  number?: number;
}

export const draftOf = (group: MeshGroup, driver: MeshModule | undefined): Draft => ({
  name: group.name,
  icon: group.location_image ?? '',
  number: driver && getGroupAddrNum(group.group_address, driver),
});

/** What is to be saved, if anything; a name that cannot be taken leaves the old one, and `refusal` says why. */
export function editOf(
  group: MeshGroup,
  draft: Draft,
  {groups, driver}: {groups: readonly MeshGroup[]; driver: MeshModule | undefined},
): {request?: GroupChange; refusal?: TextKey} {
  const before = draftOf(group, driver);
  const name = draft.name.trim();
  if (name === before.name && draft.icon === before.icon && draft.number === before.number) return {};
  let newName = name;
  let group_address = group.group_address;
  if (driver && draft.number !== undefined && draft.number !== before.number) {
    group_address = getGroupAddr(group_address, draft.number, driver) ?? group_address;
    // A name that tells the address follows it.
    const isLabel = group.name === getGroupAddrSlash(group.group_address, before.number ?? 0);
    if (isLabel && name === group.name) newName = getGroupAddrSlash(group_address, draft.number);
  }
  const refusal = refusalOfGroupName(
    newName,
    groups.filter((other) => other !== group),
  );
  const request = {...group, newName: refusal ? group.name : newName, location_image: draft.icon, group_address};
  return {request, refusal};
}

const isMember = (group: MeshGroup, {a}: Pick<MeshNode, 'a'>) =>
  !!group.b_program_lists[0]?.b_program_parts.some((part) => part.a === a);

/** Who can join: where nodes belong to one group at most, those that are in none. */
export function nodesToAdd(
  group: MeshGroup,
  {groups, nodesFetched}: {groups: readonly MeshGroup[]; nodesFetched: readonly MeshNode[]},
): MeshNode[] {
  const excluding = config.mutexGroup ? groups.filter(({is_all_group}) => !is_all_group) : [group];
  const isOnBus = typeof group.group_address !== 'number';
  return nodesFetched.filter(
    (node) => !excluding.some((other) => isMember(other, node)) && (!isOnBus || isSameBus(node.a, group.group_address)),
  );
}

/** Where a member can move to. */
export const moveTargets = ({name, group_address}: MeshGroup, groups: readonly MeshGroup[]): MeshGroup[] =>
  groups.filter(
    (other) =>
      !other.is_all_group &&
      other.name !== name &&
      (typeof group_address === 'number'
        ? typeof other.group_address === 'number'
        : isSameBus(other.group_address, group_address)),
  );

export const stillMember = (group: MeshGroup | undefined, node: Pick<MeshNode, 'a'>) =>
  !!group && isMember(group, node);
