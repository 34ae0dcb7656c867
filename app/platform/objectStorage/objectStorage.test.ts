/*
 * Tests the object storage with `http` and `files` replaced through `provide`. `answerWith` takes
 * the answers in the order in which they are to be given, records each request in `asked` and
 * returns the map that serves as the file system. The tests then compare signatures, the number of
 * requests and the files that remain. It has to be called before the storage is used, as it also
 * resets `asked`.
 */
import {createHmac} from 'node:crypto';
import {afterEach, expect, it, vi} from 'vitest';
import {provide} from '../backing';
import {NoAnswer} from '../http/noAnswer';
import type {HttpRequest} from '../http/types';
import {objectStorage} from '.';

const access = {accessKeyId: 'id', accessKeySecret: 'secret', endpoint: 'https://region.example'};
/**
 * Computed with Node's own HMAC, so that the signatures are checked against a second
 * implementation.
 */
const signature = (text: string) => createHmac('sha1', 'secret').update(text).digest('base64');

/**
 * Holds what `provide` returned last; called after each test, so that no replacement reaches the
 * next one.
 */
let takeBack = () => {};
afterEach(() => takeBack());

let asked: (HttpRequest & {url: URL})[];
/** `undefined`: it falls silent half way */
const answerWith = (answers: (number | string | undefined)[]) => {
  asked = [];
  const written = new Map<string, string>();
  takeBack = provide({
    async http(url, request = {}) {
      asked.push({...request, url: new URL(url)});
      // The length is checked first, because `shift` on an empty list gives undefined, which here
      // stands for silence. Once the list is used up, answers are 200 with an empty body.
      const answer = answers.length ? answers.shift() : '';
      const bytes = async () => {
        if (answer === undefined) throw new NoAnswer('silent');
        return new TextEncoder().encode(text);
      };
      const text = typeof answer === 'string' ? answer : '';
      return {
        status: typeof answer === 'number' ? answer : 200,
        header: () => String(text.length),
        text: async () => text,
        bytes,
      } as never;
    },
    files: {
      write: async (path, content) => void written.set(path, new TextDecoder().decode(content as Uint8Array)),
      // The entry at `from` stays, so the `.part` file disappears from the map only if the
      // download removes it.
      move: async (from, to) => void written.set(to, written.get(from) ?? ''),
      remove: async (path) => void written.delete(path),
      stat: async () => ({size: 300_000}) as never,
    },
  });
  return written;
};

it('lists all pages of a bucket with signed requests', async () => {
  answerWith([
    '<R><IsTruncated>true</IsTruncated><NextMarker>a%2Fb</NextMarker><Contents><Key>a%2Fb</Key></Contents></R>',
    '<R><IsTruncated>false</IsTruncated><Contents><Key>c%20d</Key></Contents><Contents><Key>e</Key></Contents></R>',
  ]);
  expect(await objectStorage.list(access, 'bucket', 'a/')).toEqual(['a/b', 'c d', 'e']);
  const [first, second] = asked.map(({url}) => url.searchParams);
  expect(asked[0].url.host).toBe('bucket.region.example');
  expect([first.get('prefix'), second.get('marker')]).toEqual(['a/', 'a/b']);
  // The signed text ends with the bare bucket, although the address also carries prefix and
  // marker.
  expect(first.get('Signature')).toBe(signature(`GET\n\n\n${first.get('Expires')}\n/bucket/`));
});

/**
 * Claims in every case that more pages follow, so that only the limits of `list` itself can end
 * the listing.
 */
const page = (marker: string, ...keys: string[]) =>
  `<R><IsTruncated>true</IsTruncated><NextMarker>${marker}</NextMarker>${keys.map((key) => `<Key>${key}</Key>`).join('')}</R>`;

// In the first case the second page names "b" again, the marker it was asked with, so no third
// request follows. In the second, the empty marker equals the one at the start, and "100%" is
// dropped because it cannot be decoded. In the last, 50 pages are the limit.
it.each<[string, (string | number)[], string[], number]>([
  ['a page that repeats itself', [page('b', 'a'), page('b', 'b'), page('b', 'b')], ['a', 'b'], 2],
  ['one odd name', [page('', 'a', '100%', 'b')], ['a', 'b'], 1],
  ['pages without an end', Array.from({length: 99}, (_, place) => page(`m${place}`, 'a')), ['a'], 50],
])('lists what a bucket has in spite of %s', async (_, answers, keys, times) => {
  answerWith(answers);
  expect([await objectStorage.list(access, 'bucket', ''), asked.length]).toEqual([keys, times]);
});

it('downloads with short-lived keys', async () => {
  const written = answerWith(['content']);
  await objectStorage.download({...access, securityToken: 't/k'}, 'bucket', 'a b/c', '/documents/c');
  expect(Object.fromEntries(written)).toEqual({'/documents/c': 'content'});
  const {pathname, searchParams} = asked[0].url;
  expect(pathname).toBe('/a%20b/c');
  // The token is signed as "t/k", with its slash, though it is percent-encoded in the address.
  expect(searchParams.get('Signature')).toBe(
    signature(`GET\n\n\n${searchParams.get('Expires')}\n/bucket/a b/c?security-token=t/k`),
  );
});

// The first silence calls `stalled` and leads to another try; the second one is thrown without a
// call, hence one call in both cases. Nothing is written before all bytes are there, so the failed
// download leaves no file.
it.each([
  ['once more when it falls silent', [undefined, 'whole'], {'/image': 'whole'}, 2],
  ['no third time, and keeps no half of it', [undefined, undefined, 'whole'], {}, 2],
])('downloads %s', async (_, answers, files, times) => {
  const written = answerWith(answers);
  const stalled = vi.fn();
  await objectStorage.download(access, 'bucket', 'a', '/image', {stalled}).catch(() => undefined);
  expect([Object.fromEntries(written), asked.length]).toEqual([files, times]);
  expect(stalled).toHaveBeenCalledTimes(1);
});

it('uploads a file under the one key that is signed for', async () => {
  answerWith([]);
  await objectStorage.upload(access, 'bucket', 'logs/a.txt', '/documents/a.txt');
  // The file field has a path in place of a value.
  const fields = new Map(asked[0].form?.map((field) => [field.name, 'value' in field ? field.value : field.path]));
  expect([...fields.keys()].at(-1)).toBe('file');
  expect(fields.get('file')).toBe('/documents/a.txt');
  const policy = fields.get('policy') ?? '';
  expect(JSON.parse(atob(policy)).conditions).toEqual([{bucket: 'bucket'}, ['eq', '$key', 'logs/a.txt']]);
  expect(fields.get('Signature')).toBe(signature(policy));
  // The phone may have taken all of it at once, and needs 30 s to send it at 10 kB/s.
  expect(asked[0].silentMs).toBeGreaterThan(30_000);
});

// One request and three retries make four. The size is the length of the text, 4 for "four"; in
// the second case "five" is never asked for, and a 404 ends the matter at once.
it.each([
  ['again when the storage is busy', [503, 503, 503, 'four'], 4, 4],
  ['at most four times', [503, 503, 503, 503, 'five'], undefined, 4],
  ['once for an object that is not there', [404, 'two'], undefined, 1],
])('asks %s', async (_, answers, size, times) => {
  answerWith(answers);
  expect(await objectStorage.size(access, 'bucket', 'a').catch(() => undefined)).toBe(size);
  expect(asked).toHaveLength(times);
});
