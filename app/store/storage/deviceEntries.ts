// The process may end between any two storage calls. What is found then must be sound, and no key and no sequence
// number may be missing.

import type {KeyValueStore} from '../../platform/keyValueStore/types';
import {LOG} from '../../utils/log';
import {isRecord} from '../device/input';
import {DEVICE, type Fields, isMeshEntry, isSame, isSameList, join, split} from './deviceParts';
import {toJsonGently} from './gentleJson';
import type {Found, SealedEntries} from './sealedEntries';
import {takeBack} from './takeBack';

const log = LOG.extend('STORAGE');
/** Lists writes that only make sense together; it is there until the last of them is done. */
const CHANGES = 'deviceChanges';

/** entry and its sealed text; without a text the entry goes */
type Change = [entry: string, text: string | null];

export interface StoredDevice {
  record: Fields;
  /** an entry was there that could not be read */
  isIncomplete: boolean;
  /** all meshes lie in one entry, as earlier versions wrote them */
  isOneEntry: boolean;
}

export function deviceEntries(store: KeyValueStore, entries: SealedEntries) {
  /** What an entry holds: the record last written to it, or the text read from it; nothing while that is uncertain. */
  const known = new Map<string, unknown>();
  let changesMayWait = true;
  /** Reading failed before it was clear which meshes there are. */
  let isBlind = false;
  /** Entries that were put aside and are part of the record again; they go with the next write. */
  let restored: string[] = [];

  async function carryOut(changes: Change[]) {
    for (const [entry, text] of changes) {
      if (text === null) await store.removeItem(entry);
      else await store.setItem(entry, text);
    }
  }

  async function finishChanges() {
    if (!changesMayWait) return;
    const found = await entries.read(CHANGES, Array.isArray);
    if (found.is === 'sound') await carryOut(found.value as Change[]);
    if (found.is !== 'absent') await store.removeItem(CHANGES);
    changesMayWait = false;
  }

  const readMesh = (entry: string): Promise<Found> =>
    entries.read(entry, isRecord).catch((error) => {
      log.warn(`The entry ${entry} cannot be read now:`, error);
      return {is: 'lost'};
    });

  const meshEntries = async () => (await store.getAllKeys()).filter(isMeshEntry);

  async function read(): Promise<StoredDevice | undefined> {
    isBlind = true;
    entries.doubt(DEVICE);
    await finishChanges();
    const main = await entries.read(DEVICE, isRecord);
    const names = main.is === 'absent' ? [] : await meshEntries();
    const found = await Promise.all(names.map(readMesh));
    isBlind = false;
    known.clear();
    if (main.is === 'absent') return undefined;

    const meshes = new Map<string, Fields>();
    [main, ...found].forEach((entry, i) => {
      if (entry.is !== 'sound') return;
      const name = i ? (names[i - 1] as string) : DEVICE;
      if (i) meshes.set(name, entry.value as Fields);
      if (entry.text !== undefined) known.set(name, entry.text);
    });
    const sound = main.is === 'sound' ? (main.value as Fields) : {};
    const aside = await entries.readAside(DEVICE);
    restored = [...takeBack(sound, meshes, aside)];
    return {
      ...join(sound, meshes, new Set(names.filter((_, i) => found[i]?.is === 'lost'))),
      isIncomplete: [main, ...found].some((entry) => entry.is === 'lost'),
    };
  }

  /** The entries whose record is not what they hold, with their new text. */
  async function changesOf(records: Iterable<[string, Fields]>): Promise<Change[]> {
    const changes: Change[] = [];
    for (const [entry, record] of records) {
      const before = known.get(entry);
      if (isSame(before, record)) continue;
      const text = await toJsonGently(record);
      if (text === before) known.set(entry, record);
      else changes.push([entry, await entries.seal(text)]);
    }
    return changes;
  }

  async function write(state: Fields): Promise<void> {
    await finishChanges();
    const present = await meshEntries();
    const unseen = new Set(present.filter((entry) => entries.isUnseen(entry) || (isBlind && !known.has(entry))));
    const {main, meshes} = split(state, unseen);

    const gone = present.filter((entry) => !meshes.has(entry) && !unseen.has(entry));
    const ofMeshes = [...(await changesOf(meshes)), ...[...gone, ...restored].map((entry): Change => [entry, null])];
    const ofMain = await changesOf([[DEVICE, main]]);
    if (ofMain.length) await entries.release(DEVICE);

    // A node may have moved from one mesh to another: either both are written or none.
    const before = known.get(DEVICE);
    const isLocalMeshSame = !ofMain.length || (isRecord(before) && isSameList(before.ndata, main.ndata));
    const belongTogether = ofMeshes.length + (isLocalMeshSame ? 0 : 1) > 1;
    // The main entry comes last, as it names the order of the meshes.
    const changes = [...ofMeshes, ...ofMain];
    for (const [entry] of changes) known.set(entry, undefined);
    if (belongTogether) {
      changesMayWait = true;
      await store.setItem(CHANGES, JSON.stringify(changes));
    }
    await carryOut(changes);
    if (belongTogether) await store.removeItem(CHANGES);
    changesMayWait = false;
    restored = [];
    for (const [entry] of changes) known.set(entry, entry === DEVICE ? main : meshes.get(entry));
  }

  async function remove(): Promise<void> {
    await store.removeItem(CHANGES);
    changesMayWait = false;
    for (const entry of [...(await meshEntries()), DEVICE]) {
      await store.removeItem(entry);
      forget(entry);
    }
    isBlind = false;
  }

  /** To be called for an entry that is gone. */
  function forget(entry: string) {
    known.delete(entry);
    entries.forget(entry);
  }

  return {read, write, remove, forget};
}
