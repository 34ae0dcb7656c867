// What the phone stores of lamps that are being told of a group: the app may end meanwhile, and a lamp that gives no answer may
// have obeyed.

import type {Actions} from '../../../cloud/actions';
import type {MeshGroup, MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {outcome} from '../../../store/outcome';
import {messageOf} from '../../../utils/messageOf';
import {type ListContext, log} from '../list/context';

const running = new WeakMap<Actions, number>();

/** Lamps that are noted have their turn now. Other notes are of an earlier run of the app. */
export const isTelling = (actions: Actions): boolean => !!running.get(actions);

/** Whether they listen to the group is found out as soon as they are heard. */
export function noteUnsure(actions: Actions, nodes: readonly MeshNode[], groupAddress: number): void {
  if (!nodes.length || groupAddress === config.groupAddress2GenLater) return;
  actions.saveMeshNodes(nodes.map(({m, unsure = []}) => ({m, unsure: [...new Set([...unsure, groupAddress])]})));
}

interface Told {
  nodes: readonly MeshNode[];
  group: MeshGroup;
  as: 'joining' | 'leaving';
}

/** `tell` gives those that have agreed. */
export async function whileNoted(
  context: ListContext,
  {nodes, group, as}: Told,
  tell: () => Promise<MeshNode[]>,
): Promise<MeshNode[]> {
  const {actions, current, currentGroup} = context;
  if (config.swGroup) return tell();
  const addresses = new Set(nodes.map(({a}) => a));
  const {group_address} = group;

  async function note(isNoted: boolean): Promise<void> {
    const now = currentGroup(group);
    if (!now) return;
    const others = now[as]?.filter((a) => !addresses.has(a)) ?? [];
    actions.saveMeshGroup({...now, group_address, [as]: isNoted ? [...others, ...addresses] : others}, true);
    await outcome(actions.storeNow, {slice: 'device' as const}).catch((failure) =>
      log.warn('Lamps that are told of a group are not stored:', messageOf(failure)),
    );
  }

  running.set(actions, (running.get(actions) ?? 0) + 1);
  try {
    await note(true);
    const done = await tell();
    const others = nodes.filter((node) => !done.includes(node));
    noteUnsure(actions, others.map(current), group_address);
    await note(false);
    return done;
  } finally {
    running.set(actions, (running.get(actions) ?? 1) - 1);
  }
}
