// @vitest-environment node
import {mkdtempSync, readdirSync, rmSync, writeFileSync} from 'node:fs';
import {request as httpRequest} from 'node:http';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {afterAll, expect, test} from 'vitest';
import {provide} from '../../app/platform/backing';
import type {Http} from '../../app/platform/http/types';
import {objectStorage} from '../../app/platform/objectStorage';
import {site} from '../building/site';
import {startCloud} from './main';
import {asUser, logIn, startServer} from './testApp';

const {account} = site();
/**
 * A fresh folder for each run; the last check of the first test counts on finding nothing in it
 * but the server's own files.
 */
const folder = mkdtempSync(join(tmpdir(), 'cloud-'));
const file = join(folder, 'cloud.json');
afterAll(() => rmSync(folder, {recursive: true, force: true}));

test('the state outlives the server, a damaged file does not stop it, and a taken port is named', async () => {
  // Port 0 lets the system choose a free one; the real number is read from the address below.
  const first = await startCloud(0, {file});
  const user = await logIn(first, account.email, account.password);
  await user.get('createOneGroupPOST', {groupName: 'Garden'});
  const port = Number(new URL(first.address).port);
  // The first server is still running here, which is what makes the port taken.
  await expect(startCloud(port)).rejects.toThrow(`Port ${port} is taken`);
  // The group has to be in the file once close has resolved, as the next server knows of it only
  // from there.
  await first.close();

  const second = await startCloud(0, {file});
  const again = await logIn(second, account.email, account.password);
  // The keyword in lower case also shows that the search ignores case.
  expect((await again.get('dispGroupsGET', {keyword: 'garden'})).groups).toHaveLength(1);
  await second.close();

  // JSON that breaks off in the middle, as after an interrupted write.
  writeFileSync(file, '{"version": 1,');
  const third = await startCloud(0, {file});
  expect((await asUser(third).ask('sysCfgGET')).status).toBe(200);
  await third.close();
  // The damaged file is expected to be kept under another name beside a new one, not overwritten.
  expect(readdirSync(folder).sort()).toEqual(['cloud.json', 'cloud.json.old']);
});

/** Node.js finds no names below "localhost"; browsers do. */
const http: Http = async (url, {method = 'GET', form} = {}) => {
  // A form field carries either its value or a path; a path is looked up in the stored map, which
  // plays the file system.
  const data = new FormData();
  for (const field of form ?? [])
    data.append(field.name, 'value' in field ? field.value : new Blob([stored.get(field.path) ?? '']));
  // Response does the multipart encoding and supplies the content type with the matching boundary.
  // Without a form the body stays empty.
  const sent = new Response(form && data);
  const body = Buffer.from(await sent.arrayBuffer());
  const headers = {'content-type': sent.headers.get('content-type') ?? ''};
  return new Promise((resolve, reject) => {
    httpRequest(
      url,
      {method, headers, lookup: (_, __, done) => done(null, [{address: '127.0.0.1', family: 4}])},
      async (answer) => {
        const pieces: Buffer[] = [];
        for await (const piece of answer) pieces.push(piece);
        const bytes = new Uint8Array(Buffer.concat(pieces));
        const text = async () => new TextDecoder().decode(bytes);
        resolve({
          status: answer.statusCode ?? 0,
          statusText: '',
          header: (name) => String(answer.headers[name]),
          text,
          json: async () => JSON.parse(await text()),
          bytes: async () => bytes,
        });
      },
    )
      .on('error', reject)
      .end(body);
  });
};
/**
 * Stands for the files of the device, by path. The text has 13 bytes, the size that the test
 * expects for "b".
 */
const stored = new Map([['/log.txt', 'what happened']]);

test('the object storage takes and gives what is signed for with a key that it knows', async () => {
  const server = await startServer();
  // Puts the request function above and the map in place of the platform's own network and files
  // until takeBack is called.
  const takeBack = provide({
    http,
    files: {
      write: async (path, content) => void stored.set(path, new TextDecoder().decode(content as Uint8Array)),
      move: async (from, to) => void stored.set(to, stored.get(from) ?? ''),
      remove: async () => undefined,
    },
  });
  const user = await logIn(server, account.email, account.password);
  const {accessKeyId, accessKeySecret, stsToken} = (await user.ask('aliOSSTokenGET')).body;
  const access = {endpoint: server.address, accessKeyId, accessKeySecret, securityToken: stsToken};
  // The slash, the umlaut and the space check that both sides encode a key alike when they sign
  // it.
  for (const key of ['a/ü 1', 'a/2', 'b']) await objectStorage.upload(access, 'users', key, '/log.txt');
  // The prefix leaves out "b", and the order is that of the keys, not that of the uploads.
  expect(await objectStorage.list(access, 'users', 'a/')).toEqual(['a/2', 'a/ü 1']);
  expect(await objectStorage.size(access, 'users', 'b')).toBe(13);
  await objectStorage.download(access, 'users', 'a/ü 1', '/copy.txt');
  expect(stored.get('/copy.txt')).toBe('what happened');
  // The key id and the token stay valid, so only the signature can be the reason for the 403.
  const stranger = {...access, accessKeySecret: 'guessed'};
  await expect(objectStorage.size(stranger, 'users', 'b')).rejects.toThrow('403');
  await expect(objectStorage.upload(stranger, 'users', 'b', '/log.txt')).rejects.toThrow('403');
  takeBack();
});
