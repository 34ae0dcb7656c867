// Files that tell a string where each of its bulbs hangs: a grid of cells, and the bulbs in each cell.

import {always, list, readFields, record, u8, u16be, writeFields} from '../mesh/packets/fields';
import {normalize} from '../utils/numbers';

interface PlacedBulb {
  /** cell */
  bulbsX: number;
  bulbsY: number;
  /** place in the shape, 0..1; -1: none */
  left: number;
  top: number;
}

const SIZE = 20;

const head = {width: u8, height: u8};
/** Bulbs of a cell lie one after the other in the list of numbers, from `first` on. */
const cells = {cells: list(record({first: u16be, unused: always(0), count: u8}))};
const numbers = {length: u16be, numbers: list(u16be, {count: 'length'})};

/** Two bytes a bulb, in the order along the wire. */
export const genBulbsShapeV1 = ({bulbsRaw = []}: {bulbsRaw?: readonly PlacedBulb[]} = {}): number[] =>
  bulbsRaw.flatMap(({bulbsX, bulbsY}) => [bulbsX, bulbsY]);

const isInGrid = (place: number) => place >= 0 && place < SIZE;

/** The bulbs of each cell of the grid; `bulbsLength` is how many the string has. */
export function genBulbsShapeV2({
  bulbsRaw = [],
  bulbsLength = 200,
}: {
  bulbsRaw?: readonly PlacedBulb[];
  bulbsLength?: number;
} = {}): number[] {
  const inCells = Array.from({length: SIZE * SIZE}, (): number[] => []);
  for (const [bulb, {bulbsX, bulbsY, left}] of bulbsRaw.entries()) {
    if (left !== -1 && isInGrid(bulbsX) && isInGrid(bulbsY)) inCells[bulbsY * SIZE + bulbsX]?.push(bulb);
  }
  let next = 0;
  const table = inCells.map(({length: count}) => {
    const first = count ? next : 0;
    next += count;
    return {first, count, unused: undefined};
  });
  const placed = inCells.flat();
  const spare = Array<number>(Math.max(0, bulbsLength - placed.length)).fill(0);
  return [
    ...writeFields(head, {width: SIZE, height: SIZE}),
    ...writeFields(cells, {cells: table}),
    ...writeFields(numbers, {length: bulbsLength, numbers: [...placed, ...spare]}),
  ];
}

const CELL_BYTES = 4;
const HEAD_BYTES = 2;
/** Bulbs of one cell stand this much of a cell apart. */
const STEP = 1 / 5;

/** The bulbs that have a place, in the order along the wire. */
export function deGenBulbsShapeV2({bulbsShapeArray}: {bulbsShapeArray: readonly number[]}): PlacedBulb[] {
  const {width, height} = readFields(head, bulbsShapeArray);
  const end = HEAD_BYTES + CELL_BYTES * width * height;
  const table = readFields(cells, bulbsShapeArray.slice(HEAD_BYTES, end)).cells;
  const list = readFields(numbers, bulbsShapeArray.slice(end));

  // As one number each, they sort by bulb and then by cell.
  const places = table.flatMap(({first, count}, cell) =>
    list.numbers.slice(first, first + count).map((bulb) => bulb * table.length + cell),
  );
  const inOrder = Float64Array.from(places).sort();
  const shown = Array<number>(table.length).fill(0);
  const bulbs: PlacedBulb[] = [];
  for (const [i, place] of inOrder.entries()) {
    const cell = place % table.length;
    if (place === inOrder[i - 1] || place >= list.length * table.length) continue;
    const [bulbsX, bulbsY] = [cell % width, Math.floor(cell / width)];
    const aside = shown[cell]++ * STEP;
    bulbs.push({bulbsX, bulbsY, left: normalize((bulbsX + aside) / width), top: normalize((bulbsY + aside) / height)});
  }
  return bulbs;
}
