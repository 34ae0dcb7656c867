/*
 * Lets the user choose a file in the browser's dialog and writes its bytes to the cache folder of
 * the files door, so that callers get a path. Both pickers share `pick` and differ in the filter.
 */
import {door} from '../backing';
import {files} from '../files';
import type {PickedFile} from './types';

const chosen = (accept: string) =>
  new Promise<File | undefined>((resolve) => {
    const input = document.createElement('input');
    input.type = 'file';
    input.accept = accept;
    input.onchange = () => resolve(input.files?.[0]);
    // Without this the promise would stay pending after a cancel.
    input.oncancel = () => resolve(undefined);
    input.click();
  });

async function pick(accept: string): Promise<PickedFile | undefined> {
  const file = await chosen(accept);
  if (!file) return undefined;
  const folder = `${files.folders.cache}/picked`;
  await files.makeFolder(folder);
  const path = `${folder}/${file.name}`;
  await files.write(path, new Uint8Array(await file.arrayBuffer()));
  return {path, name: file.name};
}

export const pickers = door('pickers', {
  photo: () => pick('image/*'),
  document: (type = '') => pick(type),
});
