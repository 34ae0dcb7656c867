// The light strings of a cascaded group make one picture: every member has a rectangle of bulbs in it. Rectangles hold
// whole bulbs, both ends included; columns grow to the right, rows downward.

import type {MeshNode, ProgramPart} from './records';

/** What a measured layout says of a string's size, in bulbs. */
interface BulbsSize {
  macAddress: string;
  bulbsWidth?: number;
  bulbsHeight?: number;
}

interface Sizes {
  bulbsShape?: readonly BulbsSize[] | null;
  defaultNodeWidth?: number;
  defaultNodeHeight?: number;
}

type Placed = ProgramPart & Required<Pick<ProgramPart, 'lt' | 'tp' | 'rt' | 'bm'>>;

export function getNodeWidthHeight({
  node,
  bulbsShape,
  defaultNodeWidth = 20,
  defaultNodeHeight = 20,
}: Sizes & {node: Pick<MeshNode, 'm' | 'p'> | undefined}) {
  const shape = node && bulbsShape?.find(({macAddress}) => macAddress === node.m);
  if (shape?.bulbsWidth && shape.bulbsHeight) return {nodeWidth: shape.bulbsWidth, nodeHeight: shape.bulbsHeight};
  const {x = 0, y = 0} = node?.p ?? {};
  // A string of one row or column hangs in a way that nobody has told yet.
  return x > 1 && y > 1 ? {nodeWidth: x, nodeHeight: y} : {nodeWidth: defaultNodeWidth, nodeHeight: defaultNodeHeight};
}

/** Parts without a rectangle join the top row, to the right of all that have one. */
function placed(parts: readonly ProgramPart[], sizeOf: (part: ProgramPart) => {nodeWidth: number; nodeHeight: number}) {
  let free = parts.reduce((end, {rt = -1}) => Math.max(end, rt + 1), 0);
  return parts.map((part): Placed => {
    if (part.lt !== undefined) return {...part} as Placed;
    const {nodeWidth, nodeHeight} = sizeOf(part);
    const lt = free;
    free += nodeWidth;
    return {...part, lt, tp: 0, rt: free - 1, bm: nodeHeight - 1};
  });
}

/** The canvas, and the strings in the order of the cascade: by columns from the left, within a column from the top. */
export function getCascadeLayout2d({
  program_parts,
  nodes = [],
  ...sizes
}: Sizes & {program_parts?: readonly ProgramPart[] | null; nodes?: readonly MeshNode[]}) {
  const nodeAt = new Map([...nodes].reverse().map((node) => [node.a, node]));
  const sizeOf = ({a}: {a: number}) => getNodeWidthHeight({...sizes, node: nodeAt.get(a)});
  const parts = placed(program_parts ?? [], sizeOf);
  const largest = (extent: (part: Placed) => number) => parts.reduce((most, part) => Math.max(most, extent(part)), 0);

  const inOrder = parts
    .filter(({lt}) => Number.isInteger(lt) && lt >= 0)
    .sort((one, other) => one.lt - other.lt || one.tp - other.tp)
    .flatMap(({a}) => nodeAt.get(a) ?? []);
  if (inOrder.length !== nodes.length) {
    console.warn(`getCascadeLayout2d error: ${inOrder.length} ${nodes.length}`);
  }
  const ordered = inOrder.length === nodes.length ? inOrder : [...nodes];
  const partAt = new Map([...parts].reverse().map((part) => [part.a, part]));
  return {
    program_parts: parts as ProgramPart[],
    nodes: ordered,
    groupWidth: largest(({rt}) => rt + 1),
    groupHeight: largest(({bm}) => bm + 1),
    largestWidth: largest((part) => sizeOf(part).nodeWidth),
    largestHeight: largest((part) => sizeOf(part).nodeHeight),
    nodeXs: ordered.map(({a}) => partAt.get(a)?.lt ?? 0),
    nodeYs: ordered.map(({a}) => partAt.get(a)?.tp ?? 0),
    nodeWidths: ordered.map((node) => sizeOf(node).nodeWidth),
    nodeHeights: ordered.map((node) => sizeOf(node).nodeHeight),
  };
}

