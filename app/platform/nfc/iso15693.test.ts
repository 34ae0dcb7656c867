/*
 * Runs the tag commands against a simulated chip that answers raw frames from an array. Since it
 * refuses wide reads, the tests show that `read` splits its requests suitably.
 */
import {expect, test} from 'vitest';
import {iso15693} from './iso15693';

const tag = {id: '01020304050607E0'};
const uid = [1, 2, 3, 4, 5, 6, 7, 0xe0];

/** 256 blocks; reads of more than 32 blocks or across a sector are refused, as many chips do. */
function chip() {
  // 251 instead of 256 keeps sectors distinct: byte 256 holds 5, not 0.
  const memory = Uint8Array.from({length: 1024}, (_, i) => i % 251);
  const transceive = async ([flags, code, ...rest]: number[]): Promise<number[]> => {
    if (flags !== 0x22 || rest.splice(0, 8).join() !== uid.join()) return [];
    const [block, ...data] = rest;
    if (code === 0x21) {
      memory.set(data, block * 4);
      return data.length === 4 ? [0] : [1, 0x0f];
    }
    // The count in the frame is one less than the blocks wanted: block 30 with 3 ends at 33, in
    // the next sector, and is refused.
    const last = block + data[0];
    return code === 0x23 && last < 256 && last >> 5 === block >> 5
      ? [0, ...memory.slice(block * 4, last * 4 + 4)]
      : [1, 0x10];
  };
  return {memory, ...iso15693(transceive)};
}

test('reads exactly the bytes asked for, across the sectors of the memory', async () => {
  const {memory, read} = chip();
  expect(await read(tag, 1)).toEqual(memory.slice(4, 8));
  expect(await read(tag, 20, 301)).toEqual(memory.slice(80, 381));
  // 25 bytes need 7 blocks, 250 to 256, and the last lies beyond the memory.
  await expect(read(tag, 250, 25)).rejects.toThrow('refused');
  await expect(read({id: 'FF'.repeat(8)}, 0)).rejects.toThrow('no answer');
});

test('writes whole blocks and leaves the following one alone', async () => {
  const {memory, write} = chip();
  const after = memory.slice(520, 524);
  await write(tag, 128, Uint8Array.of(1, 2, 3, 4, 5));
  expect([...memory.slice(512, 524)]).toEqual([1, 2, 3, 4, 5, 0, 0, 0, ...after]);
});
