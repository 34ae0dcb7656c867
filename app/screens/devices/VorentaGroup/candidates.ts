import {getNodesInGroup} from '../../../common/groupQueries';
import {getModelIdStringType} from '../../../common/nodeKinds';
import type {MeshGroup, MeshNode} from '../../../common/records';

/** Members, and lamps that are on their way into the group. */
export function lampsOf(group: MeshGroup, nodesFetched: readonly MeshNode[]): MeshNode[] {
  const {joining} = group;
  const members = getNodesInGroup({group, nodesFetched});
  if (!joining?.length) return members;
  return [...members, ...nodesFetched.filter((node) => joining.includes(node.a) && !members.includes(node))];
}

interface CandidateSearch {
  /** valid ones of the mesh */
  nodes: readonly MeshNode[];
  groups: readonly MeshGroup[];
  /** the group that they may join */
  group: MeshGroup;
  /** node type; absent: all */
  model?: number;
  /** a lamp is in one group at most */
  isExclusive: boolean;
}

/** Lamps of the mesh that may join the group, in the order of the mesh. */
export function candidatesOf({nodes, groups, group, model, isExclusive}: CandidateSearch): MeshNode[] {
  const others = groups.filter((other) => !other.is_all_group);
  const taken = new Set((isExclusive ? [...others, group] : [group]).flatMap((one) => lampsOf(one, nodes)));
  return nodes.filter(
    (node) =>
      !taken.has(node) && getModelIdStringType({node}) !== 'sensor' && (model === undefined || node.t === model),
  );
}
