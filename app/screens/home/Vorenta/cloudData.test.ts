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
  let shown = firstCloudData;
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
