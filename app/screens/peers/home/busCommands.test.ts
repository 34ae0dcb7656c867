/*
 * Checks what `wiredCommands` and `radioCommands` send for a press, and what they say when they
 * cannot. `send` builds a house of three gateways around one command. It returns the texts of
 * refusals and of gateways not reached, while frames land in `published` or, for the phone's own
 * buses, in `onOwnBus`. These records are shared by the tests and emptied before each of them.
 */
import {beforeEach, expect, it, vi} from 'vitest';
import {busNodeAddress, type GatewayBus, type PeerGateway} from '../../../common/busNodes';
import type {MeshModule} from '../../../common/meshModule';
import {devAttrParams} from '../../../common/products';
import type {MeshGroup, MeshNode} from '../../../common/records';
import {buildWith} from '../../../configs/testBuild';
import {provide} from '../../../platform/backing';
import type {PeerNode} from '../../../platform/peerNode/types';
import {type LampCommand, type Meant, radioCommands, type SendCommand, wiredCommands} from './busCommands';

const peerOf = (short: string) => `${'E'.repeat(45)}${short}`;
const [PHONE, HALL, ATTIC] = ['PPPPPPP', 'HHHHHHH', 'AAAAAAA'];
const radio = {type: 'lora', pan: 4096, chn: 20} as const;

const published: {to?: string; cmd: Record<string, unknown>}[] = [];
const connect = vi.fn<PeerNode['connect']>();
const onOwnBus = vi.fn();
beforeEach(() => {
  published.length = 0;
  onOwnBus.mockReset();
  // The reset also takes away the failing `connect` that a test may have set, so the next one
  // starts with gateways in reach.
  connect.mockReset().mockResolvedValue();
  // With `swGroup` off, a group is reached at its own address. With it on, the members that are
  // online are addressed instead.
  buildWith({swGroup: false});
  return provide({
    peerNode: {
      connect,
      publish: async (_: string, text: string) => void published.push(JSON.parse(text)),
    } as Partial<PeerNode> as PeerNode,
  });
});

/**
 * The address is text such as `busNodeAddress` makes, cast to the number that the record declares.
 */
const node = (short: string, port: number, place: number) => {
  const a = busNodeAddress(short, port, place);
  return {a: a as unknown as number, m: a, n: a, s: 1, t: 8} as MeshNode;
};
const group = (more: object) => ({name: 'Any', b_program_lists: [], ...more}) as unknown as MeshGroup;
const lamp = node(HALL, 1, 3);
const table = group({group_address: busNodeAddress(HALL, 1, 65)});
const everybody = group({is_all_group: true, group_address: busNodeAddress('0', 0, 127)});
/**
 * A plain number names no gateway and no bus, so the wired commands refuse this node although it
 * belongs to the mesh.
 */
const numbered = {...lamp, a: 5, m: 'M5'} as MeshNode;

/**
 * Unless `own` says otherwise, the phone is a peer without buses, so frames for Hall have to be
 * published. What is left of `more`, such as `looksFirst`, goes to the road.
 */
async function send(to: SendCommand, command: LampCommand, meant: Partial<Meant>, more: object = {}) {
  const {
    isRadio,
    connected = true,
    own = PHONE,
    ...rest
  } = more as {
    isRadio?: boolean;
    connected?: boolean;
    own?: string;
    looksFirst?: boolean;
  };
  // A bus of length 0 has no lamps. Here these are bus 2 of Hall and the only bus of Attic.
  const bus = (port: number, length: number): GatewayBus => ({port, length, ...(isRadio ? radio : {type: 'dali'})});
  const gateways: PeerGateway[] = [
    {peer: peerOf(HALL), name: 'Hall', status: 1, buses: [bus(0, 2), bus(1, 4), bus(2, 0)]},
    {peer: peerOf(ATTIC), name: 'Attic', status: 1, buses: [bus(0, 0)]},
    {peer: peerOf(PHONE), name: 'Phone', status: 1, buses: []},
  ];
  const refused: string[] = [];
  // `sendCommand` stands after the spread, so the mock takes the place of one that the product
  // entry may bring.
  const driver = {
    defaultAllGroupAddress: isRadio ? 65535 : 127,
    ...devAttrParams.qrCodes[isRadio ? 'kq4m0000' : 'kq4m0002'],
    sendCommand: onOwnBus,
  } as Partial<Record<keyof MeshModule, unknown>> as MeshModule;
  await to(command, {
    meant: {nodes: [lamp, numbered], online: [], members: [], ...meant},
    road: {
      gateways,
      ownPeer: peerOf(own),
      topic: 'thread',
      isLinked: connected,
      driver,
      ...rest,
      notReached: (text) => void refused.push(text),
    },
    refuse: (reason) => void refused.push(reason),
  });
  // The wired commands do not wait for what they send to single addresses. A timer runs after the
  // promises that are already settled, so their frames and texts are there when the test looks.
  await new Promise((done) => setTimeout(done));
  return refused;
}

