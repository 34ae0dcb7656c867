// @vitest-environment jsdom

import 'fake-indexeddb/auto';
import {createServer, type Server} from 'node:http';
import type {AddressInfo} from 'node:net';
import {afterAll, beforeAll, expect, onTestFinished, test, vi} from 'vitest';
import {files} from '../files';
import {http} from '.';
import {checkBody} from './checkBody';
import {TooLongAnswer} from './request';

let server: Server;
let address: string;

/** Answers with the request itself; "/silent" gets no answer. */
beforeAll(async () => {
  server = createServer(async (request, response) => {
    // The connection stays open without a byte, so only the client can end the request.
    if (request.url === '/silent') return;
    if (request.url === '/gone') return request.socket.destroy();
    // The page of jsdom has another origin than this server. Without these headers the answers
    // would be withheld, and "x-token" needs permission in a preflight request.
    const allow = {'access-control-allow-origin': '*', 'access-control-allow-headers': 'x-token'};
    if (request.url === '/half') {
      // Promises 9 bytes and sends 4. The pause before the break lets the head and these 4 arrive,
      // so that the failure falls into reading the body.
      response.writeHead(200, {...allow, 'content-length': 9});
      return response.write('half', () => setTimeout(() => request.socket.destroy(), 50));
    }
    if (request.url === '/stuck') {
      response.writeHead(200, allow);
      return response.write('half');
    }
    if (request.url === '/slow') {
      response.writeHead(200, allow);
      for (const letter of 'slow but whole') {
        response.write(letter);
        // 14 letters at 30 ms take about 420 ms in all, longer than the 300 ms of silence that the
        // test allows, though no single gap comes near that.
        await new Promise((resolve) => setTimeout(resolve, 30));
      }
      return response.end();
    }
    if (request.url === '/endless') {
      response.writeHead(200, allow);
      // The next 50,000 characters follow only when the last ones are written, so the server does
      // not pile up an endless answer in its own memory.
      const more = () => response.write('x'.repeat(50_000), () => setTimeout(more, 1));
      return more();
    }
    const pieces: Buffer[] = [];
    for await (const piece of request) pieces.push(piece);
    const {'content-type': type, 'x-token': token} = request.headers;
    // Only the POST is refused: a preflight request to the same address needs a good status, or
    // the form would never be sent.
    response.writeHead(request.url === '/refused' && request.method === 'POST' ? 403 : 200, allow);
    response.end(JSON.stringify({type, token, body: Buffer.concat(pieces).toString()}));
  });
  // Port 0 lets the system choose a free one, which is read from the server afterwards.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => {
  // "/silent" and "/stuck" leave connections open, and close alone would wait for them.
  server.closeAllConnections();
  server.close();
});

test('a form arrives with its texts and files, under the boundary that its header names', async () => {
  const path = `${files.folders.cache}/image.bin`;
  await files.write(path, 'content of the file');
  // The given Content-Type has no boundary and no method is named; the form must bring about both
  // the POST and a header that fits its body.
  const answer = await http(`${address}/refused`, {
    headers: {'Content-Type': 'multipart/form-data', 'X-Token': 'mine'},
    form: [
      {name: 'path', value: '/uploads'},
      {name: 'uploadfile', path, fileName: 'upgrade.apk'},
    ],
  });
  // A refusal is still an answer: it resolves with its status and can be read.
  expect(answer.status).toBe(403);
  const {type, token, body} = (await answer.json()) as Record<string, string>;
  const boundary = type.split('boundary=')[1];
  expect(token).toBe('mine');
  // Two parts give four pieces: what is before the first delimiter, the two parts, and the dashes
  // that close the form.
  expect(body.split(`--${boundary}`)).toHaveLength(4);
  expect(body).toMatch(/name="path"\r\n\r\n\/uploads\r\n/);
  expect(body).toMatch(/name="uploadfile"; filename="upgrade.apk"\r\n[\s\S]*\r\n\r\ncontent of the file\r\n/);
});

/** What the phone's requests reject with, whatever the cause. */
class FetchError extends Error {}
/**
 * Kept before the global is replaced. The phone's variant would otherwise call itself once it
 * stands in for fetch.
 */
