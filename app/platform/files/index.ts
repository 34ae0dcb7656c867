/*
 * Carries out the file operations on the phone through expo-file-system. Callers give plain paths,
 * which become file URIs just before each call, and the async wrappers turn what the package
 * throws into rejections. The app's own folders are made when this module loads, so they are there
 * before the first call.
 */
import {Directory, File, Paths} from 'expo-file-system';
import type {Files} from './types';
import {pathOf, uriOf} from './uris';

const file = (path: string) => new File(uriOf(path));
const folder = (path: string) => new Directory(uriOf(path));
/**
 * A path where nothing exists gives a File, so callers that care must ask whether it exists.
 */
const at = (path: string) => (Paths.info(uriOf(path)).isDirectory ? folder(path) : file(path));

function made(path: string): string {
  folder(path).create({intermediates: true, idempotent: true});
  return path;
}

const documents = pathOf(Paths.document.uri);

/** A phone that is full leaves out the rest of the bytes, and says nothing. */
function put(path: string, content: string | Uint8Array, append = false): void {
  const target = file(path);
  // Overwriting starts from 0, appending from the present size: 10 bytes added to 100 must give
  // 110.
  const before = append && target.exists ? target.size : 0;
  target.write(content, {append});
  // Texts are not measured, because their length counts UTF-16 units and not bytes: "ä" has length
  // 1 but takes 2 bytes.
  if (typeof content !== 'string' && target.size !== before + content.length)
    throw new Error(`There is no room for all of ${path}.`);
}

async function relocate(how: 'copy' | 'move', from: string, to: string) {
  const source = at(from);
  // Only files overwrite; a folder goes on to the check for a free place.
  if (source instanceof File) return source[how](file(to), {overwrite: true});
  if (Paths.info(uriOf(to)).exists) throw new Error(`${to} exists.`);
  return source[how](folder(to));
}

// The package touches nothing outside the app's own folders that is not there already, not even its place on the shared
// storage.
const external = made(`${documents}/external`);

export const files: Files = {
  folders: {documents, external, pictures: made(`${external}/Pictures`), cache: pathOf(Paths.cache.uri)},
  exists: async (path) => Paths.info(uriOf(path)).exists,
  async stat(path) {
    const entry = at(path);
    const {exists, size = 0, modificationTime = 0} = entry.info();
    if (!exists) throw new Error(`${path} does not exist.`);
    const isFolder = entry instanceof Directory;
    return {
      size: isFolder ? 0 : size,
      modifiedAt: modificationTime,
      isFolder,
    };
  },
  list: async (path) =>
    folder(path)
      .list()
      .map((entry) => entry.name),
  makeFolder: async (path) => void made(path),
  readText: async (path) => file(path).text(),
  readBytes: async (path) => file(path).bytes(),
  write: async (path, content) => put(path, content),
  append: async (path, content) => put(path, content, true),
  copy: (from, to) => relocate('copy', from, to),
  move: (from, to) => relocate('move', from, to),
  async remove(path) {
    // Asked first, so that removing what is not there is no failure.
    if (Paths.info(uriOf(path)).exists) at(path).delete();
  },
  uri: async (path) => uriOf(path),
};
