// A device that has taken its data belongs to the network, whatever becomes of the app. Its key is written down before,
// and stays until the app has its record, or the device is free again.

import {isRecord} from '../../store/device/input';

const ENTRY = 'meshClaims';

export interface ClaimNote {
  mac: string;
  /** of the network, as 16 hex digits */
  networkId: string;
  address: number;
  elementCnt: number;
  /** 32 hex digits */
  deviceKey: string;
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
    return Array.isArray(stored) ? stored.filter(isNote) : [];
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
    add: (note: ClaimNote) => change((list) => [...list.filter(({mac}) => mac !== note.mac), note]),
    remove: (mac: string) => change((list) => list.filter((note) => note.mac !== mac)),
  };
}
