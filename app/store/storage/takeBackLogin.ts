import type {KeyValueStore} from '../../platform/keyValueStore/types';
import {asRecord} from '../device/input';
import type {UserState} from '../user';
import {entryOfCopy, type SealedEntries} from './sealedEntries';

/** The login comes last: it tells that the others are in their place. */
const slices = ['localPersistence', 'local', 'textile', 'user'];

interface Entries {
  read(key: string): Promise<unknown>;
  write(key: string, value: unknown): Promise<void>;
  remove: KeyValueStore['multiRemove'];
}

export const isLoggedIn = (user: unknown) => !!asRecord<UserState>(user).secret;

/** Who has logged in since has chosen everything anew; else it is as it was. */
export async function takeBackLogin(
  {readAside, forgetCopies}: Pick<SealedEntries, 'readAside' | 'forgetCopies'>,
  {read, write, remove}: Entries,
) {
  // An earlier login that cannot be read yet must not come back after this one has ended.
  if (isLoggedIn(await read('user'))) await forgetCopies('user');
  const copies = await readAside((entry) => slices.includes(entry));
  if (!copies.length) return;
  const newest = new Map([...copies].reverse().map(([name, value]) => [entryOfCopy(name), value]));
  const isLost = isLoggedIn(newest.get('user')) && !isLoggedIn(await read('user'));
  for (const slice of slices) {
    if (newest.has(slice) && (isLost || (await read(slice)) === undefined)) await write(slice, newest.get(slice));
  }
  await remove(copies.map(([name]) => name));
}
