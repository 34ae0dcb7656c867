import type {Files} from '../files/types';
import {bytesOf, find, formReader, joined, type Sink} from './form';
import type {AcceptFile} from './types';

export interface Upload {
  /** Where more has come than the disk has taken, the promise ends when it has: until then nothing more should be read. */
  received(data: Uint8Array): void | Promise<void>;
  /** The sender has gone. */
  broken(): void;
}

const HEAD_END = bytesOf('\r\n\r\n');
const HEAD_LIMIT = 16384;
const FOLDER_LIMIT = 1024;
/** Bytes of all files that are on their way: several times the app itself. Anybody in the local network may send. */
const FILES_LIMIT = 512 * 1024 * 1024;

/** ms; whoever is silent for longer has gone, and leaves room for others */
const SILENCE_MS = 60_000;

/** Bytes of all senders that may wait in memory for the disk. */
const WAITING_LIMIT = 1024 * 1024;
let waiting = 0;

/** Bytes received, by the place where the file grows. */
const growing = new Map<string, number>();

/** Each upload has a place of its own. */
function partialOf(target: string): string {
  for (let n = 1; ; n++) {
    const partial = `${target}.${n}.part`;
    if (!growing.has(partial)) return partial;
  }
}

/** Takes away what is left of uploads to this place that the end of the app has cut off. */
export async function clearParts(files: Files, target: string): Promise<void> {
  const [folder, name] = [target.slice(0, target.lastIndexOf('/')), target.slice(target.lastIndexOf('/') + 1)];
  if (!(await files.exists(folder))) return;
  for (const each of await files.list(folder)) {
    const path = `${folder}/${each}`;
    if (each.startsWith(`${name}.`) && /\.\d+\.part$/.test(each) && !growing.has(path)) await files.remove(path);
  }
}

/**
 * One request. The file grows beside its place and is moved there when it is whole, so that nobody finds half a file.
 * `answer` is called once.
 */
export function upload(
  files: Files,
  accept: AcceptFile,
  answer: (text: 'Suss' | 'fail') => void,
  filesLimit = FILES_LIMIT,
): Upload {
  let head: Uint8Array | undefined = new Uint8Array(0);
  let body: ((piece: Uint8Array) => boolean) | undefined;
  let folder = '';
  let target: string | undefined;
  let partial = '';
  let ended = false;
  let broken = false;
  let silence: ReturnType<typeof setTimeout> | undefined;
  // Writes follow one another; a failed one spoils those after it.
  let written = Promise.resolve();

  const then = (work: () => Promise<void>) => {
    written = written.then(() => (broken ? undefined : work()));
    written.catch(() => undefined);
  };

  async function clear() {
    if (!partial) return;
    await files.remove(partial);
    growing.delete(partial);
  }

  function end(whole: boolean) {
    if (ended) return;
    ended = true;
    clearTimeout(silence);
    broken = !whole;
    if (target && whole) then(() => files.move(partial, target as string));
    written
      .then(() => answer(target && whole ? 'Suss' : 'fail'))
      .catch(() => answer('fail'))
      .finally(clear);
  }

  function append(piece: Uint8Array) {
    growing.set(partial, (growing.get(partial) ?? 0) + piece.length);
    const sum = [...growing.values()].reduce((all, size) => all + size, 0);
    if (sum > filesLimit) throw new Error('More is sent than there is room for.');
    waiting += piece.length;
    const taken = () => {
      waiting -= piece.length;
    };
    then(() => files.append(partial, piece));
    written.then(taken, taken);
  }

  function open(name: string, fileName?: string): Sink {
    if (name === 'path') {
      return (piece) => {
        folder += new TextDecoder().decode(piece);
        if (folder.length > FOLDER_LIMIT) throw new Error('No folder has such a name.');
      };
    }
    if (name === 'uploadfile') target ??= accept(folder, fileName ?? '');
    if (name !== 'uploadfile' || !target || partial) return () => undefined;
    partial = partialOf(target);
    growing.set(partial, 0);
    // The first upload finds no folder yet.
    const place = target.slice(0, target.lastIndexOf('/'));
    then(() => files.makeFolder(place));
    then(() => files.write(partial, ''));
    return append;
  }

  /** What follows the head, once that is complete. */
  function readHead(data: Uint8Array): Uint8Array | undefined {
    head = data;
    const at = find(data, HEAD_END);
    if (at < 0 && data.length > HEAD_LIMIT) end(false);
    if (at < 0) return undefined;
    const text = new TextDecoder().decode(data.slice(0, at));
    const boundary = text.match(/^content-type:.*boundary="?([^"\r\n;]+)/im)?.[1];
    head = undefined;
    if (!boundary || !text.startsWith('POST /api/uploadtodir ') || /^transfer-encoding:/im.test(text)) end(false);
    else body = formReader(boundary, open);
    return data.slice(at + HEAD_END.length);
  }

  return {
    received(data) {
      if (ended) return;
      clearTimeout(silence);
      silence = setTimeout(() => end(false), SILENCE_MS);
      const piece = head ? readHead(joined(head, data)) : data;
      if (!piece || ended) return;
      try {
        if (body?.(piece)) end(true);
      } catch {
        end(false);
      }
      return waiting > WAITING_LIMIT ? written.catch(() => undefined) : undefined;
    },
    broken: () => end(false),
  };
}
