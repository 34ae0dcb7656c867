import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {files} from '../platform/files';
import {BatchProcessor} from './batchProcessor';
import {eventEmitter} from './eventEmitter';
import {flushLog, LOG, logFileFullPath} from './log';
import {newAbortSignal} from './timing';

const append = vi.fn((_path: string, _text: string | Uint8Array) => Promise.resolve());

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(files, 'append').mockImplementation(append);
});
afterEach(async () => {
  await flushLog();
  append.mockReset();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

it('writes a line at once, and those that come meanwhile together and in order', async () => {
  const channel = LOG.extend('HTTP');
  // The first line of a day has to look for an older log.
  channel.debug('start');
  await flushLog();
  append.mockClear();
  for (let i = 0; i < 50; i++) channel.debug('request', i, {to: 7});
  expect(append).toHaveBeenCalledTimes(1);
  LOG.warn('last');
  await flushLog();
  expect(append.mock.calls.map(([path]) => path)).toEqual([logFileFullPath, logFileFullPath]);
  const text = append.mock.calls.map(([, lines]) => lines).join('');
  const lines = text.trimEnd().split('\n');
  expect(lines).toHaveLength(51);
  expect(lines[49]).toMatch(/HTTP DEBUG request 49 \{"to":7\}$/);
  expect(lines[50]).toMatch(/WARN last$/);
});

it('goes on after a write that failed', async () => {
  append.mockRejectedValueOnce(new Error('full'));
  LOG.info('one');
  await flushLog();
  LOG.info('two');
  await flushLog();
  expect(append.mock.calls[1][1]).toMatch(/INFO two\n$/);
});

const keyBytes = Array.from({length: 16}, (_, i) => 240 - i);
it.each<[string, unknown]>([
  ['0011', '00112233445566778899aabbccddeeff'],
  ['abc.def', {Authorization: 'Bearer abc.def'}],
  ['sixteen', {user_mesh_pwd: 'sixteen letters!'}],
  ['sixteen', {netKey: 'sixteen "letters'}],
  ['sixteen', {appKey: 'sixteen letters!', meshName: 'sixteen letters!'}],
  ['sixteen', {wifi: {psk: 'sixteen letters!'}}],
  ['240', {dhm: keyBytes}],
  ['240', {dhm: new Uint8Array(keyBytes)}],
  ['240', `of ${keyBytes}`],
  [
    'f0 ef',
    `key ${Buffer.from(keyBytes)
      .toString('hex')
      .replace(/..(?!$)/g, '$& ')}`,
  ],
  ['F0', keyBytes.map((byte) => `0x${byte.toString(16).toUpperCase()}`).join(', ')],
  ['abc.def', new Error('GET https://server.example/ws?accesstoken=abc.def&page=2 failed')],
  ['abc.def', 'https://ann:abc.def@server.example/'],
  ['abc%2Bdef', 'https://files.example/logs?Expires=99&Signature=abc%2Bdef'],
  ['abc.def', {wifi: {ssid: 'Hall', pass: 'abc.def'}}],
  ['Ab1', ['S', 'Ab1'.repeat(16).slice(1)].join('')],
  ['letters', {body: JSON.stringify({password: 'sixteen "letters', page: 2})}],
  ['letters', {body: JSON.stringify({body: JSON.stringify({password: 'sixteen "letters'})})}],
])('keeps %s out of the file, and lets the rest through', async (secret, part) => {
  LOG.error(part, {m: 'AA:BB:CC:DD:EE:FF', levels: [100, 50], to: [1, 2, 3]}, 'page=2');
  await flushLog();
  // The time before it may have the same digits.
  const text = String(append.mock.calls[0][1]).replace(/^\S+/, '');
  expect(text).not.toContain(secret);
  expect(text).toContain('{"m":"AA:BB:CC:DD:EE:FF","levels":[100,50],"to":[1,2,3]} page=2');
});

it.each(['key', '_key_token'])('is not held up by a long text that is made of "%s"', async (piece) => {
  vi.useRealTimers();
  const text = piece.repeat(60_000 / piece.length);
  // The best of several, as the machine may be busy. Whoever tries each letter with all that follow needs ten times as long.
  const times = Array.from({length: 8}, () => {
    const began = performance.now();
    LOG.info(text);
    return performance.now() - began;
  });
  expect(Math.min(...times)).toBeLessThan(60);
});

it.each([
  ['of a line', 'x'.repeat(19_900)],
  ['of what it reads', 'ab'.repeat(29_950)],
])('leaves no part of a secret at the end %s', async (_, before) => {
  LOG.info(before, {token: 'letters'.repeat(100)});
  await flushLog();
  expect(append.mock.calls[0][1]).not.toContain('letters');
});

it('knows a secret whose record was cut off before', async () => {
  LOG.info('Unexpected end of {"page":2,"token":"letters');
  await flushLog();
  expect(append.mock.calls[0][1]).toMatch(/"page":2,"token":"\*\*\*"\n$/);
});

it('hands an event to those who listen at that moment', () => {
  const heard: string[] = [];
  const second = () => heard.push('second');
  const first = (text: string) => {
    heard.push(text);
    eventEmitter.off('QrCodeNodesFilter', second);
    eventEmitter.off('QrCodeNodesFilter', first);
    throw new Error('a listener that fails');
  };
  eventEmitter.on('QrCodeNodesFilter', first);
  eventEmitter.on('QrCodeNodesFilter', second);
  eventEmitter.emit('QrCodeNodesFilter', 'code');
  eventEmitter.emit('QrCodeNodesFilter', 'again');
  expect(heard).toEqual(['code', 'second']);
});

it('batches by number and by time since the first item', async () => {
  const batches: number[][] = [];
  let finish = () => {};
  const processor = new BatchProcessor<number>(
    (items) => {
      batches.push(items);
      return new Promise((resolve) => {
        finish = () => resolve(items.map((item) => item * 2));
      });
    },
    3,
    100,
  );
  const results = Promise.all([1, 2, 3].map((item) => processor.add(item)));
  expect(batches).toEqual([[1, 2, 3]]);
  finish();
  expect(await results).toEqual([2, 4, 6]);

  processor.add(4);
  await vi.advanceTimersByTimeAsync(60);
  processor.add(5);
  await vi.advanceTimersByTimeAsync(40);
  expect(batches).toEqual([
    [1, 2, 3],
    [4, 5],
  ]);
});

it('tells those who wait for a batch that it failed', async () => {
  const processor = new BatchProcessor<number>(() => Promise.reject(new Error('refused')), 2);
  processor.add(1);
  await expect(processor.add(2)).rejects.toThrow('refused');
});

it('ends a request after its time', () => {
  const signal = newAbortSignal(50);
  vi.advanceTimersByTime(49);
  expect(signal.aborted).toBe(false);
  vi.advanceTimersByTime(1);
  expect(signal.aborted).toBe(true);
});
