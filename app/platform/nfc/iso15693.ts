// Commands of ISO 15693 to a tag that is named by its identifier. A block holds 4 bytes.

import type {Nfc} from './types';

/** high data rate, addressed */
const FLAGS = 0x22;
const READ_BLOCKS = 0x23;
const WRITE_BLOCK = 0x21;
const SELECT = 0x25;
// Registers are no part of the standard: these are the commands with which dynamic-tag chips read and write theirs.
const READ_REGISTER = 0xad;
const WRITE_REGISTER = 0xae;

/** Many chips answer no more in one go, and not beyond a sector of 32. */
const BLOCKS_AT_ONCE = 16;

/** Lowest byte first, as it goes over the air and as phones report it. The last but one names the chip's maker. */
const identifier = (id: string) => (id.match(/../g) ?? []).map((pair) => Number.parseInt(pair, 16));

export function iso15693(
  transceive: (frame: number[]) => Promise<number[]>,
): Pick<Nfc, 'read' | 'write' | 'readRegister' | 'writeRegister' | 'select'> {
  async function ask(frame: number[]): Promise<number[]> {
    const [flags, ...data] = await transceive(frame);
    if (flags === undefined) throw new Error('The tag gave no answer.');
    if (flags & 1) throw new Error(`The tag refused with code ${data[0]}.`);
    return data;
  }
  const command = (code: number, id: string, ...rest: number[]) => ask([FLAGS, code, ...identifier(id), ...rest]);
  const makerCommand = (code: number, id: string, ...rest: number[]) =>
    ask([FLAGS, code, identifier(id)[6], ...identifier(id), ...rest]);

  return {
    async read({id}, startBlock, length = 4) {
      const end = startBlock + Math.ceil(length / 4);
      const bytes: number[] = [];
      for (let block = startBlock; block < end; ) {
        const next = Math.min(end, (Math.floor(block / BLOCKS_AT_ONCE) + 1) * BLOCKS_AT_ONCE);
        const part = await command(READ_BLOCKS, id, block, next - block - 1);
        if (part.length !== (next - block) * 4) throw new Error('The tag left out a part of its memory.');
        bytes.push(...part);
        block = next;
      }
      return Uint8Array.from(bytes.slice(0, length));
    },
    async write({id}, startBlock, data) {
      for (let at = 0; at < data.length; at += 4) {
        const block = [...data.subarray(at, at + 4), 0, 0, 0].slice(0, 4);
        await command(WRITE_BLOCK, id, startBlock + at / 4, ...block);
      }
    },
    readRegister: async ({id}, register) => Uint8Array.from(await makerCommand(READ_REGISTER, id, register)),
    async writeRegister({id}, register, data) {
      await makerCommand(WRITE_REGISTER, id, register, ...data);
    },
    select: ({id}) =>
      command(SELECT, id).then(
        () => true,
        () => false,
      ),
  };
}
