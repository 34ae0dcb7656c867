// Files and messages of the threads that the phones and gateways of a mesh share.

import {fromBase64, toBase64} from '../../platform/base64';
import type {PeerFile} from '../../platform/peerNode/types';
import {peerNode} from './peerNode';

export const textToBase64 = (text: string) => toBase64(new TextEncoder().encode(text));

interface Page {
  /** absent: all of them */
  thread?: string;
  offset?: string;
  limit: number;
}

export interface ReadFile {
  /** ms */
  date: number;
  /** nothing for a file that is no JSON */
  content: unknown;
}

/** of messages, where nobody says how many */
const USUAL_LIMIT = 100;

/** Async, so that a node that is missing is a rejection like every other failure. */
export const p2pService = {
  accountGet: async () => ({peers: (await peerNode().accountPeers()).map((id) => ({id}))}),
  fileContent: async (hash: string) => ({data: await peerNode().fileContent(hash)}),
  /** The file holds the Base64 text itself; the node wants the bytes of every file in Base64 once more. */
  filesAddData: async ({thread, base64, caption = ''}: {thread: string; base64: string; caption?: string}) =>
    peerNode().addFile(textToBase64(base64), thread, caption),
  filesList: async ({thread, offset = '', limit}: Page) => ({items: await peerNode().files(thread, offset, limit)}),
  ipfsPeer: async () => peerNode().ownId(),
  messagesAdd: async ({thread, body}: {thread: string; body: string}) => peerNode().addMessage(thread, body),
  messagesList: async ({thread = '', offset = '', limit = USUAL_LIMIT}: Partial<Page>) => ({
    items: await peerNode().messages(thread, offset, limit),
  }),
  threadsList: async () => ({items: await peerNode().threads()}),
};

/** ms */
export const dateOf = ({date: {seconds, nanos}}: Pick<PeerFile, 'date'>) =>
  seconds * 1000 + Math.trunc(nanos / 1_000_000);

/** Anybody in a thread can add files; one that is damaged must not hide the others. */
function contentOf(base64: string): unknown {
  try {
    return JSON.parse(new TextDecoder().decode(fromBase64(base64)));
  } catch {
    return undefined;
  }
}

const MOST_KEPT = 20;
/** What was read last, by hash: a file never changes, and lists of files are asked for again and again. */
const contents = new Map<string, unknown>();

export async function readFile(file: PeerFile): Promise<ReadFile> {
  const [{hash}] = file.files.map((each) => each.file);
  const content = contents.has(hash) ? contents.get(hash) : contentOf((await p2pService.fileContent(hash)).data);
  contents.delete(hash);
  contents.set(hash, content);
  for (const oldest of contents.keys()) {
    if (contents.size <= MOST_KEPT) break;
    contents.delete(oldest);
  }
  return {date: dateOf(file), content};
}

/** One after another: the first that cannot be had ends it. */
export async function readFiles(page: Page): Promise<ReadFile[]> {
  const read: ReadFile[] = [];
  for (const file of (await p2pService.filesList(page)).items) read.push(await readFile(file));
  return read;
}

const MOST_SEARCHED = 100;

/** Everything that the node has, of all threads. */
export async function allFiles(): Promise<PeerFile[]> {
  for (let limit = MOST_SEARCHED; ; limit *= 10) {
    const {items} = await p2pService.filesList({limit});
    if (items.length < limit) return items;
  }
}

/** The newest file that is wanted, beyond the first ones. Reads no more of them than it must. */
export async function findFile(
  {thread, skip}: {thread?: string; skip: number},
  isWanted: (file: ReadFile) => unknown,
): Promise<ReadFile | undefined> {
  const {items} = await p2pService.filesList({thread, limit: MOST_SEARCHED});
  for (const item of items.slice(skip)) {
    const file = await readFile(item);
    if (await isWanted(file)) return file;
  }
  return undefined;
}