const on: LampCommand = {name: 'changePower', value: 1};
const off: LampCommand = {name: 'changePower', value: 0};
const half: LampCommand = {name: 'changeBrightness', value: 50};

it('reaches one lamp on a wired bus through its gateway', async () => {
  // Both a node and a group are given, and the node wins. The lamp has place 3, and the first byte
  // of its frame is 3 * 2 + 1 = 7.
  await send(wiredCommands, on, {node: lamp, group: everybody});
  expect(connect).toHaveBeenCalledWith(`/p2p-circuit/p2p/${peerOf(HALL)}`);
  expect(published).toEqual([{p: 'tc', cmd: {tim: expect.any(Number), src: PHONE, gtw: HALL, bus: 1, opd: [7, 5]}}]);
});

// The table has place 65: a brightness goes to 65 * 2 = 130, a scene or a switch to 131. 50
// percent becomes 50 * 254 / 100 = 127, and scene 2 becomes 16 + 2 = 18. Attic gets an empty
// message, as none of its buses has lamps. Place 9 is not among the nodes, so the last row falls
// back to the group.
it.each<[string, LampCommand, Partial<Meant>, unknown[]]>([
  ['a group at its own address', half, {group: table}, [[130, 127]]],
  ['a scene by its number', {name: 'changeScene', scene: 2}, {group: table}, [[131, 18]]],
  [
    'everybody with one message a gateway, for the buses that have lamps',
    off,
    {group: everybody},
    [[0, 1].map((bus) => ({bus, val: [255, 0]})), []],
  ],
  ['the group when the chosen lamp has gone', off, {node: node(HALL, 1, 9), group: table}, [[131, 0]]],
])('sends to %s', async (_, command, meant, frames) => {
  expect(await send(wiredCommands, command, meant)).toEqual([]);
  expect(published.map(({cmd}) => cmd.opd)).toEqual(frames);
});

it('puts frames on the buses of its own, and tells nobody', async () => {
  await send(wiredCommands, on, {node: lamp}, {own: HALL});
  expect(onOwnBus.mock.calls.map(([{bus, valueArray}]) => [bus.port, valueArray])).toEqual([[1, [7, 5]]]);
  expect(published).toEqual([]);
});

it.each<[string, Partial<Meant>, boolean]>([
  ['InvalidNodeAddress', {node: numbered}, false],
  ['InvalidGroupAddress', {group: group({group_address: 0xc001})}, false],
  ['NoDeviceInThisGroup', {group: table}, true],
])('says %s', async (reason, meant, isSoftware) => {
  // Only the last row needs `swGroup`: its group is then told member by member, and it has none.
  buildWith({swGroup: isSoftware});
  expect(await send(wiredCommands, on, meant)).toEqual([reason]);
  expect(published).toEqual([]);
});

