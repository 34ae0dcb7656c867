/*
 * Checks how a phone joins a network through a fake server with two requests: one reserves an
 * address, the other lists the phone under it. The cases differ in which request fails or hangs,
 * because only the first decides what address the caller gets. The last case covers the test for
 * phones that still have to be listed.
 */
import {expect, test, vi} from 'vitest';
import {provide} from '../platform/backing';
import {isPhoneUnregistered, joinNewNetwork, phoneIdentity, type RegistrationServer} from './phoneRegistration';
import type {MeshConfig} from './records';

const serverWith = (answers: Partial<RegistrationServer> = {}) => ({
  fetchPostConsumeNodeAddress: vi.fn(async () => ({nodeAddrOffset: 7})),
  fetchPostAddNodes: vi.fn(async () => ({})),
  ...answers,
});

test('a phone takes the address that it is registered with, as another phone in each new network', async () => {
  // Each join draws one UUID, and only its last 12 digits identify the phone; the equal beginnings
  // must not matter.
  const uuids = ['6f1c2d3e-0a1b-4c2d-8e3f-0a1b2c3d4e5f', '6f1c2d3e-0a1b-4c2d-8e3f-1122334455ff'];
  const end = provide({random: {uuid: () => uuids.shift() ?? ''}});
  const server = serverWith();
  const failed = vi.fn();
  expect(await joinNewNetwork(server, 3, failed)).toBe(7);
  expect(server.fetchPostConsumeNodeAddress).toHaveBeenCalledWith(
    expect.objectContaining({networkId: 3, macAddress: ['0A:1B:2C:3D:4E:5F'], count: 1}),
  );
  expect(server.fetchPostAddNodes).toHaveBeenCalledWith(
    expect.objectContaining({
      nodeType: 'mobile',
      nodes: [{a: 7, m: '0A:1B:2C:3D:4E:5F', sn: '0A1B2C3D4E5F', n: 'Browser', i: ''}],
    }),
  );
  await joinNewNetwork(server, 4, failed);
  expect(server.fetchPostConsumeNodeAddress).toHaveBeenLastCalledWith(
    expect.objectContaining({macAddress: ['11:22:33:44:55:FF']}),
  );
  expect(failed).not.toHaveBeenCalled();
  end();
});

test.each([
  ['fetchPostConsumeNodeAddress', undefined],
  ['fetchPostAddNodes', 7],
] as const)('when %s is refused, the phone has the address %s', async (refused, address) => {
  const failed = vi.fn();
  const server = serverWith({[refused]: async () => Promise.reject({error: 'no'})});
  expect(await joinNewNetwork(server, 3, failed)).toBe(address);
  // A refused listing is reported without being awaited by the join, so the report may come after
  // the address. Either refusal must be reported exactly once.
  await vi.waitFor(() => expect(failed.mock.calls).toEqual([[{error: 'no'}]]));
});

test('nobody waits until the server has listed the phone', async () => {
  // This promise never settles, so a join that awaited the listing would run into the test's time
  // limit.
  const server = serverWith({fetchPostAddNodes: () => new Promise(() => undefined)});
  expect(await joinNewNetwork(server, 3, vi.fn())).toBe(7);
});

test('only an address of its own that the server does not list is registered later', () => {
  const mesh = (meshAddressOfApp: number, ...listed: number[]) =>
    ({meshAddressOfApp, phones: listed.map((a) => ({a}))}) as MeshConfig;
  // In turn: no list at all, another phone listed, this one listed, an address at the app's
  // minimum 0x7f00 and thus not below it, and no address.
  expect([mesh(1), mesh(1, 2), mesh(1, 1), mesh(0x7f00), mesh(0)].map(isPhoneUnregistered)).toEqual([
    true,
    true,
    false,
    false,
    false,
  ]);
  expect(phoneIdentity('6F1C2D3E-0A1B-4C2D-8E3F-0A1B2C3D4E5F').sn).toBe('0A1B2C3D4E5F');
});
