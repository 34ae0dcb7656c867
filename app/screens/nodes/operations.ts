// What pages use of this room without its looks.

import type {Actions} from '../../cloud/actions';
import {findGroupLater, getGroupOfNode} from '../../common/groupQueries';
import type {MeshGroup, MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import type {RootState} from '../../store/rootReducer';
import {viewOf} from '../../store/view';
import {sleepWhile} from '../../utils/timing';
import {addNodes2Group, delNodes4Group} from './groups/members';
import {isTelling, noteUnsure} from './groups/notes';
import {createNodeList} from './list/instance';
import type {MeshNodeListInstance} from './list/types';

export {isTelling};

interface Surroundings {
  getState(): RootState;
  actions: Actions;
  /** that members join and leave */
  group: MeshGroup;
}

const listOf = ({getState, actions, group}: Surroundings) =>
  createNodeList({getState, actions, props: () => ({isClaimed: true, group})});

/** What a list of members can do, where none is drawn. */
export const operationsOn = (surroundings: Surroundings): MeshNodeListInstance => listOf(surroundings).list;

/** Longer than any lamps take that the user has chosen meanwhile. */
const OTHERS_MS = 600_000;
const LOOK_MS = 500;

async function finish({getState, actions}: Omit<Surroundings, 'group'>): Promise<void> {
  await sleepWhile(() => isTelling(actions), OTHERS_MS, LOOK_MS);
  for (const before of viewOf(getState()).mesh?.b_screen_groups ?? []) {
    const {mesh, nodesFetched} = viewOf(getState());
    const group = findGroupLater(mesh?.b_screen_groups, before);
    const {joining = [], leaving = []} = group ?? {};
    if (!group || !(joining.length || leaving.length)) continue;
    const {context} = listOf({getState, actions, group});
    const isElsewhere = (node: MeshNode) => !!config.mutexGroup && !!getGroupOfNode({meshs: mesh && [mesh], node});
    const out = nodesFetched.filter(({a}) => leaving.includes(a));
    const noted = nodesFetched.filter(({a}) => joining.includes(a));
    const into = noted.filter((node) => !isElsewhere(node));
    noteUnsure(actions, noted.filter(isElsewhere), group.group_address);
    // Some may have left the network since.
    const addresses = (nodes: MeshNode[]) => nodes.map(({a}) => a);
    actions.saveMeshGroup({...group, joining: addresses(into), leaving: addresses(out)}, true);
    if (out.length) await delNodes4Group(context, out);
    if (into.length) await addNodes2Group(context, {nodes: into, group});
  }
}

const finishing = new WeakMap<Actions, Promise<void>>();

/** What an earlier run of the app has begun: lamps that were to join or leave a group are told again. */
export function finishChanges(surroundings: Omit<Surroundings, 'group'>): Promise<void> {
  const {actions} = surroundings;
  // Each link asks for it: what the one before has left over has its turn then.
  const next = (finishing.get(actions) ?? Promise.resolve()).then(() => finish(surroundings));
  finishing.set(
    actions,
    next.catch(() => undefined),
  );
  return next;
}