it('waits for a gateway out of reach with the newest wish for the same lamps, and keeps no other waiting', async () => {
  let arrive = () => {};
  // Only the first `connect` hangs, and that is the one to Hall for the level of 10. `arrive` lets
  // it through.
  connect.mockImplementationOnce(() => new Promise((done) => (arrive = done)));
  const frames = (gtw: string) => published.filter(({cmd}) => cmd.gtw === gtw).map(({cmd}) => cmd.opd);
  const level = (value: number): LampCommand => ({name: 'changeBrightness', value});
  const sent = [level(10), level(20)].map((command) => send(wiredCommands, command, {group: table}));
  sent.push(send(wiredCommands, off, {group: everybody}));
  // Attic gets its message while Hall still hangs, so one gateway does not hold up another.
  await vi.waitFor(() => expect(frames(ATTIC)).toEqual([[]]));
  sent.push(...[level(50), level(100)].map((command) => send(wiredCommands, command, {group: table})));
  expect(frames(HALL)).toEqual([]);
  arrive();
  await Promise.all(sent);
  // Of the levels 10, 20, 50 and 100 for the table only the last is sent, as 254. The command for
  // everybody is for other lamps, so it is kept and goes out first.
  expect(frames(HALL)).toEqual([[0, 1].map((bus) => ({bus, val: [255, 0]})), [130, 254]]);
});

it('names the gateways that were not reached', async () => {
  connect.mockRejectedValue(new Error('no way'));
  expect(await send(wiredCommands, on, {group: table})).toEqual([expect.stringMatching(/^Gateway Hall /)]);
  expect((await send(wiredCommands, on, {group: everybody})).at(-1)).toMatch(/^Gateway Hall, Attic /);
  // Both members hang on Hall, on different buses, yet the text names it once. `looksFirst` makes
  // the radio way connect too, so it can fail here.
  const lamps = {group: table, members: [lamp, node(HALL, 0, 1)]};
  const refused = await send(radioCommands, on, lamps, {isRadio: true, looksFirst: true});
  expect(refused.at(-1)).toMatch(/^Gateway Hall Not/);
  expect(published).toEqual([]);
});

it.each([false, true])('says that a lamp is offline whose gateway is switched off (by radio: %j)', async (isRadio) => {
  // No gateway in the list has this name. The node must still be among `nodes`, or the command
  // would end without a word.
  const behind = node('SSSSSSS', 0, 1);
  const refused = send(isRadio ? radioCommands : wiredCommands, on, {node: behind, nodes: [behind]}, {isRadio});
  expect(await refused).toEqual(['Device offline']);
});

// By radio the place goes into `dst` and the frame holds the value alone, so 50 percent stays 50.
// The group has an address, but each member gets its own message. "Everybody" still needs a
// member, or it would be refused.
it.each<[string, LampCommand, Partial<Meant>, object[]]>([
  ['one lamp', on, {node: lamp}, [{gtw: HALL, bus: 1, dst: 3, opc: 2, opd: [1]}]],
  [
    'each member of a group, in percent',
    half,
    {group: table, members: [lamp, node(HALL, 0, 1)]},
    [
      {gtw: HALL, bus: 1, dst: 3, opc: 3, opd: [50]},
      {gtw: HALL, bus: 0, dst: 1, opc: 3, opd: [50]},
    ],
  ],
  [
    'everybody, bus by bus',
    off,
    {group: everybody, members: [lamp]},
    [0, 1].map((bus) => ({gtw: HALL, bus, dst: 65535, opc: 2, opd: [0]})),
  ],
])('sends by radio to %s', async (_, command, meant, cmds) => {
  await send(radioCommands, command, meant, {isRadio: true});
  expect(published).toEqual(cmds.map((cmd) => ({p: 'tc', cmd, pan: 4096, chn: 20})));
  expect(connect).not.toHaveBeenCalled();
});

it('wants a connection and members before it sends by radio', async () => {
  const meant = {group: table, members: [lamp]};
  // Members are given here, so the refusal can come only from the connection, which is checked
  // first.
  expect(await send(radioCommands, on, meant, {isRadio: true, connected: false})).toEqual(['NotConnect']);
  expect(await send(radioCommands, on, {group: table}, {isRadio: true})).toEqual(['NoDeviceInThisGroup']);
  expect(published).toEqual([]);
});
