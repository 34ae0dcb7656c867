import {getNodesInGroup} from '../../../common/groupQueries';
import {getModelIdStringType} from '../../../common/nodeKinds';
import type {MeshGroup, MeshNode} from '../../../common/records';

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
  const taken = new Set(
    (isExclusive ? [...others, group] : [group]).flatMap((one) => getNodesInGroup({group: one, nodesFetched: nodes})),
  );
  return nodes.filter(
    (node) =>
      !taken.has(node) && getModelIdStringType({node}) !== 'sensor' && (model === undefined || node.t === model),
  );
}
