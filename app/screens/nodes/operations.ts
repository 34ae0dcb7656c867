// What pages use of this room without its looks.

import type {Actions} from '../../cloud/actions';
import {getGroupOfNode} from '../../common/groupQueries';
import type {MeshGroup, MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import type {RootState} from '../../store/rootReducer';
import {viewOf} from '../../store/view';
import {isAdding} from './groups/members';
import {createNodeList} from './list/instance';
import type {MeshNodeListInstance} from './list/types';

interface Surroundings {
  getState(): RootState;
  actions: Actions;
  /** that members join and leave */
  group: MeshGroup;
}

/** What a list of members can do, where none is drawn. */
export const operationsOn = ({getState, actions, group}: Surroundings): MeshNodeListInstance =>
  createNodeList({getState, actions, props: () => ({isClaimed: true, group})}).list;

/** What an earlier run of the app has begun: lamps that were to join a group are told again, and listed there. */
export async function finishJoins({getState, actions}: Omit<Surroundings, 'group'>): Promise<void> {
  if (isAdding()) return;
  const {mesh, nodesFetched} = viewOf(getState());
  const isElsewhere = (node: MeshNode) => config.mutexGroup && getGroupOfNode({meshs: mesh && [mesh], node});
  for (const group of mesh?.b_screen_groups ?? []) {
    const {joining} = group;
    if (!joining?.length) continue;
    const nodes = nodesFetched.filter((node) => joining.includes(node.a) && !isElsewhere(node));
    if (nodes.length) await operationsOn({getState, actions, group}).addNodes2Group({nodes, group});
    else actions.saveMeshGroup({...group, joining: []}, true);
  }
}