export type CascadeLayout2d = ReturnType<typeof getCascadeLayout2d>;

/** The two edges of a rectangle along one axis. */
type Axis = readonly ['lt', 'rt'] | readonly ['tp', 'bm'];
const ACROSS: Axis = ['lt', 'rt'];
const DOWN: Axis = ['tp', 'bm'];

function moveTo(part: ProgramPart, [start, end]: Axis, position: number) {
  const size = (part[end] ?? 0) - (part[start] ?? 0);
  part[start] = position;
  part[end] = position + size;
}

/** Packs parts from 0 on, without gaps, in their present order. */
function align(parts: readonly ProgramPart[], axis: Axis) {
  const [start, end] = axis;
  let next = 0;
  for (const part of [...parts].sort((one, other) => (one[start] ?? 0) - (other[start] ?? 0))) {
    moveTo(part, axis, next);
    next = (part[end] ?? 0) + 1;
  }
}

/** Moves all parts together so that the first row or column in use is 0. */
function squeeze(parts: readonly ProgramPart[], axis: Axis) {
  const first = Math.min(...parts.map((part) => part[axis[0]] ?? 0));
  for (const part of parts) moveTo(part, axis, (part[axis[0]] ?? 0) - first);
}

interface Parts {
  program_parts: readonly ProgramPart[];
}

// These four change the parts that they are given.
export const alignTpProgramParts = ({currTpProgramParts}: {currTpProgramParts: readonly ProgramPart[]}) =>
  align(currTpProgramParts, ACROSS);
export const alignLtProgramParts = ({currLtProgramParts}: {currLtProgramParts: readonly ProgramPart[]}) =>
  align(currLtProgramParts, DOWN);
export const squeezeTpProgramParts = ({program_parts}: Parts) => squeeze(program_parts, DOWN);
export const squeezeLtProgramParts = ({program_parts}: Parts) => squeeze(program_parts, ACROSS);

/**
 * The parts after the user has dragged one. With direction "x" it joins the row nearest to the target, at the place of
 * its left edge; otherwise the nearest column.
 */
export function getMovedProgramParts({
  program_parts,
  srcNode,
  tgtBounds: {left, top, right, bottom},
  direction = 'x',
}: Parts & {
  srcNode: Pick<MeshNode, 'a'>;
  tgtBounds: {left: number; top: number; right: number; bottom: number};
  direction?: 'x' | 'y';
}): ProgramPart[] {
  const parts = program_parts.map((part) => ({...part}));
  const moved = parts.find(({a}) => a === srcNode.a);
  const others = parts.filter(({a}) => a !== srcNode.a);
  if (!moved || others.length === 0) return parts;

  const [along, across] = direction === 'x' ? [ACROSS, DOWN] : [DOWN, ACROSS];
  const [target, from, to] = direction === 'x' ? [top, left, right] : [left, top, bottom];
  const distance = (part: ProgramPart) => Math.abs((part[across[0]] ?? 0) - target);
  const nearest = others.reduce((best, part) => (distance(part) < distance(best) ? part : best));
  const line = nearest[across[0]] ?? 0;
  moveTo(moved, across, line);
  Object.assign(moved, {[along[0]]: from, [along[1]]: to});
  align(
    parts.filter((part) => part[across[0]] === line),
    along,
  );
  squeeze(parts, across);
  return parts;
}

const alignedToY = new Set([9, 11, 24, 35, 40, 41, 44, 62, 63]);

/** Effects that a picture in two dimensions lays along its y axis. */
export const isSimxyAlignY = ({sceneId}: {sceneId: number}) => alignedToY.has(sceneId);
