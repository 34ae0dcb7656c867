/*
 * Takes gateways, their buses and the bus nodes through the reducer, and checks how stored meshes
 * with faulty records are mended. In the long test every step works on the state that the step
 * before it left, so its order matters: buses are filled, shortened, renamed and removed, and the
 * nodes, the gateways and the selected group have to keep up with them.
 */
import {expect, test} from 'vitest';
import {busNodeAddress, type PeerGateway} from '../../common/busNodes';
import type {MeshNode} from '../../common/records';
import {run, sampleMesh, sampleNode, sampleState} from './sampleMesh';
import {soundMeshes} from './soundMeshes';

/**
 * The short id stands at the end, behind the filler, and the reducer is expected to find it there.
 */
const peerId = (short: string) => `${'Q'.repeat(45)}${short}`;
const [hall, attic] = [peerId('HALL123'), peerId('ATTIC45')];
const gateway = (peer: string, name: string, ...buses: object[]) => ({peer, name, buses, status: 1}) as PeerGateway;
const meshWith = (gateways: PeerGateway[], nodes: MeshNode[] = []) =>
  sampleMesh(1, {gateways: gateways as unknown as MeshNode[], b_virtual_screens: nodes});

test('a peer that is new becomes a gateway under its short id', () => {
  const state = sampleState([meshWith([gateway(hall, 'Hall')])]);
  // A repeated peer is added once and one without an id not at all.
  const peers = [{id: hall}, {id: attic}, {id: attic}, {}];
  const next = run(state, 'TEXTILE_ACCOUNT_GET', {needSave: false}, {peers});
  expect(next.ndata[0].gateways).toEqual([gateway(hall, 'Hall'), gateway(attic, 'ATTIC45')]);
  expect(next.needSave).toBe(false);
  // With no new peer the state stays the same object, so `needSave` is not raised either.
  expect(run(next, 'TEXTILE_ACCOUNT_GET', {needSave: true}, {peers})).toBe(next);
  expect(run(next, 'TEXTILE_ACCOUNT_GET', {needSave: true}, {})).toBe(next);
});

test('a bus grows, shrinks, is renamed with its gateway and goes with its nodes', () => {
  // Named like a bus node but on no bus, so it has to outlive every change of the buses.
  const lamp = sampleNode(3, {n: '0/1/Old'});
  const both = [gateway(hall, 'Hall', {port: 1, length: 0}), gateway(attic, 'Attic', {port: 1, length: 0})];
  const base = meshWith(both, [lamp]);
  const [all] = base.b_screen_groups;
  let state = sampleState([base], {meshGroupSelected: all});
  const setUp = (peer: string, name: string, nodesLength: number) =>
    run(state, 'INIT_BUS_NODES', {gateway: gateway(peer, name), busPort: 1, nodesLength, nodeType: 8});
  state = setUp(attic, 'Attic', 1);
  state = setUp(hall, 'Hall', 12);
  const names = () => state.ndata[0].b_virtual_screens.map(({n}) => n);
  expect(names()).toEqual(['0/1/Old', '0/1/Attic', ...Array.from({length: 12}, (_, place) => `${place}/1/Hall`)]);
  // The 13 parts are the 1 node of Attic and the 12 of Hall; the lamp from the start was never put
  // into the group.
  expect(state.meshGroupSelected?.b_program_lists.map((list) => list.b_program_parts.map(({b}) => b))).toEqual(
    [100, 75, 50, 25].map((b) => Array(13).fill(b)),
  );

  // Ten of the twelve go. The lamp, one node of Attic and two of Hall make 4, and the group keeps
  // 1 + 2 = 3 parts.
  state = setUp(hall, 'Hall', 2);
  expect(names()).toHaveLength(4);
  expect(state.meshGroupSelected?.b_program_lists[0].b_program_parts).toHaveLength(3);
  expect(state.ndata[0].gateways).toMatchObject([{buses: [{length: 2}]}, {buses: [{length: 1}]}]);

  // The buses come in the order 2, 1 and are stored by port. The new name has to reach the nodes
  // as well.
  state = run(state, 'SAVE_GATEWAY', {peer: hall, name: 'Lobby', buses: [{port: 2}, {port: 1, length: 2}]});
  expect(names().sort()).toEqual(['0/1/Attic', '0/1/Lobby', '0/1/Old', '1/1/Lobby']);
  expect(state.ndata[0].gateways).toMatchObject([{name: 'Lobby', buses: [{port: 1}, {port: 2}]}, {name: 'Attic'}]);

  state = run(state, 'UNCLAIM_MESH_NODE', {m: busNodeAddress('HALL123', 1, 1), a: busNodeAddress('HALL123', 1, 1)});
  expect(state.ndata[0].gateways).toMatchObject([{buses: [{length: 1}, {}]}, {}]);

  // Both gateways have a port 1; only the one of the named peer may go.
  state = run(state, 'DEL_BUS_OF_GATEWAY', {peer: hall, busPort: 1});
  expect(names().sort()).toEqual(['0/1/Attic', '0/1/Old']);
  expect(state.ndata[0].gateways).toMatchObject([{buses: [{port: 2}]}, {buses: [{port: 1}]}]);
});

