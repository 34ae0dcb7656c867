/*
 * Runs the picture clients against an `http` that answers from a table, so no request leaves the
 * test. A test fills `answers` by address, calls a client, and reads the order of requests in
 * `asked` or the file contents in `written`. The clock is a fake one, which lets the countdown
 * tests pass seconds at once.
 */
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {settings} from '../configs/settings';
import {provide} from '../platform/backing';
import {startCountDown, stopCountDown} from '../utils/countDown';
import {aiQueueText2ImageUrl, aiText2ImageUrl, getAiPromptUrlTemplate} from './textToImage';

let asked: string[];
let answers: Record<string, string>;
const written = new Map<string, unknown>();
let takeBack: () => void;

beforeEach(() => {
  vi.useFakeTimers();
  asked = [];
  answers = {};
  takeBack = provide({
    async http(url) {
      asked.push(url);
      // The query is cut off before the lookup, so keys in `answers` are bare addresses. An
      // address without an entry gets status 500, which the clients take as a failure.
      const body = answers[url.split('?')[0]];
      const answer = {status: body === undefined ? 500 : 200, statusText: 'broken'};
      return {...answer, text: async () => body, json: async () => JSON.parse(body)} as never;
    },
    files: {append: async () => {}, write: async (path, bytes) => void written.set(path, bytes)},
  });
});
afterEach(() => {
  takeBack();
  vi.useRealTimers();
});

const publicService = `${settings.imagePublicAddress}/api/image/generateImage`;
const ownService = `${settings.imageOwnAddress}/api/generate`;

it('asks the second service only when the first draws nothing', async () => {
  answers = {[publicService]: 'https://picture.example/1.png', [ownService]: '{"images":["AQID"]}'};
  expect(await aiText2ImageUrl({text: 'tree'})).toBe('https://picture.example/1.png');
  expect(asked).toEqual([publicService]);

  delete answers[publicService];
  const address = await aiText2ImageUrl({text: 'tree'});
  // "AQID" is base64 for the bytes 1, 2 and 3.
  expect(written.get(address?.replace('file://', '') ?? '')).toEqual(Uint8Array.of(1, 2, 3));

  answers = {};
  const toast = vi.fn();
  expect(await aiText2ImageUrl({text: 'tree', toast})).toBeUndefined();
  // Both services have failed by now. Five more seconds without a toast show that neither
  // countdown was left running.
  vi.advanceTimersByTime(5000);
  expect(toast).not.toHaveBeenCalled();
});

it('finds the address for prompts in the scripts of a page', async () => {
  const service = settings.imageFastAddress;
  answers = {
    [`${service}/zh/tools/ai-image-generator`]:
      '<link rel="modulepreload" href="/a.js">\n<link rel="modulepreload" href="/b.js">\n<link href="/c.js">',
    [`${service}/a.js`]: 'nothing',
    [`${service}/b.js`]: `x\nreturn \`https://draw.example/p/\${encodeURIComponent(t)}?nologo=true&nofeed=true\`\n`,
  };
  expect(await getAiPromptUrlTemplate()).toBe('https://draw.example/p/');
  answers = {};
  expect(await getAiPromptUrlTemplate()).toBe(settings.imagePlaceholderAddress);
});

it('takes the picture of a queued job from its last events', async () => {
  const service = settings.imageDemoAddress;
  answers = {
    [`${service}/queue/join`]: '{}',
    [`${service}/queue/data`]: 'https://x/image.webp process_starts {"url":"https://demo.example/f/image.webp"}',
  };
  expect(await aiQueueText2ImageUrl({text: 'tree'})).toBe('https://demo.example/f/image.webp');
  // The second request reads the events, and its address ends in the eleven hexadecimal digits of
  // the session.
  expect(asked[1]).toMatch(/session_hash=[\da-f]{11}$/);
});

it('counts down, and on below zero', () => {
  const shown: string[] = [];
  const intervalId = startCountDown({totalSec: 2, toast: ({text}) => shown.push(text)});
  vi.advanceTimersByTime(3000);
  stopCountDown({intervalId});
  vi.advanceTimersByTime(3000);
  // The first text comes after a whole second, so "2s" is not shown. The three seconds after the
  // stop add nothing.
  expect(shown).toEqual(['1s', '0s', '-1s']);
});
