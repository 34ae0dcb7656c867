import {expect, it} from 'vitest';
import type {MeshNode} from '../../common/records';
import {sampleNode} from '../../store/device/sampleMesh';
import {createLightPages, firstLightPages, type LightPages} from './lightPages';

const noQuery = {name: ''};
const nodes = (from: number, count: number) => Array.from({length: count}, (_, index) => sampleNode(from + index));
const kitchen = {name: 'kitchen'};

/** Requests wait until the test answers them, in whatever order. */
function server() {
  let shown: LightPages = firstLightPages;
  const asked: {
    query: typeof noQuery;
    page: number;
    pageSize: number;
    answer(lights: MeshNode[] | undefined): Promise<void>;
  }[] = [];
  const pages = createLightPages(
    (query: typeof noQuery, page, pageSize) =>
      new Promise((resolve, reject) => {
        asked.push({
          query,
          page,
          pageSize,
          async answer(lights) {
            if (lights) resolve(lights);
            else reject();
            await new Promise((done) => setTimeout(done));
          },
        });
      }),
    (next) => {
      shown = next;
    },
  );
  return {pages, asked, shown: () => ({...shown, lights: shown.lights?.map(({a}) => a)})};
}

it('adds pages until a short one comes, and loads one at a time', async () => {
  const {pages, asked, shown} = server();
  pages.first(noQuery);
  pages.next();
  await asked[0].answer(nodes(1, 20));
  // The end was reached before there was a page to go on from.
  expect(asked[1].page).toBe(2);
  pages.next();
  // One light was removed meanwhile, so the last one of the first page has moved up.
  await asked[1].answer(nodes(20, 20));
  pages.next();
  await asked[2].answer(undefined);
  expect(shown().hasMore).toBe(true);
  pages.next();
  await asked[3].answer([]);
  expect(asked.map(({page}) => page)).toEqual([1, 2, 3, 3]);
  expect(shown()).toMatchObject({hasMore: false, lights: nodes(1, 39).map(({a}) => a)});
});

it.each([
  [3, [[1, 60]]],
  // More than the server gives at once.
  [
    6,
    [
      [1, 100],
      [2, 100],
    ],
  ],
])('leaves whoever has scrolled through %i pages where he is when it is read again', async (count, requests) => {
  const {pages, asked, shown} = server();
  const all = nodes(1, 300);
  const answerAll = async () => {
    const waiting = asked.splice(0);
    for (const {page, pageSize, answer} of waiting) await answer(all.slice((page - 1) * pageSize, page * pageSize));
    return waiting.map(({page, pageSize}) => [page, pageSize]);
  };
  pages.first(noQuery);
  await answerAll();
  for (let page = 2; page <= count; page++) {
    pages.next();
    await answerAll();
  }
  pages.first(noQuery);
  expect(await answerAll()).toEqual(requests);
  const length = shown().lights?.length ?? 0;
  expect(length).toBeGreaterThanOrEqual(count * 20);
  pages.next();
  expect(await answerAll()).toEqual([[length / 20 + 1, 20]]);
  expect(shown().lights).toEqual(all.slice(0, length + 20).map(({a}) => a));
  pages.first(kitchen);
  expect(await answerAll()).toEqual([[1, 20]]);
});

it('tells that a further page did not come, and goes on to it when all is read again', async () => {
  const {pages, asked, shown} = server();
  pages.first(noQuery);
  await asked[0].answer(nodes(1, 20));
  pages.next();
  await asked[1].answer(undefined);
  expect(shown()).toMatchObject({hasFailed: true, hasMore: true, lights: {length: 20}});
  pages.first(noQuery);
  await asked[2].answer(nodes(1, 20));
  await asked[3].answer(nodes(21, 5));
  expect(shown()).toMatchObject({hasFailed: false, hasMore: false, lights: {length: 25}});
});

it('lists no light that nothing could find again, and still goes on to the next page', async () => {
  const {pages, asked, shown} = server();
  const nameless = (address: number) => sampleNode(address, {m: ''});
  pages.first(noQuery);
  await asked[0].answer([...nodes(1, 18), nameless(19), nameless(20)]);
  pages.next();
  await asked[1].answer([nameless(21), ...nodes(22, 1)]);
  expect(shown()).toMatchObject({hasMore: false, lights: [...nodes(1, 18), ...nodes(22, 1)].map(({a}) => a)});
});

it('shows the answer to the newest question, whichever comes last', async () => {
  const {pages, asked, shown} = server();
  pages.first(noQuery);
  pages.first(kitchen);
  await asked[1].answer(nodes(7, 1));
  await asked[0].answer(nodes(1, 20));
  expect(shown()).toEqual({lights: [7], hasMore: false, isLoading: false, hasFailed: false});
});

it.each([
  ['the same question leaves the rows', noQuery, 20, true],
  ['another question leaves no rows that would pass for its answer', kitchen, undefined, false],
])('a failure of %s', async (_, query, length, hasMore) => {
  const {pages, asked, shown} = server();
  pages.first(noQuery);
  await asked[0].answer(nodes(1, 20));
  pages.first(query);
  await asked[1].answer(undefined);
  expect(shown().lights?.length).toBe(length);
  expect(shown()).toMatchObject({hasMore, hasFailed: true, isLoading: false});
});

it('takes over news of its lights, and leaves all others as they are', async () => {
  let shown: LightPages | undefined;
  const pages = createLightPages(
    async () => nodes(1, 2),
    (next) => {
      shown = next;
    },
  );
  await pages.first(noQuery);
  const before = shown?.lights;
  pages.mirror([sampleNode(1), sampleNode(9)]);
  expect(shown?.lights).toBe(before);
  pages.mirror([sampleNode(2, {l: 35, id: 5})]);
  expect(shown?.lights).toEqual([sampleNode(1), sampleNode(2, {l: 35})]);
  expect(shown?.lights?.[0]).toBe(before?.[0]);
});

it('keeps what became known while a page was on its way, until something newer is known', async () => {
  const {pages, asked} = server();
  const level = () => pages.find(sampleNode(1).m)?.l;
  pages.first(noQuery);
  pages.mirror([sampleNode(1, {l: 30})]);
  await asked[0].answer(nodes(1, 3));
  expect(level()).toBe(30);
  pages.mirror([sampleNode(1, {l: 40})]);
  expect(level()).toBe(40);
});
