/*
 * Presses one lamp twice while the connection to its gateway is held back by hand, and watches the
 * progress mark in run. The mark has to outlast the first press and go with the second.
 */
import {expect, test} from 'vitest';
import {busNodeAddress, type PeerGateway, shortPeer} from '../../../common/busNodes';
import {provide} from '../../../platform/backing';
import type {PeerNode} from '../../../platform/peerNode/types';
import {observable} from '../../../utils/observable';
import type {ListContext, RunState} from '../list/context';
import type {ListedNode} from '../list/types';
import {changeBusPower} from './busPower';

test('a lamp is shown as under way until the newest press on it has gone out', async () => {
  // Replaced by the resolver once connect is called, so the test decides when the connection
  // stands.
  let arrive = () => {};
  const peerNode = {connect: () => new Promise<void>((done) => (arrive = done)), publish: async () => undefined};
  provide({peerNode: peerNode as Partial<PeerNode> as PeerNode});
  const hall: PeerGateway = {peer: 'H'.repeat(52), name: 'Hall', status: 1, buses: [{port: 0, length: 1}]};
  const m = busNodeAddress(shortPeer(hall.peer), 0, 0);
  const run = observable<Partial<RunState>>({});
  const view = {
    mesh: {gateways: [hall]},
    device: {meshModule: {}},
    textile: {ipfsPeer: 'P'.repeat(52), threads: [{id: 'thread'}]},
  };
  const context = {run, view: () => view} as unknown as ListContext;
  const lamp = {m, a: m} as unknown as ListedNode;
  // Both presses start before either is awaited; the second, which switches off, is the newest.
  const presses = [true, false].map((isOn) => changeBusPower(context, lamp, isOn));
  await presses[0];
  // The connection is still pending, so the older press has ended without it, and must leave the
  // mark to the newer one.
  expect(run.get().macAddressProgress).toBe(m);
  arrive();
  await presses[1];
  expect(run.get().macAddressProgress).toBeUndefined();
});
