// A device that has taken its data belongs to the network, whatever becomes of the app. Its key is written down before,
// and stays until the app has its record, or the device is claimed anew.

import {isRecord} from '../../store/device/input';

const ENTRY = 'meshClaims';
/** Who has left long ago answers no more. Who has not can be claimed again. */
export const ASKS = 5;

export interface ClaimNote {
  mac: string;
  /** of the network, as 16 hex digits */
  networkId: string;
  address: number;
  elementCnt: number;
  /** 32 hex digits */
  deviceKey: string;
  /** how often it is still told to leave, where the app has no record of it */
  asks: number;
  /** It has left, and may be a member again: nodes that lose their power at once forget what they were told last. */
  hasLeft?: boolean;
  /** Key of its network, 32 hex digits. The app has no record of the device: whichever network is open may take it in. */
  netKey?: string;
}

export interface NoteStore {
  getItem(key: string): Promise<unknown>;
  setItem(key: string, value: unknown): Promise<void>;
}

const isNote = (value: unknown): value is ClaimNote =>
  isRecord(value) &&
  typeof value.mac === 'string' &&
  typeof value.networkId === 'string' &&
  Number.isInteger(value.address) &&
  Number.isInteger(value.elementCnt) &&
  /^[0-9a-f]{32}$/i.test(String(value.deviceKey));

export function createClaimNotes(store: NoteStore) {
  let notes: Promise<ClaimNote[]> | undefined;

  const read = async () => {
    const stored = await store.getItem(ENTRY);
    // Earlier versions asked for ever.
    return Array.isArray(stored) ? stored.filter(isNote).map((note) => ({...note, asks: note.asks ?? ASKS})) : [];
  };
  /** One change after another; rejects when it could not be stored. */
  function change(edit: (notes: ClaimNote[]) => ClaimNote[]): Promise<void> {
    const before = notes ?? read();
    const after = before.then(async (list) => {
      const edited = edit(list);
      if (edited.length !== list.length || edited.some((note, i) => note !== list[i]))
        await store.setItem(ENTRY, edited);
      return edited;
    });
    notes = after.catch(() => before);
    return after.then(() => undefined);
  }

  return {
    all: () => {
      notes ??= read();
      return notes;
    },
    add(...added: ClaimNote[]): Promise<void> {
      const macs = new Set(added.map(({mac}) => mac));
      return change((list) => [...list.filter(({mac}) => !macs.has(mac)), ...added]);
    },
    /** Its next question is spent. */
    noteAsked: (mac: string) =>
      change((list) => list.map((note) => (note.mac === mac ? {...note, asks: Math.max(0, note.asks - 1)} : note))),
    remove: (mac: string) => change((list) => list.filter((note) => note.mac !== mac)),
  };
}
