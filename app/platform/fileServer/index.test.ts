/*
 * Drives uploads from the first byte to the file on disk. Some tests go through fileServer, with a
 * TCP server provided by the test that only keeps the handlers it is given; send then plays a
 * connection by calling them. Others call upload directly, where they need two senders at once, a
 * small limit, a slow disk or a clock of their own. Answers are given before the partial file is
 * cleared away, so what is left in the folder is polled with waitFor and not read once.
 */
import 'fake-indexeddb/auto';
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {provide} from '../backing';
import {files} from '../files';
import type {TcpPeer, TcpServerHandlers} from '../tcpServer/types';
import {fileServer} from '.';
import {upload} from './upload';

const folder = `${files.folders.external}/uploads`;
/**
 * Starts with a line break and dashes and ends with "\r\n--edge", the beginning of the real
 * delimiter "\r\n--edge-42". A reader that cuts at the first likeness, or forgets bytes it held
 * back, changes this text.
 */
const content = `\r\n--almost the boundary\r\n${'x'.repeat(300)}\r\n--edge`;
/**
 * An empty `end` leaves the file part open, as when a sender stops half-way; undefined keeps the
 * closing delimiter while later arguments are set.
 */
const form = (name: string, end = '\r\n--edge-42--\r\n', path = '/uploads', file = content) =>
  `POST /api/uploadtodir HTTP/1.1\r\nHost: panel\r\nContent-Type: multipart/form-data; boundary=edge-42\r\n\r\n` +
  `--edge-42\r\ncontent-disposition: form-data; name="path"\r\n\r\n${path}\r\n` +
  `--edge-42\r\ncontent-disposition: form-data; name="uploadfile"; filename="${name}"\r\n` +
  `Content-Type: application/octet-stream\r\n\r\n${file}${end}`;

let handlers: TcpServerHandlers;
let takeBack: () => void;

// The TCP server must be provided before start, because start calls listen, and that call fills
// `handlers`.
beforeEach(async () => {
  takeBack = provide({
    tcpServer: {
      available: true,
      listen: async (_port, given) => {
        handlers = given;
        return () => undefined;
      },
    },
  });
  // Folder and name are compared as a whole, so a name such as "../../etc/passwd" gets no target.
  await fileServer.start(8080, (where, name) =>
    where === '/uploads' && name === 'upgrade.apk' ? `${folder}/${name}` : undefined,
  );
});
afterEach(async () => {
  fileServer.stop();
  takeBack();
  // The next test begins without the folder, so its first upload also has to make it.
  await files.remove(folder);
});

/** Sends a request in pieces and gives the last line of the answer. */
async function send(request: string, pieceSize: number): Promise<string | undefined> {
  let answer = '';
  const close = vi.fn();
  const peer: TcpPeer = {
    remoteAddress: '10.0.0.2',
    remotePort: 4711,
    write: (data) => {
      answer += new TextDecoder().decode(data);
    },
    close,
  };
  const bytes = new TextEncoder().encode(request);
  // The promises of received are not awaited: pieces come in without regard to the disk, and their
  // order alone must keep the file right.
  for (let at = 0; at < bytes.length; at += pieceSize) handlers.received(peer, bytes.slice(at, at + pieceSize));
  // After a whole request this changes nothing, since the upload has ended already; after half a
  // request it is what brings about "fail".
  handlers.closed?.(peer);
  await vi.waitFor(() => expect(close).toHaveBeenCalledOnce());
  // The body follows the blank line and has no line break of its own, so the last line is exactly
  // the answer's text.
  return answer.split('\r\n').at(-1);
}

/**
 * Listing a missing folder throws, and a refused upload may never have made it.
 */
const left = async () => ((await files.exists(folder)) ? files.list(folder) : []);

// Pieces of 1 byte split each delimiter at each of its places, while the whole request is shorter
// than 1000 bytes and so comes in one piece with the two larger sizes.
test.each([1, 7, 1000, 100_000])('a file that comes in pieces of %i bytes is written as it was', async (pieceSize) => {
  expect(await send(form('upgrade.apk'), pieceSize)).toBe('Suss');
  expect((await files.readText(`${folder}/upgrade.apk`)) === content).toBe(true);
});

// Each case fails at another place: no target from accept, broken before the end, the request
// line, a path of 5000 characters where 1024 are allowed, and a head without a boundary.
test.each([
  ['a name that is not accepted', form('../../etc/passwd')],
  ['a sender that goes away half-way', form('upgrade.apk', '')],
  ['another address', form('upgrade.apk').replace('uploadtodir', 'other')],
  ['a text without an end', form('upgrade.apk', undefined, 'x'.repeat(5000))],
  ['a request without a form', 'POST /api/uploadtodir HTTP/1.1\r\n\r\nhello'],
])('%s is answered with "fail" and leaves no file', async (_, request) => {
  expect(await send(request, 500)).toBe('fail');
  await vi.waitFor(async () => expect(await left()).toEqual([]));
});

