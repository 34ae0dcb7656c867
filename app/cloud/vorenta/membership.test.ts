/*
 * Removes lamps through `delMeshNodes` in a simulated building and checks what then remains in the
 * phone's record, in the lamp and on the server, along with the texts that the user reads. It also
 * checks which address `getNewMeshAddress` gives a new device, reckoned from the known nodes or
 * asked of the server. A test starts its own site, may give the building a fault or the server a
 * scripted reply, and reads the outcome back from the site. `server` is shared by the tests and is
 * ended after each.
 */
import {afterEach, describe, expect, test} from 'vitest';
import type {Fault} from '../../../simulator/building/building';
import type {MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import {meshOpcodes} from '../../mesh/opcodes';
import {type Asked, scriptServer} from '../scriptedServer';
import {VorentaController} from '.';
import {pass, shown, startSite} from './testSite';

const {delMeshNodes, getNewMeshAddress} = VorentaController;

let server: ReturnType<typeof scriptServer> | undefined;
// Tests without a scripted server leave the variable undefined. Clearing it keeps a server that
// has ended from being ended again after a later test.
afterEach(() => {
  server?.end();
  server = undefined;
});

type Site = Awaited<ReturnType<typeof startSite>>;
type Removal = Parameters<typeof delMeshNodes>[0];

async function remove(site: Site, addresses: number[], more: Partial<Removal> = {}) {
  const {actions, meshModule, connected, meshFetched: nodesFetched} = site.props();
  const request = {actions, meshModule, connected, nodesFetched, meshCloudId: site.mesh().cloudId};
  // `more` is spread last, so a row can replace `connected` or any other default. The promise is
  // kept and awaited only after the time has passed, since a removal sleeps between its steps;
  // three lamps get 180 000 ms.
  const done = delMeshNodes({...request, nodes: addresses.map(site.node), ...more});
  await pass(60_000 * addresses.length);
  return (await done).map(({a}) => a);
}

const {NODE_RESET} = meshOpcodes;
const UNANSWERED = 'Deleted, though the device did not answer. It may stay in the mesh until this phone reaches it';
const login = {isCloudLogin: true};
const cloud = {isCloudLogin: true, isCloudCtrl: true};
const well = ({answer}: Asked) => answer({data: {}});
const refuse = ({answer}: Asked) => answer([{error: 'No.'}], 500);
/**
 * Told apart by identity further down: it stands for a server that is asked and never answers,
 * unlike a row without a reply, where no request is expected.
 */
const saysNothing = () => {};

/** What is left of a lamp: `phone` and `mesh` still have it; its id waits for its deletion on the server. */
interface Left {
  phone?: true;
  mesh?: true;
  waits?: true;
}

describe('a lamp that may still be in the network keeps its key, and the server learns of one that is not, when', () => {
  // The columns are the name, what is added to the request, the server's reply, the fault of the
  // lamp's reset, what is left, and the text. An undefined reply also states that the server must
  // not be asked: a lamp that is not gone from the mesh is not deleted there either.
  test.each<[string, Partial<Removal>, ((asked: Asked) => void) | undefined, Partial<Fault> | undefined, Left, string]>(
    [
      ['nothing fails', login, well, undefined, {}, 'Uninstall successfully'],
      ['the reset is lost once', login, well, {kind: 'lost', times: 3}, {}, 'Uninstall successfully'],
      ['the lamp refuses', login, undefined, {kind: 'refused'}, {phone: true, mesh: true}, 'Remove failed'],
      ['the lamp does not answer', login, undefined, {kind: 'unanswered'}, {phone: true}, 'Remove failed'],
      [
        'the lamp refuses one who insists',
        {...login, isAlwaysResolve: true},
        well,
        {kind: 'refused'},
        {mesh: true},
        UNANSWERED,
      ],
      [
        'there is no link for one who insists',
        {...login, isAlwaysResolve: true, connected: false},
        well,
        undefined,
        {mesh: true},
        UNANSWERED,
      ],
      [
        'there is no link',
        {...login, connected: false},
        undefined,
        undefined,
        {phone: true, mesh: true},
        'Not yet connected, can be retried later',
      ],
      ['the server refuses after the reset', login, refuse, undefined, {waits: true}, 'No.'],
      [
        'the server is silent after the reset',
        login,
        saysNothing,
        undefined,
        {waits: true},
        'Inquire device on server timeout',
      ],
      [
        'the server has not heard it any more',
        {...cloud, meshOnline: [{macAddress: 'A4:C1:38:00:10:03', isOnline: false}]},
        well,
        undefined,
        {mesh: true},
        UNANSWERED,
      ],
      ['there is no internet', cloud, ({fail}) => fail(), undefined, {phone: true, mesh: true}, 'Network link error'],
      ['the server refuses', cloud, refuse, undefined, {phone: true, mesh: true}, 'No.'],
      [
        'the user has no login',
        {},
        undefined,
        undefined,
        {phone: true, mesh: true},
        'Deleting this device need login first',
      ],
    ],
  )('%s', async (_, more, reply, fault, left, text) => {
    server = scriptServer(reply === saysNothing ? undefined : reply);
    const site = await startSite('gatewayOffline');
    const {mac} = site.building.device(3);
    // Read before the removal, as the record may be gone afterwards.
    const {k, n} = site.node(3);
    // The row's fault replaces the kind given first, while `mac` and `of` come last, so it always
    // strikes the reset of lamp 3.
    if (fault) site.building.order({kind: 'lost', ...fault, mac, of: NODE_RESET});
    // What counts as removed is the phone's record, not the lamp: a row with only `mesh` left
    // still gives [3].
    expect(await remove(site, [3], more)).toEqual(left.phone ? [] : [3]);

    const record = site.mesh().b_virtual_screens.find(({m}) => m === mac);
    // With `phone` unset the expected key is undefined, which is also what a missing record gives.
    // A kept record must still hold the very same key.
    expect([record?.k, !!site.building.device(mac).membership]).toEqual([left.phone && k, !!left.mesh]);
    // The id waits only where the lamp has left and the server then failed to delete it.
    expect(site.mesh().uploadDeleteNodeIds ?? []).toEqual(left.waits ? [3] : []);
    const told = shown.filter((each) => !each.startsWith('Removing'));
    // With a single lamp the text begins with its name, which is cut off here.
    expect(told.map((each) => each.replace(`${n}: `, ''))).toEqual(text ? [text] : []);
    expect(site.store.getState().device.meshConfiging).toBe(false);
    // The whole list is compared, so a second request for the same lamp would fail the row.
    expect(server.asked.map(({json}) => json)).toEqual(reply ? [{networkId: 7, nodeType: 'light', nodeIds: [3]}] : []);
  });
});

test('the lamp that links the phone to the others goes last, and each of several has its own fate', async () => {
  const site = await startSite();
  site.building.order({kind: 'refused', mac: site.building.device(4).mac, of: NODE_RESET});
  const order: (number | string)[] = [];
  const postOneDel = ({a}: MeshNode) => order.push(a);
  const postAllDel = () => order.push('all');
  await remove(site, [2, 4, 3], {connectMeshAddress: 2, postOneDel, postAllDel});
  // Lamp 2 is the link, so the turns are 4, 3, 2. Lamp 4 refuses and gets no `postOneDel`, and
  // 'all' is missing because only two of three are gone.
  expect(order).toEqual([3, 2]);
  expect(shown.at(-1)).toBe('Some uninstall failed');
});

test('of a device that never got an address only the record goes, at once', async () => {
  const site = await startSite();
  const {actions} = site.props();
  // Address 0 makes the removal drop the record straight away, without a reset. The other fields
  // are those of lamp 3, with a `m` of its own so that lamp 3's record is not the one meant.
  const member = {...site.node(3), m: 'AA:00:00:00:00:01', a: 0};
  actions.addMeshNodesClaimed({macAddress: member.m, name: 'Lost', meshAddress: 0, dhmKey: member.k, type: member.t});
  expect(site.mesh().b_virtual_screens.map(({m}) => m)).toContain(member.m);
  // Emptied in place, so that the check below sees only what the removal itself sends.
  site.sent.length = 0;
  const done = delMeshNodes({...site.props(), nodes: [member]});
  await pass(3000);
  // The text carries the name of the node passed in, not the 'Lost' under which the record was
  // added.
  expect([(await done).length, shown.at(-1), site.sent]).toEqual([1, `${member.n}: Uninstall successfully`, []]);
  expect(site.mesh().b_virtual_screens.map(({m}) => m)).not.toContain(member.m);
});

describe('the address of a new device', () => {
  const at = (a: number, e = 1) => ({a, e}) as MeshNode;
  const all = Array.from({length: 255}, (_, index) => at(index + 1));
  const last = config.meshAddressMinApp - 1;
  // With at(1) and at(5, 3) the addresses 5 to 7 count as taken, which gives 8. Once `last` is
  // taken the search turns back to the gaps: 1 and 3 leave 2 for a single address, but a device
  // that needs two in a row gets 4, since 3 is taken.
  test.each<[string, Partial<Parameters<typeof getNewMeshAddress>[0]>, number]>([
    ['is the first in an empty mesh', {}, 1],
    ['lies above every element', {nodesFetched: [at(1), at(5, 3)]}, 8],
    ['lies above those of devices long gone', {nodesFetched: [at(1)], maxAllocedAddr: 9}, 10],
    ['lies above that of a phone among the nodes, not of others', {phones: [at(40), at(0x7f00)]}, 41],
    ['is a free one again when the range is used up', {nodesFetched: [at(1), at(3), at(last)]}, 2],
    [
      'has as many free ones behind it as the device needs',
      {nodesFetched: [at(1), at(3), at(last - 1)], elementCnt: 2},
      4,
    ],
    ['does not exist in a full mesh', {nodesFetched: [...all, at(last)]}, -1],
  ])('%s', async (_, request, address) => {
    const {driver: meshModule} = await startSite('furnished', {isConnected: false});
    expect(await getNewMeshAddress({nodesFetched: [], meshModule, sns: ['A'], ...request})).toBe(address);
  });

  test('is not that of a lamp removed out of reach, even after the mesh was renamed', async () => {
    const site = await startSite();
    // Without power the lamp cannot hear its reset, so it may come back and still use address 7.
    site.building.change(7, {isPowered: false});
    expect(await remove(site, [7], {isAlwaysResolve: true})).toEqual([7]);
    site.props().actions.saveMeshConfig({meshId: site.mesh().id, meshConfig: {name: 'Hall'}});
    await pass(0);
    const {b_virtual_screens: nodesFetched, maxAllocedAddr, c_client_config} = site.mesh();
    const {meshModule} = site.props();
    expect(c_client_config.name).toBe('Hall');
    // The lamp's record is gone, so `maxAllocedAddr` has to have outlived both the removal and the
    // saving of a config that holds just a name. The answer is 8, not 7 again.
    expect(await getNewMeshAddress({nodesFetched, maxAllocedAddr, meshModule, sns: ['A']})).toBe(8);
  });

  // An answer without `nodeAddrOffset` gives -1 as a refusal does, but no text.
  test.each<[(asked: Asked) => void, number, string[]]>([
    [({answer}) => answer({data: {nodeAddrOffset: 2}}), 2, []],
    [refuse, -1, ['No.']],
    [({answer}) => answer([], 403), -1, ['Login expired, please login again']],
    [({answer}) => answer({data: {}}), -1, []],
  ])('comes from the server under a login', async (reply, address, texts) => {
    server = scriptServer(reply);
    const {meshModule} = (await startSite()).props();
    // The nodes fill 1 to 255, so an address of 2 can only be the server's. `elementCnt` reaches
    // it as `count`.
    const request = {nodesFetched: all, meshModule, networkId: 7, sns: ['A'], elementCnt: 2, isCloudLogin: true};
    expect(await getNewMeshAddress(request)).toBe(address);
    expect([server.asked[0].json, shown]).toEqual([{networkId: 7, sns: ['A'], count: 2}, texts]);
  });
});
