// Light strings that make one picture: where each of them lies in it, and what else their order changes.

import {getNodeWidthHeight} from '../../../common/groupLayout';
import type {MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {cascadeSwitch} from '../../../effects/cascade';
import {say} from '../../../utils/say';
import type {ListContext} from '../list/context';
import type {ListedNode, SimpleLayout} from '../list/types';

const sum = (sizes: readonly number[]) => sizes.reduce((all, size) => all + size, 0);
/**
 * The leading 0 makes an empty list give 0 instead of -Infinity.
 */
const most = (sizes: readonly number[]) => Math.max(0, ...sizes);

/** A row from left to right, or a column from top to bottom. */
export function getSimpleCascadeLayout2d(
  {view}: Pick<ListContext, 'view'>,
  nodes: readonly ListedNode[],
  direction: 'x' | 'y' = 'x',
): SimpleLayout {
  // Stands in for both width and height where a node has no size of its own.
  const {shapeBulbsWidth: size} = config;
  const {bulbsShape} = view().device;
  const sizes = nodes.map((node) =>
    getNodeWidthHeight({node, bulbsShape, defaultNodeWidth: size, defaultNodeHeight: size}),
  );
  const nodeWidths = sizes.map(({nodeWidth}) => nodeWidth);
  const nodeHeights = sizes.map(({nodeHeight}) => nodeHeight);
  const isRow = direction === 'x';
  // Each start is the sum of the lengths before it: 20, 30, 20 gives 0, 20, 50.
  const starts = (lengths: number[]) => lengths.map((_, i) => sum(lengths.slice(0, i)));
  const zeros = nodes.map(() => 0);
  // Along the direction the sizes add up; across it the first node alone decides, and 0 is used
  // without nodes. The largest sizes are given separately, so a taller second node shows up in
  // `largestHeight` but not in a row's `groupHeight`.
  return {
    groupWidth: isRow ? sum(nodeWidths) : (nodeWidths[0] ?? 0),
    groupHeight: isRow ? (nodeHeights[0] ?? 0) : sum(nodeHeights),
    nodeXs: isRow ? starts(nodeWidths) : zeros,
    nodeYs: isRow ? zeros : starts(nodeHeights),
    nodeWidths,
    nodeHeights,
    largestWidth: most(nodeWidths),
    largestHeight: most(nodeHeights),
  };
}

export function getNodesOn({view}: Pick<ListContext, 'view'>, nodes: readonly ListedNode[]): ListedNode[] {
  // An entry that is off, or has no address, turns into an empty array, which `flatMap` drops.
  const on = new Set(view().device.meshOnline.flatMap(({isOn, macAddress}) => (isOn && macAddress) || []));
  return nodes.filter(({m}) => on.has(m));
}

/** The cascaded groups that these nodes belong to, and for each of them its nodes. */
export function getCascadedInfo(
  {view}: Pick<ListContext, 'view'>,
  nodes: readonly ListedNode[],
): {groupNames: string[]; nodesList: ListedNode[][]} {
  const cascaded = (view().mesh?.b_screen_groups ?? []).filter((group) => group.is_cascaded);
  // A cascaded group of all nodes wins over the rest: it takes the given nodes as they are,
  // without looking at their group addresses. Otherwise each cascaded group gets the nodes that
  // carry its address, and groups left empty are dropped, so both result arrays stay in step.
  const all = cascaded.find((group) => group.is_all_group);
  const found = all
    ? [{name: all.name, members: [...nodes]}]
    : cascaded
        .map(({name, group_address}) => ({name, members: nodes.filter(({g}) => g?.includes(group_address))}))
        .filter(({members}) => members.length);
  return {groupNames: found.map(({name}) => name), nodesList: found.map(({members}) => members)};
}

/** One place up or down. The list shows it when the mesh has the new order. */
export function moveUpDown(context: ListContext, {m}: MeshNode, up: boolean) {
  const {view, actions} = context;
  // A copy, since the swap below must not reorder the list that is on show.
  const nodes = [...context.listed()] as MeshNode[];
  const from = nodes.findIndex((node) => node.m === m);
  const to = from + (up ? -1 : 1);
  // Covers a node that is not listed as well as both ends: moving index 0 up gives -1, moving the
  // last one down gives the length.
  if (from < 0 || to < 0 || to >= nodes.length) return;
  say('Moving', {ms: 1000});
  [nodes[from], nodes[to]] = [nodes[to], nodes[from]];
  const {mesh, device} = view();
  const group = context.group();
  // Outside a cascaded group, or without a driver, only the order is changed. In a cascade the
  // position in the picture depends on the order too, so the layout is worked out anew from the
  // swapped nodes, as a row.
  if (!group?.is_cascaded || !device.meshModule) return actions.alignSomeNodes(nodes);
  void cascadeSwitch({
    actions,
    groupsFetched: mesh?.b_screen_groups ?? [],
    groupSelected: group,
    meshModule: device.meshModule,
    nodesOnline: device.meshOnline,
    toOn: true,
    notSetNodeGroupAddr: true,
    nodes,
    layout2d: getSimpleCascadeLayout2d(context, nodes),
  });
}