const bytes = (text: string) => new TextEncoder().encode(text);
/**
 * Gives the same target whatever the sender says, so that uploads compete for one place.
 */
const accept = () => `${folder}/upgrade.apk`;

test('of two senders at once each has its own file, and the last one to end is kept whole', async () => {
  const answers = vi.fn();
  const contents = ['a', 'b'].map((letter) => letter.repeat(3000));
  const uploads = contents.map((file) => ({
    ...upload(files, accept, answers),
    request: bytes(form('upgrade.apk', undefined, '/uploads', file)),
  }));
  // Slices alternate, so both uploads are open before either ends and their partial files need
  // different numbers.
  for (let at = 0; at < uploads[0].request.length; at += 500) {
    for (const {received, request} of uploads) received(request.slice(at, at + 500));
  }
  await vi.waitFor(() => expect(answers.mock.calls).toEqual([['Suss'], ['Suss']]));
  // Either text may win, depending on which move comes last; a mixture of "a" and "b" would be in
  // neither.
  expect(contents).toContain(await files.readText(accept()));
  await vi.waitFor(async () => expect(await files.list(folder)).toEqual(['upgrade.apk']));
});

test('a package without an end is refused and leaves nothing', async () => {
  const answer = vi.fn();
  // The limit of 10,000 is passed at about the tenth piece of 1000 bytes, as the form has brought
  // some 330 before. The pieces after that reach an ended upload and are ignored, so there is one
  // answer.
  const {received} = upload(files, accept, answer, 10_000);
  received(bytes(form('upgrade.apk', '')));
  for (let i = 0; i < 20; i++) received(bytes('x'.repeat(1000)));
  await vi.waitFor(() => expect(answer.mock.calls).toEqual([['fail']]));
  await vi.waitFor(async () => expect(await left()).toEqual([]));
});

test('a sender waits for the disk, and no more than a little of what it sends in memory', async () => {
  const answer = vi.fn();
  let [sent, stored, most] = [0, 0, 0];
  const slow = {
    ...files,
    async append(_path: string, piece: string | Uint8Array) {
      // Each write takes a turn of the timers, so the sender runs ahead of the disk unless it is
      // made to wait.
      await new Promise((done) => setTimeout(done));
      stored += piece.length;
    },
  };
  const {received, broken} = upload(slow, accept, answer);
  await received(bytes(form('upgrade.apk', '')));
  for (let i = 0; i < 200; i++) {
    sent += 64 * 1024;
    const taken = received(new Uint8Array(64 * 1024));
    // Measured right after handing over, when most is waiting. Sixteen pieces of 64 KiB are
    // exactly 1 MiB and not yet too much; the seventeenth makes received return a promise. That is
    // about 1.06 MiB, below the 1.2 allowed here.
    most = Math.max(most, sent - stored);
    // Below the limit this is undefined and the loop goes straight on; above it the loop stops
    // until the writes queued so far are done.
    await taken;
  }
  broken();
  expect([sent, most < 1.2 * 1024 * 1024]).toEqual([200 * 64 * 1024, true]);
  await vi.waitFor(() => expect(answer.mock.calls).toEqual([['fail']]));
});

test('what an ended app has left of uploads goes at its next start, and nothing else', async () => {
  await files.makeFolder(folder);
  // The finished file has no number and ".part" behind its name, and the last one belongs to
  // another target; both must stay.
  for (const name of ['upgrade.apk', 'upgrade.apk.1.part', 'upgrade.apk.2.part', 'other.1.part']) {
    await files.write(`${folder}/${name}`, 'x');
  }
  await fileServer.clearParts(accept());
  expect((await left()).sort()).toEqual(['other.1.part', 'upgrade.apk']);
});

test('a sender that falls silent makes room for others', async () => {
  vi.useFakeTimers({toFake: ['setTimeout', 'clearTimeout']});
  const answer = vi.fn();
  const {received} = upload(files, accept, answer);
  received(bytes(form('upgrade.apk', '')));
  vi.advanceTimersByTime(59_000);
  // Restarts the 60 seconds. Without that, the second step of 59 would bring the silence to 118
  // and end the upload too early.
  received(bytes('more'));
  vi.advanceTimersByTime(59_000);
  expect(answer).not.toHaveBeenCalled();
  // 59 and 2 seconds make 61 since the last piece, just over the limit.
  vi.advanceTimersByTime(2000);
  vi.useRealTimers();
  await vi.waitFor(() => expect(answer.mock.calls).toEqual([['fail']]));
  await vi.waitFor(async () => expect(await left()).toEqual([]));
});
