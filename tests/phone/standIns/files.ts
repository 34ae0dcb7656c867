// Files as the package for them treats them: outside its own folders the app may touch only what is there already.

import {SharedObject} from './sharedObjects';

const DOCUMENTS = '/data/files';
const CACHE = '/data/cache';
/** The phone has made it, and gives it to other apps than this one. */
const FOREIGN = '/storage/emulated/0/Android/data';

/** by path; a folder has no content */
const content = new Map<string, Uint8Array | undefined>([
  [DOCUMENTS, undefined],
  [CACHE, undefined],
  [FOREIGN, undefined],
]);

/** bytes that the phone still takes */
export const disk = {room: Number.POSITIVE_INFINITY};

const pathOf = (uri: string) => decodeURIComponent(uri.replace(/^file:\/\//, '')).replace(/(.)\/+$/, '$1');
const bytesOf = (given: string | Uint8Array) => (typeof given === 'string' ? new TextEncoder().encode(given) : given);
const isInside = (path: string, folder: string) => path.startsWith(`${folder}/`);
const mayTouch = (path: string) => [DOCUMENTS, CACHE].some((own) => path === own || isInside(path, own));

class Entry extends SharedObject {
  constructor(public uri: string) {
    super();
  }
  get path() {
    if (!mayTouch(pathOf(this.uri))) throw new Error(`Missing 'WRITE' permission for accessing the file ${this.uri}.`);
    return pathOf(this.uri);
  }
  get exists() {
    return content.has(this.path);
  }
  validatePath() {}
  info() {
    const size = content.get(this.path)?.length;
    return {exists: this.exists, size, uri: this.uri, modificationTime: Date.now(), creationTime: Date.now()};
  }
  delete() {
    for (const path of [...content.keys()]) if (path === this.path || isInside(path, this.path)) content.delete(path);
  }
  async copy(to: Entry) {
    content.set(to.path, content.get(this.path));
  }
  async move(to: Entry) {
    await this.copy(to);
    content.delete(this.path);
    this.uri = to.uri;
  }
}

class FileSystemFile extends Entry {
  get size() {
    return content.get(this.path)?.length ?? null;
  }
  /** On a full phone a text fails, and of bytes the rest is left out without a word. */ write(
    given: string | Uint8Array,
    {append = false} = {},
  ) {
    const before = (append && content.get(this.path)) || new Uint8Array();
    const bytes = bytesOf(given);
    const added = bytes.subarray(0, disk.room);
    if (typeof given === 'string' && added.length < bytes.length) throw new Error('ENOSPC (No space left on device)');
    const all = new Uint8Array(before.length + added.length);
    all.set(before);
    all.set(added, before.length);
    content.set(this.path, all);
  }
  async bytes() {
    const bytes = content.get(this.path);
    if (!bytes) throw new Error(`${this.path} (No such file or directory)`);
    return bytes;
  }
  async text() {
    return new TextDecoder().decode(await this.bytes());
  }
}

class FileSystemDirectory extends Entry {
  create() {
    if (!this.exists) content.set(this.path, undefined);
  }
  listAsRecords() {
    const inside = [...content].filter(
      ([path]) => isInside(path, this.path) && !path.slice(this.path.length + 1).includes('/'),
    );
    return inside.map(([path, bytes]) => ({isDirectory: !bytes, uri: `file://${path}`}));
  }
}

export const fileSystem = {
  FileSystemFile,
  FileSystemDirectory,
  documentDirectory: `file://${DOCUMENTS}/`,
  cacheDirectory: `file://${CACHE}/`,
  bundleDirectory: 'asset:///',
  info(uri: string) {
    const path = pathOf(uri);
    return {exists: content.has(path), isDirectory: content.has(path) ? !content.get(path) : null};
  },
};
