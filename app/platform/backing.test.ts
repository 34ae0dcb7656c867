// @vitest-environment jsdom

import {expect, test, vi} from 'vitest';
import {provide} from './backing';
import {network} from './network';

test('a stand-in takes the place of the members that it has, until it is taken back', async () => {
  const takeBack = provide({network: {wifi: async () => ({connected: true, ipAddress: '10.0.0.7'})}});
  expect(await network.wifi()).toEqual({connected: true, ipAddress: '10.0.0.7'});
  expect((await network.state()).isConnected).toBe(navigator.onLine);

  const inner = provide({network: {wifi: async () => ({connected: true, ipAddress: '10.0.0.8'})}});
  expect((await network.wifi()).ipAddress).toBe('10.0.0.8');
  inner();
  expect((await network.wifi()).ipAddress).toBe('10.0.0.7');
  takeBack();
  expect(await network.wifi()).toEqual({connected: false});
});

test('members can be spied on, in a stand-in as in the browser half', async () => {
  const spy = vi.spyOn(network, 'wifi').mockResolvedValue({connected: true});
  expect(await network.wifi()).toEqual({connected: true});
  spy.mockRestore();
  expect(await network.wifi()).toEqual({connected: false});
});