const fetchOfBrowser = fetch;
const fetchOfPhone: typeof fetch = (...request) =>
  fetchOfBrowser(...request).catch((error) => {
    throw new FetchError(`fetch failed: ${error.message}`);
  });

test.each([
  ['browser', fetchOfBrowser],
  ['phone', fetchOfPhone],
])('a %s tells alike why there is no answer', async (_, fetch) => {
  vi.stubGlobal('fetch', fetch);
  onTestFinished(() => void vi.unstubAllGlobals());
  await expect(http(`${address}/gone`)).rejects.toMatchObject({name: 'NoAnswer', why: 'unreached'});
  await expect(http(`${address}/gone`, {form: []})).rejects.toMatchObject({why: 'unreached'});
  // Resolves although the answer will be cut off, because the head has come; the break shows only
  // when the body is read.
  const half = await http(`${address}/half`);
  await expect(half.text()).rejects.toMatchObject({name: 'NoAnswer', why: 'cutOff'});
});

test.each([undefined, [{name: 'a', value: 'b'}]])('a request ends when its signal says so (form: %j)', async (form) => {
  const controller = new AbortController();
  const request = http(`${address}/silent`, {method: 'POST', form, signal: controller.signal});
  // Aborts at once, while the request is still under way and long before any answer.
  controller.abort();
  await expect(request).rejects.toMatchObject({name: 'NoAnswer', why: 'ended'});
});

test('a request ends when nothing comes any more, and not while it is slow', async () => {
  const silentMs = 300;
  for (const form of [undefined, []])
    await expect(http(`${address}/silent`, {form, silentMs})).rejects.toMatchObject({why: 'silent'});
  // The head and 4 bytes arrive in time, so the silence must also be watched while the body is
  // read.
  const stuck = await http(`${address}/stuck`, {silentMs});
  await expect(stuck.bytes()).rejects.toMatchObject({why: 'silent'});
  expect(await (await http(`${address}/slow`, {silentMs})).text()).toBe('slow but whole');
});

/** Android tells how much had come before it began to read: nothing, or less than that where it unpacks. */
const watching = (loaded: number) =>
  class extends XMLHttpRequest {
    set onprogress(tell: NonNullable<XMLHttpRequest['onprogress']>) {
      // Passes on each progress event with a fixed count and an unknown total, so an endless
      // answer must be noticed without trusting `loaded`.
      super.onprogress = () => tell.call(this, {loaded, total: -1} as ProgressEvent);
    }
  };

test.each([
  ['browser', XMLHttpRequest],
  ['phone', watching(0)],
  ['phone that unpacks it', watching(-1)],
])('an answer without an end is given up on the way by a %s', async (_, request) => {
  vi.stubGlobal('XMLHttpRequest', request);
  onTestFinished(() => void vi.unstubAllGlobals());
  // Twenty pieces of 50,000 reach the limit, and the answer would go on after that, so waiting for
  // its end is no way to measure it.
  await expect(http(`${address}/endless`, {mostBytes: 1_000_000})).rejects.toBeInstanceOf(TooLongAnswer);
  // The same limit must not disturb an answer that stays below it, nor lose the request's headers.
  const short = await http(`${address}/short`, {mostBytes: 1_000_000, headers: {'x-token': 'mine'}});
  expect(await short.json()).toMatchObject({token: 'mine'});
});

test('what came before the connection broke is no answer', () => {
  const promising = (length?: number) => ({headers: new Headers(length ? {'content-length': String(length)} : {})});
  // "küx" has 3 characters but 4 bytes in UTF-8; counting characters would wrongly report it as
  // cut off.
  checkBody(promising(4), 'küx');
  // Without a promised length there is nothing to compare, so even a single byte passes.
  checkBody(promising(), new ArrayBuffer(1));
  // One byte less than promised is enough to refuse, for texts (4 of 5) as for buffers (8 of 9).
  expect(() => checkBody(promising(5), 'küx')).toThrow('broke off');
  expect(() => checkBody(promising(9), new ArrayBuffer(8))).toThrow('broke off');
});
