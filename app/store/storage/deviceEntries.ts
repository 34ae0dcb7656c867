// The process may end between any two storage calls. What is found then must be sound, and no key and no sequence
// number may be missing.

import type {KeyValueStore} from '../../platform/keyValueStore/types';
import {LOG} from '../../utils/log';
import {isRecord} from '../device/input';
import {sameValue} from '../device/keep';
import {aboveNoted, DEVICE, type Fields, isMeshEntry, join, split, withUnnamedLost} from './deviceParts';
import {toJsonGently} from './gentleJson';
import {fromEntry, type Held, isAhead, NUMBERS, newlyWritten, noteFor, toEntry} from './meshNumbers';
import type {Change, PendingChanges} from './pendingChanges';
import type {Found, SealedEntries} from './sealedEntries';
import {allNumbers, takeBack} from './takeBack';

const log = LOG.extend('STORAGE');
/** Lists writes that only make sense together; it is there until the last of them is done. */
const CHANGES = 'deviceChanges';

interface StoredDevice {
  record: Fields;
  /** an entry was there that could not be read */
  isIncomplete: boolean;
  /** all meshes lie in one entry, as earlier versions wrote them */
  isOneEntry: boolean;
}

export function deviceEntries(store: KeyValueStore, entries: SealedEntries, pending: PendingChanges) {
  /** What the entries hold; nothing for one while that is uncertain. */
  const known = new Map<string, Held>();
  /** What is noted in the entry of the sequence numbers, or will be with the next write. */
  let numbers: Fields = {};
  /** The migration changes what it was given, and with it what is known. */
  let lastRead: Fields | undefined;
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

  /** Rejects when they cannot be carried out, unless that `mayWait`: then the entries are read with them. */
  async function finishChanges({mayWait = false} = {}) {
    if (!changesMayWait) return;
    const found = await entries.read(CHANGES, Array.isArray);
    const changes = found.is === 'sound' ? (found.value as Change[]) : [];
    pending.set(changes);
    try {
      await carryOut(changes);
      await entries.release(CHANGES);
      if (found.is !== 'absent') await store.removeItem(CHANGES);
    } catch (error) {
      if (!mayWait) throw error;
      log.warn('Noted changes cannot be carried out now:', error);
      return;
    }
    pending.set([]);
    changesMayWait = false;
  }

  const readMesh = (entry: string): Promise<Found> =>
    entries.read(entry, isRecord).catch((error) => {
      log.warn(`The entry ${entry} cannot be read now:`, error);
      return {is: 'lost'};
    });

  const meshEntries = async () => (await pending.ahead.getAllKeys()).filter(isMeshEntry);

  async function read(): Promise<StoredDevice | undefined> {
    isBlind = true;
    entries.doubt(DEVICE);
    await finishChanges({mayWait: true});
    const later = await entries.read(NUMBERS, isRecord);
    const main = await entries.read(DEVICE, isRecord);
    const names = main.is === 'absent' ? [] : await meshEntries();
    const found = await Promise.all(names.map(readMesh));
    const copies = await entries.readAside((entry) => [DEVICE, NUMBERS].includes(entry) || isMeshEntry(entry));
    isBlind = false;
    known.clear();
    numbers = allNumbers(later.is === 'sound' ? (later.value as Fields) : {}, copies);
    if (main.is === 'absent') return undefined;

    const sound = main.is === 'sound' ? {...(main.value as Fields)} : {};
    if (main.is === 'sound' && main.isSealed) known.set(DEVICE, {record: main.value as Fields});
    const meshes = new Map<string, Fields>();
    found.forEach((entry, i) => {
      if (entry.is !== 'sound') return;
      const name = names[i] as string;
      const held = fromEntry(entry.value as Fields, numbers);
      if (entry.isSealed) known.set(name, held);
      meshes.set(name, later.is === 'lost' ? aboveNoted(sound, name, held.record) : held.record);
    });
    const {record, isOneEntry} = join(sound, meshes, new Set(names.filter((_, i) => found[i]?.is === 'lost')));
    const back = takeBack(record, copies, numbers);
    restored = back.done;
    const isIncomplete = [main, ...found].some((entry) => entry.is === 'lost');
    lastRead = isIncomplete ? withUnnamedLost(back.record) : back.record;
    return {record: lastRead, isOneEntry, isIncomplete};
  }

  async function write(state: Fields): Promise<void> {
    await finishChanges();
    if (state === lastRead) known.clear();
    lastRead = undefined;
    const present = await meshEntries();
    const unseen = new Set(present.filter((entry) => entries.isUnseen(entry) || (isBlind && !known.has(entry))));
    const {main, meshes} = split(state, unseen);

    const before = new Map(known);
    const next = new Map<string, Held>();
    const changes: Change[] = [];
    const change = async (entry: string, record: Fields) =>
      changes.push([entry, await entries.seal(await toJsonGently(record))]);
    let noted = numbers;
    for (const [entry, record] of meshes) {
      const held = before.get(entry);
      const isSame = !!held && isAhead(held, record) && sameValue(held.record, record);
      const note = isSame ? undefined : held && noteFor(held, record);
      if (note) noted = {...noted, [String(held?.mark)]: note};
      const now = held && (isSame || note) ? {...held, record} : newlyWritten(record);
      next.set(entry, now);
      if (now.mark !== held?.mark) await change(entry, toEntry(now));
    }
    // With those that were put aside, whose copies go.
    if (noted !== numbers || restored.length) await change(NUMBERS, noted);
    numbers = noted;
    const gone = present.filter((entry) => !meshes.has(entry) && !unseen.has(entry));
    changes.push(...[...gone, ...restored].map((entry): Change => [entry, null]));

    // A node may have moved from one mesh to another: either both are written or none.
    const mainBefore = before.get(DEVICE)?.record;
    const belongTogether = changes.length + (sameValue(mainBefore?.ndata, main.ndata) ? 0 : 1) > 1;
    next.set(DEVICE, {record: main});
    // The main entry comes last, as it names the order of the meshes.
    if (!sameValue(mainBefore, main)) {
      await change(DEVICE, main);
      await entries.release(DEVICE);
    }
    for (const [entry] of changes) known.delete(entry);
    if (belongTogether) {
      changesMayWait = true;
      await store.setItem(CHANGES, JSON.stringify(changes));
    }
    await carryOut(changes);
    if (belongTogether) await store.removeItem(CHANGES);
    changesMayWait = false;
    restored = [];
    for (const [entry, held] of next) known.set(entry, held);
    // Their meshes have been written anew or are gone.
    for (const [entry, {mark}] of before) if (mark && next.get(entry)?.mark !== mark) delete numbers[mark];
  }

  async function remove(): Promise<void> {
    await store.removeItem(CHANGES);
    pending.set([]);
    changesMayWait = false;
    for (const entry of [...(await meshEntries()), NUMBERS, DEVICE]) {
      await store.removeItem(entry);
      forget(entry);
    }
    isBlind = false;
  }

  /** To be called for an entry that is gone. */
  function forget(entry: string) {
    known.delete(entry);
    if (entry === NUMBERS) numbers = {};
    if (entry === CHANGES) pending.set([]);
    entries.forget(entry);
  }

  return {read, write, remove, forget};
}
