import {createHmac} from 'node:crypto';
import {afterEach, expect, it} from 'vitest';
import {provide} from '../backing';
import {objectStorage} from '.';

const access = {accessKeyId: 'id', accessKeySecret: 'secret', endPoint: 'https://region.example'};
let takeBack = () => {};
afterEach(() => takeBack());

const answer = (status: number, text = '') => ({status, text: async () => text}) as never;

it('lists all pages of a bucket with signed requests', async () => {
  const asked: URL[] = [];
  const pages = [
    '<R><IsTruncated>true</IsTruncated><NextMarker>a%2Fb</NextMarker><Contents><Key>a%2Fb</Key></Contents></R>',
    '<R><IsTruncated>false</IsTruncated><Contents><Key>c%20d</Key></Contents><Contents><Key>e</Key></Contents></R>',
  ];
  takeBack = provide({
    async http(url) {
      asked.push(new URL(url));
      return answer(200, pages[asked.length - 1]);
    },
  });
  expect(await objectStorage.list(access, 'bucket', {prefix: 'a/', maxKeys: 200})).toEqual(['a/b', 'c d', 'e']);
  expect(asked.map(({host}) => host)).toEqual(['bucket.region.example', 'bucket.region.example']);
  const [first, second] = asked.map(({searchParams}) => searchParams);
  expect([first.get('prefix'), first.get('max-keys'), second.get('marker')]).toEqual(['a/', '200', 'a/b']);
  const signed = createHmac('sha1', 'secret')
    .update(`GET\n\n\n${first.get('Expires')}\n/bucket/`)
    .digest('base64');
  expect(first.get('Signature')).toBe(signed);
});

it('asks again after a failure, three times at the most', async () => {
  let asked = 0;
  const listAfter = (failures: number) => {
    asked = 0;
    takeBack = provide({http: async () => answer(asked++ < failures ? 503 : 200, '<Key>a</Key>')});
    return objectStorage.list(access, 'bucket', {});
  };
  expect(await listAfter(3)).toEqual(['a']);
  takeBack();
  await expect(listAfter(4)).rejects.toThrow('503');
  expect(asked).toBe(4);
});
