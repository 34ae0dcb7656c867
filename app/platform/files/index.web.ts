/*
 * Keeps a tree of files in one IndexedDB table, with the full path as key. There are no links
 * between entries: a folder is an entry without data, and its content is the range of keys that
 * begin with its path and a slash. Writing therefore insists on an existing parent, or files would
 * lie where no listing of folders leads. Checks and changes of one operation use the same store
 * within one run, so nothing comes between them.
 */
import {door} from '../backing';
import {indexedTable, requested} from '../indexedTable';
import type {FileStat, Files} from './types';

// One entry a path. A folder has no data.
interface Entry {
  /**
   * An empty file has an array of length 0, which is still truthy, so it is not mistaken for a
   * folder.
   */
  data?: Uint8Array<ArrayBuffer>;
  modifiedAt: number;
}

const folders = {documents: '/documents', external: '/external', pictures: '/pictures', cache: '/cache'};
const table = indexedTable('files');

/**
 * "/documents/a.txt" gives "/documents", and "/documents" gives the empty path, which counts as a
 * root.
 */
const parent = (path: string) => path.slice(0, path.lastIndexOf('/'));
const isRoot = (path: string) => path === '' || Object.values(folders).includes(path);
/** all that is below a folder: "0" follows "/" */
const below = (path: string) => IDBKeyRange.bound(`${path}/`, `${path}0`, true, true);

async function find(store: IDBObjectStore, path: string): Promise<Entry | undefined> {
  // Roots exist without being stored, so a new database can be written to at once, and a root that
  // was removed is merely empty.
  return (await requested<Entry | undefined>(store.get(path))) ?? (isRoot(path) ? {modifiedAt: 0} : undefined);
}

async function need(store: IDBObjectStore, path: string): Promise<Entry> {
  const entry = await find(store, path);
  if (!entry) throw new Error(`${path} does not exist.`);
  return entry;
}

async function needFolder(store: IDBObjectStore, path: string) {
  if ((await need(store, path)).data) throw new Error(`${path} is no folder.`);
}

async function needData(store: IDBObjectStore, path: string) {
  const {data} = await need(store, path);
  if (!data) throw new Error(`${path} is a folder.`);
  return data;
}

/**
 * Copies given bytes into a buffer of their own. Storing a view would take its whole underlying
 * buffer along, however small the view.
 */
const bytesOf = (content: string | Uint8Array) =>
  typeof content === 'string' ? new TextEncoder().encode(content) : new Uint8Array(content);

function joined(before: Uint8Array, added: Uint8Array) {
  const all = new Uint8Array(before.length + added.length);
  all.set(before);
  all.set(added, before.length);
  return all;
}

const put = (path: string, content: string | Uint8Array, keep: boolean) =>
  table.run('readwrite', async (store) => {
    // Reading and writing share one transaction. IndexedDB runs overlapping readwrite transactions
    // on a store one after another, so no append works from outdated content.
    const before = await find(store, path);
    if (before && !before.data) throw new Error(`${path} is a folder.`);
    await needFolder(store, parent(path));
    const now = Date.now();
    const added = bytesOf(content);
    // Appending stores the whole file again, so its cost grows with what is there already.
    const data = keep && before?.data ? joined(before.data, added) : added;
    store.put({data, modifiedAt: now} satisfies Entry, path);
  });

const relocate = (from: string, to: string, keep: boolean) =>
  table.run('readwrite', async (store) => {
    const entry = await need(store, from);
    const target = await find(store, to);
    // Only a file onto a file may go on; as soon as one of the two is a folder, the place must be
    // free.
    if (target && !(entry.data && target.data)) throw new Error(`${to} exists.`);
    // The slashes keep "/a0" from counting as inside "/a". Equal paths are refused as well, since
    // a move would otherwise delete what it has just written.
    if (`${to}/`.startsWith(`${from}/`)) throw new Error(`${to} lies in ${from}.`);
    await needFolder(store, parent(to));
    // Both lists come in ascending order of keys, so the same index means the same entry.
    const inside = await Promise.all([requested(store.getAllKeys(below(from))), requested(store.getAll(below(from)))]);
    store.put(entry, to);
    // Only the front of the path changes: from "/documents/a" to "/documents/moved", the key
    // "/documents/a/b/two.bin" keeps "/b/two.bin" and gets the new beginning.
    for (const [i, path] of inside[0].entries()) store.put(inside[1][i], to + String(path).slice(from.length));
    if (keep) return;
    store.delete(from);
    store.delete(below(from));
  });

const readBytes = (path: string) => table.run('readonly', (store) => needData(store, path));

const browserFiles: Files = {
  folders,
  exists: (path) => table.run('readonly', async (store) => !!(await find(store, path))),
  stat: (path) =>
    table.run('readonly', async (store): Promise<FileStat> => {
      const {data, modifiedAt} = await need(store, path);
      return {size: data?.length ?? 0, modifiedAt, isFolder: !data};
    }),
  list: (path) =>
    table.run('readonly', async (store) => {
      await needFolder(store, path);
      // One more than the path's length, to drop the slash too.
      const inside = (await requested(store.getAllKeys(below(path)))).map((key) => String(key).slice(path.length + 1));
      // A slash left in the name means that it lies deeper; the folder it is in has an entry of
      // its own.
      return inside.filter((name) => !name.includes('/'));
    }),
  makeFolder: (path) =>
    table.run('readwrite', async (store) => {
      const now = Date.now();
      // Walks down from the top: "/documents/a/b" gives "/documents", "/documents/a" and then the
      // whole path, when no slash is left. A file on the way is met before anything below it is
      // stored.
      for (let end = path.indexOf('/', 1); ; end = path.indexOf('/', end + 1)) {
        const step = end < 0 ? path : path.slice(0, end);
        if (await find(store, step)) await needFolder(store, step);
        else store.put({modifiedAt: now} satisfies Entry, step);
        if (end < 0) return;
      }
    }),
  readText: async (path) => new TextDecoder().decode(await readBytes(path)),
  readBytes,
  write: (path, content) => put(path, content, false),
  append: (path, content) => put(path, content, true),
  copy: (from, to) => relocate(from, to, true),
  move: (from, to) => relocate(from, to, false),
  remove: (path) =>
    table.run('readwrite', (store) => {
      // Removes the entry itself and then its range, which is empty for a file.
      store.delete(path);
      store.delete(below(path));
    }),
  // Each call makes a new address, which keeps its copy of the bytes until it is revoked or the
  // page goes.
  uri: async (path) => URL.createObjectURL(new Blob([await readBytes(path)])),
};

export const files = door('files', browserFiles);
