import {act} from 'react';
import {Provider} from 'react-redux';
import {expect, it, vi} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import {provide} from '../../../platform/backing';
import type {AppState} from '../../../platform/device/types';
import {eventEmitter} from '../../../utils/eventEmitter';
import {startHome} from '../shared/testHome';
import {useCloudData} from './useCloudData';

const page = await drawing();
const onReturn = vi.fn();
const Home = () => void useCloudData(onReturn);

it('reads the server once when the app is back, and again when a gateway comes or goes', async () => {
  let appState: (state: AppState) => void = () => {};
  const onAppState = (handler: typeof appState) => {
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
    appState('background');
    appState('active');
  });
  await pass(1000);
  // The push channel is back a little later.
  eventEmitter.emit('ReportsMissed', {toleratedMs: 3000});
  await pass(5000);
  expect([reads() - before, onReturn.mock.calls.length]).toEqual([1, 1]);

  for (let gateway = 0; gateway < 3; gateway++) eventEmitter.emit('ReportsMissed', {toleratedMs: 0});
  await pass(5000);
  expect([reads() - before, onReturn.mock.calls.length]).toEqual([2, 2]);
  await page.draw();
  end();
});
