import {expect, it, vi} from 'vitest';
import {startHome} from '../shared/testHome';
import {createCloudData, firstCloudData} from './cloudData';

it.each([
  ['everything', '', {hasFailed: false, page: 1}],
  ['no lights', '/network/detail', {hasFailed: true, page: 1}],
  ['no groups', '/groups/list', {hasFailed: true, page: undefined}],
  ['nothing', '/networks/list', {hasFailed: true, page: undefined}],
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
  const setStateByOther = vi.fn();
  const {refresh} = createCloudData({
    ...context,
    groupsPage: () => ({setStateByOther, state: {pageSize: 10}}),
    show: (data) => {
      shown = data;
    },
  });
  const done = refresh();
  await vi.advanceTimersByTimeAsync(60_000);
  await done;
  expect({hasFailed: shown.hasFailed, page: setStateByOther.mock.lastCall?.[0].page}).toEqual(expected);
});