test('a lamp keeps the name that the user gave it when its bus gets others', () => {
  let state = sampleState([meshWith([gateway(hall, 'Hall', {port: 1, length: 0})])]);
  const setUp = (nodesLength: number) =>
    run(state, 'INIT_BUS_NODES', {gateway: gateway(hall, 'Hall'), busPort: 1, nodesLength, nodeType: 8});
  state = setUp(2);
  state = run(state, 'SAVE_MESH_NODE', {m: busNodeAddress('HALL123', 1, 1), n: 'Desk'});
  // The bus grows from 2 to 3: place 2 gets a name made of place, port and gateway, and place 1
  // keeps Desk.
  state = setUp(3);
  expect(state.ndata[0].b_virtual_screens.map(({n}) => n)).toEqual(['0/1/Hall', 'Desk', '2/1/Hall']);
});

test('a bus that the gateway does not have is not set up', () => {
  const state = sampleState([meshWith([gateway(hall, 'Hall')])], {nodeSelected: sampleNode(1)});
  const request = {gateway: gateway(hall, 'Hall'), busPort: 3, nodesLength: 2, nodeType: 8};
  expect(run(state, 'INIT_BUS_NODES', request)).toBe(state);
  // Unlike the set-up, a removal clears the selected node and asks for a save even if no bus was
  // found.
  expect(run(state, 'DEL_BUS_OF_GATEWAY', {peer: hall, busPort: 3})).toEqual({
    ...state,
    nodeSelected: undefined,
    needSave: true,
  });
  expect(run(state, 'LOGOUT')).toMatchObject({gotReducerFromAsyncStorage: true, ndata: state.ndata});
});

test('a gateway that says nothing of its buses has none', () => {
  const [mesh] = soundMeshes([meshWith([{peer: hall} as PeerGateway])]);
  expect(mesh.gateways).toEqual([gateway(hall, 'HALL123')]);
});

test('a bad record among gateways, buses or relays costs itself alone', () => {
  const bus = {port: 1, length: 2};
  // The number 7 becomes the text '7'. Of the buses, null and the one without a port are dropped.
  const bad = {...gateway(hall, 'Hall', bus), name: 7, buses: [null, bus, {length: 3}]} as unknown as PeerGateway;
  const ipfsRelaysManual = [null, {peer: 'relay'}, {peer: 5}] as unknown as {peer: string}[];
  const nameless = {name: 'Nobody'} as PeerGateway;
  const [mesh] = soundMeshes([{...meshWith([bad, {...nameless, peer: 3 as unknown as string}]), ipfsRelaysManual}]);
  expect(mesh.gateways).toEqual([gateway(hall, '7', bus)]);
  expect(mesh.ipfsRelaysManual).toEqual([{peer: 'relay'}]);
});

test('a group on a bus keeps its address when it is stored', () => {
  // Not typed as a number, hence the cast, and it must come through unchanged.
  const group_address = busNodeAddress('HALL123', 1, 64) as unknown as number;
  const group = {...sampleMesh(1).b_screen_groups[0], group_address};
  const [mesh] = soundMeshes([{...meshWith([gateway(hall, 'Hall')]), b_screen_groups: [group]}]);
  expect(mesh.b_screen_groups[0].group_address).toBe(group_address);
});
