/*
 * Draws a component that holds nothing but useCloudData and counts requests for the list of
 * networks, which stand for whole readings because each reading asks for that list once. The first
 * test plays the phone's app states and the reports missed, the second a server that fails in part
 * and then recovers. Both let time go by within act, so that what the hook has stored is drawn
 * before anything is counted.
 */
import {act} from 'react';
import {Provider} from 'react-redux';
import {expect, it, vi} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import {provide} from '../../../platform/backing';
import type {AppState} from '../../../platform/device/types';
import {eventEmitter} from '../../../utils/eventEmitter';
import {shown, startHome} from '../shared/testHome';
import {useCloudData} from './useCloudData';

const page = await drawing();
const onReturn = vi.fn();
const Home = () => void useCloudData(onReturn);

it('reads the server once when the app is back, and again when a gateway comes or goes', async () => {
  let appState: (state: AppState) => void = () => {};
  const onAppState = (handler: typeof appState) => {
    // The hook subscribes once, when it is first drawn, so the device has to be provided before
    // that.
    appState = handler;
    return () => {};
  };
  const end = provide({device: {onAppState}});
  const home = startHome({reply: () => ({data: {rows: [], groups: []}})});
  const pass = (ms: number) => act(() => home.pass(ms));
  vi.stubGlobal('requestIdleCallback', () => 0);
  vi.stubGlobal('cancelIdleCallback', () => {});
  await page.draw(
    <Provider store={home.store}>
      <Home />
    </Provider>,
  );
  const reads = () => home.requests().filter(([request]) => String(request).includes('/networks/list')).length;
  await pass(10_000);
  const before = reads();

  await act(async () => {
    // Without this step "active" would do nothing: the hook reads again only after it has seen the
    // background.
    appState('background');
    appState('active');
  });
  await pass(1000);
  // The push channel is back a little later.
  eventEmitter.emit('ReportsMissed', {toleratedMs: 3000});
  await pass(5000);
  expect([reads() - before, onReturn.mock.calls.length]).toEqual([1, 1]);

  // Three reports in a row have to end in one reading, hence 2 below and not 4.
  for (let gateway = 0; gateway < 3; gateway++) eventEmitter.emit('ReportsMissed', {toleratedMs: 0});
  await pass(5000);
  expect([reads() - before, onReturn.mock.calls.length]).toEqual([2, 2]);
  await page.draw();
  end();
});

// The number counts the readings within 30 seconds. Where the groups alone are lacking, hasNetwork
// is true and useAgain gets PAUSE_MS, so there are two instead of six.
it.each([
  ['anything', '', 6],
  ['the network that is open', '/network/detail', 6],
  ['the groups, for which all else is read again', '/groups/list', 2],
])('asks a server that does not give %s until it does, and says no more of it', async (_, silent, times) => {
  let isThere = false;
  const home = startHome({
    reply({url}) {
      if (!isThere && url.includes(silent)) throw new Error('gone');
      return {data: {groups: [], network: {id: 5}}};
    },
  });
  const [mesh] = home.store.getState().device.ndata;
  // Without a cloudId the open network would count as read, and its detail would not be asked for.
  const payload = {device: {ndata: [{...mesh, cloudId: 5}], current: 0}, user: {secret: {token: 'T'}}};
  home.store.dispatch({type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload});
  vi.stubGlobal('requestIdleCallback', (run: () => void) => run());
  vi.stubGlobal('cancelIdleCallback', () => {});
  /** The page is drawn anew each second. */
  const pass = async (seconds: number) => {
    for (let second = 0; second < seconds; second++) await act(() => home.pass(1000));
  };
  const reads = () => home.requests().filter(([request]) => String(request).includes('/networks/list')).length;
  await page.draw(
    <Provider store={home.store}>
      <Home />
    </Provider>,
  );
  await pass(1);
  const [told, first] = [shown.length, reads()];
  await pass(30);
  expect([reads() - first, shown.length]).toEqual([times, told]);
  isThere = true;
  await pass(15);
  const last = reads();
  await pass(60);
  expect(reads()).toBe(last);
  await page.draw();
});
