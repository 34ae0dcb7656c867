import {afterEach, beforeEach, describe, expect, it, vi} from 'vitest';
import {config} from '../../configs/config';
import {provide} from '../../platform/backing';
import type {RootState} from '../../store/rootReducer';
import {underWay} from '../../utils/underWay';
import {navigatorMode, wantsPush} from './conditions';
import {exitOnBack} from './exitOnBack';
import {acceptUpload} from './HttpServer';

describe('the back button', () => {
  const exitApp = vi.fn();
  let press: () => boolean;
  let takeBack: () => void;
  beforeEach(() => {
    vi.useFakeTimers();
    exitApp.mockClear();
    takeBack = provide({
      device: {
        exitApp,
        onBackButton: (handler) => {
          press = handler;
          return () => undefined;
        },
      },
    });
    exitOnBack();
  });
  afterEach(() => {
    vi.useRealTimers();
    takeBack();
  });

  it.each([
    ['a second press 300 ms later leaves once the prompt was seen for 1000 ms', 300, 1000],
    ['a second press 1500 ms later leaves at once', 1500, 1500],
  ])('%s', async (_, second, left) => {
    press();
    await vi.advanceTimersByTimeAsync(second);
    expect(press()).toBe(true);
    await vi.advanceTimersByTimeAsync(Math.max(0, left - second - 1));
    if (left > second) expect(exitApp).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect(exitApp).toHaveBeenCalledOnce();
  });

  it.each([
    ['ends first', 400, 1400],
    ['holds it up for two seconds at most', 60_000, 3000],
  ])('what was pressed last %s', async (_, ms, left) => {
    press();
    press();
    setTimeout(underWay.begin(), 1000 + ms);
    await vi.advanceTimersByTimeAsync(left - 1);
    expect(exitApp).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(50);
    expect(exitApp).toHaveBeenCalledOnce();
    await vi.advanceTimersByTimeAsync(ms);
  });

  it('asks again after a return to an app that the phone has kept', async () => {
    press();
    press();
    await vi.advanceTimersByTimeAsync(5000);
    expect(exitApp).toHaveBeenCalledOnce();
    expect(press()).toBe(true);
    await vi.advanceTimersByTimeAsync(5000);
    expect(exitApp).toHaveBeenCalledOnce();
  });

  it('presses far apart never leave', async () => {
    for (let i = 0; i < 3; i++) {
      press();
      await vi.advanceTimersByTimeAsync(2500);
    }
    expect(exitApp).not.toHaveBeenCalled();
  });
});

const state = (
  {secret = {token: 'x'}, gateways = [{s: 1}], ...device}: Record<string, unknown>,
  forceBtDimming = false,
) =>
  ({
    user: {secret, gotReducerFromAsyncStorage: true},
    device: {
      gotReducerFromAsyncStorage: true,
      gotDataFromServer: true,
      pids: [7],
      current: 0,
      ndata: [{gateways, c_client_config: {user_mesh_pwd: 'key'}}],
      ...device,
    },
    localPersistence: {forceBtDimming},
  }) as unknown as RootState;

it.each([
  ['a cloud login with a gateway', state({}), true],
  ['local control', state({secret: {localControl: true}}), false],
  ['no login', state({secret: null}), false],
  ['no gateway that is valid or online', state({gateways: [{s: 2, status: 0}]}), false],
  ['a gateway that reports', state({gateways: [{s: 2, status: 1}]}), true],
  ['forced Bluetooth', state({}, true), false],
  ['no project', state({pids: []}), false],
  ['no data of the account yet', state({gotDataFromServer: false}), false],
])('reports of the server with %s', (_, given, wanted) => {
  expect(wantsPush(given)).toBe(wanted);
});

it('peers are in with the key of the first mesh, others with a login', () => {
  const loggedOut = state({secret: null});
  const withoutMesh = state({ndata: []});
  expect([navigatorMode(loggedOut, false), navigatorMode(loggedOut, true)]).toEqual(['Auth', 'App']);
  expect([navigatorMode(withoutMesh, false), navigatorMode(withoutMesh, true)]).toEqual(['App', 'Auth']);
});

it('takes no upload but the package of an upgrade, where it belongs', () => {
  const folder = config.upgradeApkFolder;
  expect(acceptUpload(folder, 'upgrade.apk')).toBe(`${folder}/upgrade.apk`);
  expect(acceptUpload('/data/data/app', 'upgrade.apk')).toBeUndefined();
  expect(acceptUpload(`${folder}/..`, 'upgrade.apk')).toBeUndefined();
  for (const name of ['../upgrade.apk', '', 'upgrade.apk.lock', 'a b;rm']) {
    expect(acceptUpload(folder, name)).toBeUndefined();
  }
});
