/*
 * Opens the page for reading codes with a made-up camera, alert and permission, and follows what
 * it emits and when it goes back. open() sets all this up and returns the records with a scan
 * function; what it registers is undone after each test through the shared list of ends.
 */
import {act} from 'react';
import {Provider} from 'react-redux';
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import {provide} from '../../../platform/backing';
import {configureStore} from '../../../store/configureStore';
import {eventEmitter} from '../../../utils/eventEmitter';
import {LayoutComponent} from '.';

const page = await drawing();
/**
 * splice(0) empties this list as its functions are run, so no test undoes what an earlier one set
 * up.
 */
const ends: (() => void)[] = [];
beforeEach(() => void vi.useFakeTimers());
afterEach(async () => {
  await page.draw();
  for (const end of ends.splice(0)) end();
  vi.useRealTimers();
});

async function open({isPermitted = true} = {}) {
  // Does nothing until the page starts the code source, which puts its own report function here.
  let seen: (text: string) => void = () => undefined;
  const alert = vi.fn();
  ends.push(
    provide({
      permissions: {request: async () => isPermitted},
      alerts: {alert},
      codeSource: (report) => {
        seen = report;
        return () => undefined;
      },
    }),
  );
  const read: string[] = [];
  const take = (text: string) => void read.push(text);
  eventEmitter.on('QrCodeDeviceClaim', take);
  ends.push(() => eventEmitter.off('QrCodeDeviceClaim', take));
  const tabs: unknown[] = [];
  const goBack = vi.fn();
  // getParent stands for the tab navigator, whose options the page sets; they are collected in
  // tabs.
  const navigation = {goBack, getParent: () => ({setOptions: (options: unknown) => tabs.push(options)})};
  const route = {params: {returnResultName: 'QrCodeDeviceClaim' as const}};
  await page.draw(
    <Provider store={configureStore()}>
      <LayoutComponent navigation={navigation as never} route={route} />
    </Provider>,
  );
  // The page waits 750 ms before it asks for the camera, so 1000 ms carry it past the question and
  // its answer.
  await act(() => vi.advanceTimersByTimeAsync(1000));
  return {read, goBack, alert, tabs, scan: (text: string) => act(async () => seen(text))};
}

test('a code is handed over once as it was read, though the camera still sees it, and the page leaves', async () => {
  const {scan, read, goBack} = await open();
  // The space and line break must arrive untouched, since the page trims only the code of a shared
  // mesh. The second scan finds the page already over and is dropped.
  await scan(' A4C138002002\n');
  await scan(' A4C138002002\n');
  expect([read, goBack.mock.calls.length]).toEqual([[' A4C138002002\n'], 1]);
});

test('without the camera the page says so, and goes back with the only button', async () => {
  const {alert, goBack} = await open({isPermitted: false});
  // The second argument, the message, is skipped. Pressing the button calls the page's leave,
  // which goes back.
  const [title, , [button], options] = alert.mock.calls[0];
  expect([title, options]).toEqual(['Remind', {cancelable: false}]);
  button.onPress();
  expect(goBack).toHaveBeenCalledOnce();
});
