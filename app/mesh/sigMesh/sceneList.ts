import {u16, writeFields} from '../packets/fields';

const COUNT_BYTES = 2;
const ENTRY_BYTES = 4;

/** The file that plays scenes one after the other: their number, place and length of each, then the packets. */
export function arrayList2Data(packets: readonly number[][]): number[] {
  let offset = COUNT_BYTES + ENTRY_BYTES * packets.length;
  const index = packets.flatMap(({length}) => {
    const entry = writeFields({offset: u16, length: u16}, {offset, length});
    offset += length;
    return entry;
  });
  return [...writeFields({count: u16}, {count: packets.length}), ...index, ...packets.flat()];
}
