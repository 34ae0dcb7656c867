import {isNamedLike} from '../../../common/nodeFilters';
import type {MeshGroup} from '../../../common/records';

/** The groups whose name holds the text, in whatever case; all of them without a text. */
export function getGroupsShowing({
  groupName,
  groupsWithoutAll,
}: {
  groupName: string;
  groupsWithoutAll: readonly MeshGroup[];
}): readonly MeshGroup[] {
  const isFound = isNamedLike(groupName);
  return groupName.trim() ? groupsWithoutAll.filter(({name}) => isFound(name)) : groupsWithoutAll;
}

/** What a group is known by: its number on the server, or its name where only the phone has it. */
export const keyOfGroup = ({id, name}: Pick<MeshGroup, 'id' | 'name'>) => (id ? `#${id}` : name);

export const findGroup = (groups: readonly MeshGroup[], key: string) =>
  groups.find((group) => keyOfGroup(group) === key);
