/*
 * Runs the paging of groups on fake timers with a scripted loader: a number is the count of groups
 * a load brings, an Error makes it reject, and a used-up script gives 0. The tests call `next` and
 * `search` as the list and the field would, then compare the queries asked and the last state
 * shown.
 */
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {createGroupPages, firstGroupPages, type GroupQuery} from './groupPages';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

function startPages(...counts: (number | Error)[]) {
  const asked: GroupQuery[] = [];
  let shown = firstGroupPages;
  let text = '';
  const pages = createGroupPages({
    async load(query) {
      asked.push(query);
      const count = counts.shift() ?? 0;
      if (typeof count !== 'number') throw count;
      return count;
    },
    isPaged: () => true,
    show: (next) => {
      shown = next;
    },
    search: () => text,
  });
  const search = (next: string) => {
    text = next;
    pages.searched();
  };
  return {...pages, search, shown: () => shown, asked: () => asked.map(({page, keyword}) => `${page} ${keyword}`)};
}

it('goes on until a page is short, and tries a page again that could not be had', async () => {
  const {next, shown, asked} = startPages(10, new Error('gone'), 3);
  // Five calls make three loads: 10 groups fill page 2, the error leaves `page` at 2 so 3 is asked
  // again, and its 3 groups, fewer than 10, end the list.
  for (let i = 0; i < 5; i++) {
    next();
    await vi.advanceTimersByTimeAsync(500);
  }
  expect(asked()).toEqual(['2 ', '3 ', '3 ']);
  expect(shown()).toMatchObject({page: 3, hasMore: false, refreshing: false});
});

it('asks the server when the typing has come to rest, and goes on from there', async () => {
  const {next, search, asked} = startPages(10, 0);
  for (const text of ['m', 'me', 'meeting ']) {
    // Pauses of 900 ms stay under the quiet time of 1000 ms, so each text restarts the wait; the
    // 100 ms below complete it.
    search(text);
    await vi.advanceTimersByTimeAsync(900);
  }
  expect(asked()).toEqual([]);
  await vi.advanceTimersByTimeAsync(100);
  // The end of the list comes into view while the answer is on its way.
  next();
  await vi.advanceTimersByTimeAsync(1000);
  expect(asked()).toEqual(['1 meeting', '2 meeting']);
});
