import type {Nfc, NfcDiscovery, NfcTag} from '../../../app/platform/nfc/types';
import type {Phone, TagWork} from '../building';

/** The memory of a tag, as the phone reaches it. */
export interface TagMemory {
  /** 16 hex digits, upper case */
  id: string;
  /** blocks of 4 bytes */
  bytes: Uint8Array;
  readRegister?(register: number): Uint8Array;
  writeRegister?(register: number, data: Uint8Array): void | Promise<void>;
  /** What goes wrong with the next command. A write that is refused fills half of what it should. */
  outcome?(work: TagWork): 'refused' | 'lost' | undefined;
  /** The phone has written. */
  changed?(): void;
  /** The phone's field has gone. */
  released?(): void | Promise<void>;
}

const BLOCK = 4;

/** The phone's NFC reader. `hold` brings a tag into its field, nothing takes the tag away. */
export function createNfc(phone: Pick<Phone, 'nfc'> = {}): Nfc & {hold(tag?: TagMemory): void} {
  let discovery: NfcDiscovery | undefined;
  let held: TagMemory | undefined;

  const reached = ({id}: NfcTag): TagMemory => {
    if (held?.id !== id) throw new Error('The tag is out of reach.');
    return held;
  };
  const tellHeld = () => {
    if (held) discovery?.found({id: held.id});
  };

  return {
    hold(tag) {
      held = tag;
      tellHeld();
    },
    discover(newDiscovery) {
      if (phone.nfc === 'missing') return newDiscovery.missing();
      if (phone.nfc === 'off') return newDiscovery.disabled();
      discovery = newDiscovery;
      discovery.promptNeeded();
      setTimeout(tellHeld, 0);
    },
    async stop() {
      const released = discovery && held?.released?.();
      discovery = undefined;
      await released;
    },
    async read(tag, startBlock, length = BLOCK) {
      const {bytes, outcome} = reached(tag);
      if (outcome?.('tagRead')) throw new Error('The tag refused.');
      const start = startBlock * BLOCK;
      if (start + length > bytes.length) throw new Error('Beyond the memory of the tag.');
      return bytes.slice(start, start + length);
    },
    async write(tag, startBlock, data) {
      const memory = reached(tag);
      const start = startBlock * BLOCK;
      const end = start + Math.ceil(data.length / BLOCK) * BLOCK;
      if (end > memory.bytes.length) throw new Error('Beyond the memory of the tag.');
      const outcome = memory.outcome?.('tagWrite');
      if (outcome === 'lost') return;
      const written = outcome ? data.subarray(0, data.length / 2) : data;
      memory.bytes.fill(0, start, end).set(written, start);
      memory.changed?.();
      if (outcome) throw new Error('The tag refused.');
    },
    readRegister: async (tag, register) => reached(tag).readRegister?.(register) ?? new Uint8Array(1),
    writeRegister: async (tag, register, data) => reached(tag).writeRegister?.(register, data),
    select: async (tag) => !reached(tag).outcome?.('tagSelect'),
  };
}
