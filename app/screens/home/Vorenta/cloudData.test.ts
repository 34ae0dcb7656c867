import {expect, it, vi} from 'vitest';
import {startHome} from '../shared/testHome';
import {createCloudData, firstCloudData} from './cloudData';

it.each([
  ['everything', '', false],
  ['no lights', '/network/detail', true],
  ['no groups', '/groups/list', true],
  ['nothing', '/networks/list', true],
])('knows of a server that gives %s', async (_, refused, expected) => {
  const {context, store} = startHome({
    reply: ({url}) => {
      if (refused && url.includes(refused)) throw new Error('gone');
      return {data: {groups: []}};
    },
  });
  const [mesh] = store.getState().device.ndata;
  store.dispatch({
    type: 'GET_REDUCER_FROM_ASYNC_STORAGE',
    payload: {device: {ndata: [{...mesh, cloudId: 5}], current: 0}, user: {secret: {token: 'T'}}},
  });
  let shown = firstCloudData(store.getState());
  const {refresh} = createCloudData({
    ...context,
    show: (data) => {
      shown = data;
    },
  });
  const done = refresh();
  await vi.advanceTimersByTimeAsync(60_000);
  await done;
  expect(shown.hasFailed).toBe(expected);
});

const refuse = () => {
  throw new Error('gone');
};

it.each([
  ['no answer', refuse, undefined, 3],
  ['another map', (url: string) => ({data: /mapList/.test(url) ? [{id: 4, name: 'Default Map'}] : [{id: 9}]}), 4, 4],
  ['no areas', () => ({data: []}), undefined, undefined],
])('opens with the areas of the last time, until there is %s', async (_, reply, expected, kept) => {
  const {context, store} = startHome({reply: ({url}) => reply(url)});
  const user = {secret: {token: 'T'}, areaMap: {id: 3, areas: [{id: 1, name: 'Hall'}, 'Quay']}};
  store.dispatch({type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload: {user}});
  let shown = firstCloudData(store.getState());
  expect([shown.mapId, store.getState().user.areaMap?.areas]).toEqual([3, [{id: 1, name: 'Hall'}]]);
  const {findAreas} = createCloudData({
    ...context,
    show: (data) => {
      shown = data;
    },
  });
  const done = findAreas();
  await vi.advanceTimersByTimeAsync(60_000);
  await done;
  expect([shown.mapId, store.getState().user.areaMap?.id]).toEqual([expected, kept]);
});
