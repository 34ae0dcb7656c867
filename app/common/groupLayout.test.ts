/*
 * Checks the picture that a cascaded group's strings form: the size of each string, the places and
 * order the layout gives them, and the result of dragging one. Nodes and parts are small literals
 * linked by address, with 20 by 20 bulbs as the usual size.
 */
import {expect, it, vi} from 'vitest';
import {getCascadeLayout2d, getMovedProgramParts, getNodeWidthHeight} from './groupLayout';
import type {MeshNode, ProgramPart} from './records';

const node = (a: number, p?: MeshNode['p']) => ({a, m: `M${a}`, p}) as MeshNode;
/** a rectangle of 20 by 20 bulbs */
const part = (a: number, lt: number, tp: number) => ({a, lt, tp, rt: lt + 19, bm: tp + 19}) as ProgramPart;
const corners = (parts: ProgramPart[]) => parts.map(({a, lt, tp}) => [a, lt, tp]);

it('takes the size of a string from its measured shape, then its attributes', () => {
  // Only M1 has a measured shape, so node 2 falls back to its attributes, and to 20 by 20 where
  // one side is just 1.
  const bulbsShape = [{macAddress: 'M1', bulbsWidth: 7, bulbsHeight: 9}];
  expect(getNodeWidthHeight({node: node(1, {x: 3, y: 4}), bulbsShape})).toEqual({nodeWidth: 7, nodeHeight: 9});
  expect(getNodeWidthHeight({node: node(2, {x: 3, y: 4}), bulbsShape})).toEqual({nodeWidth: 3, nodeHeight: 4});
  expect(getNodeWidthHeight({node: node(2, {x: 1, y: 50})})).toEqual({nodeWidth: 20, nodeHeight: 20});
});

it('puts strings without a place side by side, whatever their widths', () => {
  const nodes = [node(1, {x: 30, y: 10}), node(2), node(3, {x: 5, y: 40})];
  // No part has a rectangle, so each starts where the last ended: 0, 30, then 30 + 20 = 50, and 55
  // wide in all.
  const layout = getCascadeLayout2d({program_parts: nodes.map(({a}) => ({a}) as ProgramPart), nodes});
  expect(layout).toMatchObject({
    groupWidth: 55,
    groupHeight: 40,
    nodeXs: [0, 30, 50],
    nodeWidths: [30, 20, 5],
    nodeHeights: [10, 20, 40],
    largestWidth: 30,
    largestHeight: 40,
  });
});

it('counts strings by columns, and from the top within one', () => {
  const nodes = [node(1), node(2), node(3)];
  const {nodes: ordered, nodeYs} = getCascadeLayout2d({
    program_parts: [part(1, 20, 0), part(2, 0, 20), part(3, 0, 0)],
    nodes,
  });
  expect(ordered.map(({a}) => a)).toEqual([3, 2, 1]);
  expect(nodeYs).toEqual([0, 20, 0]);
});

it('keeps the given order when parts and strings do not match', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  // Node 1 has no part, so one string is placed out of two; the layout warns and returns the nodes
  // as given.
  const {nodes} = getCascadeLayout2d({program_parts: [part(2, 0, 0)], nodes: [node(1), node(2)]});
  expect(nodes.map(({a}) => a)).toEqual([1, 2]);
  expect(warn).toHaveBeenCalledWith('getCascadeLayout2d error: 1 2');
  warn.mockRestore();
});

it.each([
  // the only part of the top row joins the row below, between its two
  [
    'x' as const,
    {left: 12, top: 15, right: 31, bottom: 34},
    [
      [1, 20, 0],
      [2, 0, 0],
      [3, 40, 0],
    ],
  ],
  [
    'y' as const,
    {left: 25, top: 30, right: 44, bottom: 49},
    [
      [1, 20, 20],
      [2, 0, 20],
      [3, 20, 0],
    ],
  ],
])('packs the line that a string is dragged to (%s)', (direction, tgtBounds, expected) => {
  // For "x", top 15 is nearest to row 20. Part 1 enters at 12, between 0 and 20; packing gives 0,
  // 20, 40, and the emptied top row closes up. For "y", left 25 is nearest to column 20, where
  // part 1 at 30 lands below part 3.
  const program_parts = [part(1, 0, 0), part(2, 0, 20), part(3, 20, 20)];
  const moved = getMovedProgramParts({program_parts, srcNode: node(1), tgtBounds, direction});
  expect(corners(moved)).toEqual(expected);
  // The move works on copies, so the input parts keep their places.
  expect(program_parts[0]).toEqual(part(1, 0, 0));
});
