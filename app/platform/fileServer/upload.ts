import type {Files} from '../files/types';
import {bytesOf, find, formReader, joined, type Sink} from './form';
import type {AcceptFile} from './types';

export interface Upload {
  received(data: Uint8Array): void;
  /** The sender has gone. */
  broken(): void;
}

const HEAD_END = bytesOf('\r\n\r\n');
const HEAD_LIMIT = 16384;

/**
 * One request. The file grows beside its place and is moved there when it is whole, so that nobody finds half a file.
 * `answer` is called once.
 */
export function upload(files: Files, accept: AcceptFile, answer: (text: 'Suss' | 'fail') => void): Upload {
  let head: Uint8Array | undefined = new Uint8Array(0);
  let body: ((piece: Uint8Array) => boolean) | undefined;
  let folder = '';
  let target: string | undefined;
  let ended = false;
  // Writes follow one another; a failed one spoils those after it.
  let written = Promise.resolve();

  const then = (work: () => Promise<void>) => {
    written = written.then(work);
    written.catch(() => undefined);
  };
  const partial = () => `${target}.part`;

  function end(whole: boolean) {
    if (ended) return;
    ended = true;
    if (target && whole) then(() => files.move(partial(), target as string));
    written
      .then(() => answer(target && whole ? 'Suss' : 'fail'))
      .catch(() => answer('fail'))
      .finally(() => target && files.remove(partial()));
  }

  function open(name: string, fileName?: string): Sink {
    if (name === 'path') {
      return (piece) => {
        folder += new TextDecoder().decode(piece);
      };
    }
    if (name === 'uploadfile') target ??= accept(folder, fileName ?? '');
    if (name !== 'uploadfile' || !target) return () => undefined;
    // The first upload finds no folder yet.
    const place = target.slice(0, target.lastIndexOf('/'));
    then(() => files.makeFolder(place));
    then(() => files.write(partial(), ''));
    return (piece) => then(() => files.append(partial(), piece));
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
      const piece = head ? readHead(joined(head, data)) : data;
      if (!piece || ended) return;
      try {
        if (body?.(piece)) end(true);
      } catch {
        end(false);
      }
    },
    broken: () => end(false),
  };
}
