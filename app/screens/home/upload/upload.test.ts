/*
 * Runs whole uploads of a phone's store against a simulated server and compares what both sides
 * have afterwards. A test logs an account in with startAccount, starts a phone with stored meshes,
 * uploads, and reads the server through contents. A restart of the app is played by giving the
 * meshes of one phone to a new one, so only what the records carry survives. The configuration in
 * use is shared by all tests, so afterEach puts it back and runs whatever undo functions were
 * gathered in ends.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {createScenario} from '../../../../simulator/building/scenarios';
import {newAccount} from '../../../../simulator/cloud/accounts';
import {newGroup, newId, newNetwork} from '../../../../simulator/cloud/state';
import {type Server, startServer} from '../../../../simulator/cloud/testApp';
import {meshOf} from '../../../../simulator/storedApp';
import {bindActions} from '../../../cloud/actions';
import {removeMesh, renameMesh} from '../../../cloud/networks/editMesh';
import {scriptServer} from '../../../cloud/scriptedServer';
import {renameDevice} from '../../../cloud/vorenta/rename';
import {getNodesInGroup} from '../../../common/groupQueries';
import type {MeshConfig, MeshGroup, MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {putInUse} from '../../../configs/inUse';
import {provide} from '../../../platform/backing';
import {NoAnswer} from '../../../platform/http/noAnswer';
import {httpWith} from '../../../platform/http/request';
import {configureStore} from '../../../store/configureStore';
import {validMeshes} from '../../../store/device/meshes';
import {outcome} from '../../../store/outcome';
import {isUploadWaiting, uploadData} from '.';

const USER = 'ann@vorenta.example';

/**
 * Taken before the first test calls putInUse, so that afterEach has the starting values to put
 * back.
 */
const {domain, loginName, token} = config;
const ends: (() => void)[] = [];
beforeEach(() => putInUse({loginName: USER}));
afterEach(() => {
  // splice(0) empties the list while handing it over, so no undo is carried into the next test.
  for (const end of ends.splice(0)) end();
  vi.useRealTimers();
  putInUse({domain, loginName, token});
});

/** The app as it starts with these meshes stored. */
function startPhone(ndata: MeshConfig[]) {
  // Writes to storage go nowhere; what a phone has stored is handed on through meshes() instead.
  const store = configureStore({setItem: async () => undefined} as never);
  // The clone keeps two phones apart: a later change in one store cannot reach the records that
  // the other was started with.
  store.dispatch({
    type: 'GET_REDUCER_FROM_ASYNC_STORAGE',
    payload: {device: {ndata: structuredClone(ndata), current: 0}},
  });
  const actions = bindActions(store.dispatch);
  const lines: string[] = [];
  return {
    actions,
    lines,
    state: store.getState,
    meshes: () => store.getState().device.ndata,
    isWaiting: () => isUploadWaiting(store.getState()),
    // isUnasked is left out, so these uploads count as begun by the user.
    upload: () => uploadData({getState: store.getState, actions, show: (line) => lines.push(line)}),
  };
}

type Phone = ReturnType<typeof startPhone>;

const office = () => {
  const {network, building} = createScenario('furnished');
  if (!network) throw new Error('This building has no network.');
  return meshOf(network, building);
};

async function startAccount() {
  // Listeners for changes of the network are accepted and never called.
  ends.push(provide({network: {onChange: () => () => undefined}}));
  const server = await startServer();
  newAccount(server.state, USER, 'secret');
  putInUse({domain: server.address});
  // The store of this login is dropped. Phones started later share only what the login leaves
  // outside a store.
  const {actions} = startPhone([]);
  // login reports through two callbacks; a refused one rejects here and fails the test at once.
  await new Promise<unknown>((resolve, reject) => actions.login(USER, 'secret', resolve, reject));
  return server;
}

/** What the server has of the user, by names and in order. */
function contents({state}: Server) {
  const {projectId} = state.accounts.find(({email}) => email === USER) ?? {};
  const networks = state.networks.filter((network) => network.projectId === projectId);
  const ids = networks.map(({id}) => id);
  // Nodes belong to a network and groups to the project, so the two are found in different ways.
  const nodes = state.nodes.filter(({networkId}) => ids.includes(networkId));
  const groups = state.groups.filter((group) => group.projectId === projectId && !group.isAllGroup);
  const nameOf = (lightId: number) => nodes.find(({id}) => id === lightId)?.name;
  // A group made twice after a lost answer would hide in groups, where a name occurs once: Meeting
  // room and two Corridors give two keys. groupCount would still be 3. In the same way phones
  // shows whether the phone was registered twice.
  return {
    networks: networks.map(({name}) => name),
    lights: nodes
      .filter(({type}) => type === 'light')
      .map(({name}) => name)
      .sort(),
    phones: nodes.filter(({type}) => type === 'mobile').length,
    groups: Object.fromEntries(groups.map(({name, lightIds}) => [name, lightIds.map(nameOf).sort()])),
    groupCount: groups.length,
  };
}

const send = httpWith(async () => new Blob());

/** Everything from this request on fails; of the first one the answer alone is lost, if `isLost`. */
function breakAt(request: number, isLost: boolean) {
  // Counts from 1. With breakAt(3, true) requests 1 and 2 pass, 3 reaches the server but its
  // answer is thrown away, and from 4 on nothing is sent. With isLost false the third is not sent
  // either.
  let count = 0;
  const mend = provide({
    http: async (url, options) => {
      count++;
      if (count < request) return send(url, options);
      if (count === request && isLost) await send(url, options);
      throw new NoAnswer('unreached');
    },
  });
  ends.push(mend);
  // wasReached stays false when the upload needed fewer requests than that, which is how the loop
  // over all requests finds its end.
  return {mend, wasReached: () => count >= request};
}

/**
 * Lamps are matched by the end of their names. 04 to 06 are in no group, so they must arrive
 * without one.
 */
const uploaded = {
  networks: ['Office'],
  lights: ['01', '02', '03', '04', '05', '06'].map((end) => expect.stringMatching(`${end}$`)),
  phones: 1,
  groups: {
    'Meeting room': ['01', '02'].map((end) => expect.stringMatching(`${end}$`)),
    Corridor: [expect.stringMatching('03$')],
  },
  groupCount: 2,
};

/**
 * Put on the Meeting room alone, to see that the settings of a group come through along with its
 * members.
 */
const settings = {chnCfg: {chn: [100, 50], chnMaxLimit: [100, 50], chnSumLimit: 150}, transitionTime: 250};

function madeHere() {
  const mesh = office();
  const b_screen_groups = mesh.b_screen_groups.map((group) =>
    group.name === 'Meeting room' ? {...group, ...settings} : group,
  );
  return [{...mesh, b_screen_groups, meshAddressOfApp: 100}];
}

/** Offline again: a lamp and a group are gone, another group is new, and one lamp has moved into it. */
function editWithoutServer({actions, meshes}: Phone) {
  // Reads the store anew at each call and throws when the lamp is missing, so a changed scenario
  // fails here and not in a later comparison.
  const lampAt = (address: number) => {
    const node = meshes()[0].b_virtual_screens.find(({a}) => a === address);
    if (!node) throw new Error(`No lamp has the address ${address}.`);
    return node;
  };
  const group = (name: string) => meshes()[0].b_screen_groups.find((each) => each.name === name);
  actions.forceDelMeshNode(lampAt(6), false);
  actions.delMeshGroup({...group('Corridor')});
  const meetingRoom = group('Meeting room');
  const [one, two] = [lampAt(1), lampAt(2)];
  // Copies each program list with one part per address, every part taken from the first one with
  // only its address replaced. lists([two.a]) thus leaves a single part, for lamp 2.
  const lists = (addresses: number[]) =>
    (meetingRoom?.b_program_lists ?? []).map((list) => ({
      ...list,
      b_program_parts: addresses.map((a) => ({...list.b_program_parts[0], a})),
    }));
  // Lamp 1 leaves: it is missing from the new lists, and its server id goes along as the fourth
  // argument. It has an id because an upload came before.
  actions.saveMeshGroup({...meetingRoom, b_program_lists: lists([two.a])}, true, undefined, [one.id ?? 0]);
  const stairs = {name: 'Stairs', group_address: 0xc009, location_image: 'corridor'};
  actions.saveMeshGroup({...stairs, b_program_lists: lists([one.a])}, true);
  // The second save finds Stairs by name alone and passes lamp 1 as a joining member, by address
  // and not by id.
  actions.saveMeshGroup({name: 'Stairs', b_program_lists: lists([one.a])}, true, [one.a]);
}

/**
 * Lamp 06 is cut off by the slice. groupCount stays 2 from the spread, since Corridor goes and
 * Stairs comes.
 */
const edited = {
  ...uploaded,
  lights: uploaded.lights.slice(0, 5),
  groups: {'Meeting room': [uploaded.lights[1]], Stairs: [uploaded.lights[0]]},
};

/**
 * Two states of the phone times two ways to lose a request give four cases.
 */
const cases = [
  {name: 'a network made on the phone', isEdited: false, expected: uploaded},
  {name: 'later changes of it', isEdited: true, expected: edited},
].flatMap((each) => [
  {...each, lost: 'request', isLost: false},
  {...each, lost: 'answer', isLost: true},
]);

test.each(cases)(
  '$name: whatever $lost an upload ends at, the next one does the rest',
  async ({isEdited, isLost, expected}) => {
    let wasReached = true;
    // Each round has a fresh server and breaks the upload one request later. The last round is the
    // first whose fault is not reached: if an upload takes 12 requests, that is round 13, and it
    // is still checked in full.
    for (let request = 1; wasReached; request++) {
      const server = await startAccount();
      const first = startPhone(madeHere());
      if (isEdited) {
        await first.upload();
        expect(contents(server)).toEqual(uploaded);
        editWithoutServer(first);
      }
      // Set only now, so that the login and the upload before the edits are not counted.
      const fault = breakAt(request, isLost);
      await first.upload();
      fault.mend();
      wasReached = fault.wasReached();

      // Only the records of the interrupted phone go over, as after a restart; nothing that its
      // run held in memory can help.
      const next = startPhone(first.meshes());
      await next.upload();
      // Put on both sides of the comparison, so that a failure prints the request at which it
      // happened.
      const where = {request, isLost};
      expect({...where, ...contents(server)}).toEqual({...where, ...expected});
      expect(next.isWaiting()).toBe(false);
      const [mesh] = next.meshes();
      // The first group is All, which contents leaves out too. The phone must show the same
      // members as the server.
      const members = mesh.b_screen_groups.slice(1).map((group) => [
        group.name,
        getNodesInGroup({group, nodesFetched: mesh.b_virtual_screens})
          .map(({n}) => n)
          .sort(),
      ]);
      expect(Object.fromEntries(members)).toEqual(expected.groups);
      const meetingRoom = mesh.b_screen_groups.find(({name}) => name === 'Meeting room');
      // The lamps listen to the address that they were told when the group was made.
      const chosen = {chnCfg: {chn: [100, 50]}, transitionTime: 250};
      expect(meetingRoom).toMatchObject({group_address: 0xc001, ...chosen});
      // Looked up by the id that the phone has stored, so this also shows that the id belongs to
      // the right group.
      expect(server.state.groups.find(({id}) => id === meetingRoom?.id)).toMatchObject(chosen);
    }
  },
);

test('new names of a network and its lamps hold until the server has them, and settings of lamps for good', async () => {
  const server = await startAccount();
  const phone = startPhone(madeHere());
  await phone.upload();
  const {actions, state, meshes} = phone;
  const lamp = meshes()[0].b_virtual_screens.find(({a}) => a === 4) as MeshNode;
  // With both flags false the name stays on the phone, as namesThere confirms below.
  await renameDevice({actions, isCloudCtrl: false, isCloudLogin: false}, lamp, 'Gate');
  await renameMesh({actions, getState: state}, meshes()[0], 'Garden');
  const set = {cl: lamp.cl?.map(() => 40), d: 300};
  actions.saveMeshNode({m: lamp.m, ...set});
  const names = () => {
    const [{c_client_config: own, b_virtual_screens: nodes}] = meshes();
    return [own.name, nodes.find(({m}) => m === lamp.m)?.n];
  };
  const namesThere = () => [contents(server).networks[0], server.state.nodes.find(({id}) => id === lamp.id)?.name];

  const {cloudId: meshCloudId} = meshes()[0];
  // Both calls read from the server, which still has the old names. The reads must not overwrite
  // names that wait to be sent.
  await outcome(actions.updateDevices, {});
  await outcome(actions.getDevConfig, {meshCloudId});
  expect([names(), namesThere(), phone.isWaiting()]).toEqual([['Garden', 'Gate'], ['Office', lamp.n], true]);
  // A new phone again: that names are waiting has to be written in the records themselves.
  const next = startPhone(meshes());
  await next.upload();
  expect([namesThere(), next.isWaiting()]).toEqual([['Garden', 'Gate'], false]);

  // From now on the server is right again.
  Object.assign(server.state.nodes.find(({id}) => id === lamp.id) ?? {}, {name: 'Door'});
  // Nothing waits any more, so the name Door is taken over, while the values in set, which were
  // saved on the phone, outlast this read as well.
  await outcome(next.actions.getDevConfig, {meshCloudId});
  expect(next.meshes()[0].b_virtual_screens.find(({m}) => m === lamp.m)).toMatchObject({n: 'Door', ...set});
});

test('a private network that was deleted without the server goes there with the next upload', async () => {
  const server = await startAccount();
  // Two networks, of which one is deleted: the final count of 1 shows that the other was left
  // alone.
  const phone = startPhone([...madeHere(), {...office(), id: 9, sn: 'B'.repeat(32), cloudId: undefined}]);
  await phone.upload();
  const {actions, state, meshes, isWaiting} = phone;
  const [deleted] = meshes();
  // The lamps are removed first, and uploadDeletions sends these removals before it asks for the
  // network itself to be deleted.
  for (const node of deleted.b_virtual_screens) actions.forceDelMeshNode(node, false);
  await removeMesh({actions, getState: state}, deleted);
  // A fresh read, with the network still on the server, must not offer it to the user again.
  await outcome(actions.updateDevices, {});
  const offered = () => validMeshes(meshes(), {isCloudLogin: false}).map(({sn}) => sn);
  expect([offered().includes(deleted.sn), isWaiting()]).toEqual([false, true]);
  // startAccount logged in through another store, so this one gets a token only here; the removal
  // above was made without it.
  actions.saveLogin({token: config.token});
  await phone.upload();
  expect([contents(server).networks.length, isWaiting()]).toEqual([1, false]);
});

test('a lamp that the server refuses keeps none of the others back', async () => {
  const server = await startAccount();
  const phone = startPhone(madeHere());
  const foreign = phone.meshes()[0].b_virtual_screens.find(({a}) => a === 4);
  const [other] = server.state.nodes;
  // A node that the server had before the upload now carries the sn of lamp 4, which makes the
  // server refuse that lamp.
  Object.assign(other, {sn: foreign?.sn});
  await phone.upload();
  // Place 3, counted from 0, is lamp 04.
  expect(contents(server).lights).toEqual(uploaded.lights.filter((_, place) => place !== 3));
  // After the refusal the upload still goes on to the phone and the groups.
  expect(phone.lines.map((line) => line.split(':')[0])).toEqual(['MESH', 'light', ' APP@100', 'group']);
});

test('a network that the server has refused is offered to it again by the next login alone', async () => {
  const server = await startAccount();
  const [mesh] = madeHere();
  // Another account has it.
  newAccount(server.state, 'bea@vorenta.example', 'secret');
  const {projectId} = server.state.accounts[1];
  // The clash lies in the netKey, which equals the sn of the phone's mesh.
  server.state.networks.push({...newNetwork(server.state, projectId, 'Office'), netKey: mesh.sn ?? ''});
  const phone = startPhone([mesh]);
  await phone.upload();
  const [, ...more] = phone.lines;
  // After the line for the network nothing is shown: without a cloudId uploadData passes over its
  // devices. Nothing waits either, as isNewNetwork leaves out refused keys.
  expect([more, phone.isWaiting()]).toEqual([[], false]);
  const {device, user} = phone.state();
  // The refusal is kept by key, not by place or name, so a network with another key in the same
  // place is waiting.
  const inItsPlace = {...mesh, c_client_config: {...mesh.c_client_config, user_mesh_pwd: 'ANOTHER-NETWORK-'}};
  expect(isUploadWaiting({device: {...device, ndata: [inItsPlace]}, user})).toBe(true);
  phone.actions.saveLogin({token: config.token});
  expect(phone.isWaiting()).toBe(true);
});

test('a deleted group waits on while the server answers without a list', async () => {
  const server = await startAccount();
  const phone = startPhone(madeHere());
  await phone.upload();
  const corridor = phone.meshes()[0].b_screen_groups.find(({name}) => name === 'Corridor');
  phone.actions.delMeshGroup({...(corridor as MeshGroup)});
  // The request for the groups succeeds but brings a record where a list belongs, which must not
  // be read as a list without Corridor.
  server.order({endpoint: 'dispGroupsGET', answer: 'spoilt', kind: 'record'});
  await phone.upload();
  // The id stays noted, so the next upload can finish the deletion.
  expect(phone.meshes()[0].uploadDeleteGroupIds).toEqual([corridor?.id]);
  server.endOrders();
  await phone.upload();
  expect([phone.isWaiting(), contents(server).groups]).toEqual([
    false,
    {'Meeting room': uploaded.groups['Meeting room']},
  ]);
});

test('groups of the account stay apart from those of the phone, whatever these are called', async () => {
  const server = await startAccount();
  const {state} = server;
  // The newest account is the one that startAccount has just made.
  const {projectId} = state.accounts[state.accounts.length - 1];
  const shop = newNetwork(state, projectId, 'Shop');
  // Copied from an existing node for its other fields; id, sn and macAddress must be its own, or
  // it would pass for that node.
  const lamp = {
    ...state.nodes[0],
    id: newId(state),
    networkId: shop.id,
    sn: 'SHOP',
    macAddress: 'SHOP',
    name: 'Shop 1',
  };
  const [corridor, stairs] = ['Corridor', 'Stairs'].map((name) => newGroup(state, projectId, name));
  corridor.lightIds.push(lamp.id);
  state.networks.push(shop);
  state.nodes.push(lamp);
  state.groups.push(corridor, stairs);
  const phone = startPhone(madeHere());
  await phone.upload();
  // Corridor was taken, so the phone's group of that name arrives as Corridor 2 and the shop's
  // keeps its one lamp.
  expect(contents(server).groups).toEqual({
    ...uploaded.groups,
    Corridor: ['Shop 1'],
    Stairs: [],
    'Corridor 2': uploaded.groups.Corridor,
  });

  // Somebody puts a lamp of the shop into a group of the phone, which renames one and deletes the other.
  const group = (name: string) => phone.meshes()[0].b_screen_groups.find((each) => each.name === name);
  // This is done on the server alone; the phone does not know of the added lamp when it deletes
  // the group.
  state.groups.find(({name}) => name === 'Corridor 2')?.lightIds.push(lamp.id);
  phone.actions.delMeshGroup({...group('Corridor 2')});
  phone.actions.saveMeshGroup({...group('Meeting room'), newName: 'Stairs'}, true);
  await phone.upload();
  // Corridor 2 loses the phone's lamp but stays for the sake of Shop 1. The new name Stairs is
  // taken as well and becomes Stairs 2.
  expect(contents(server).groups).toEqual({
    Corridor: ['Shop 1'],
    Stairs: [],
    'Corridor 2': ['Shop 1'],
    'Stairs 2': uploaded.groups['Meeting room'],
  });
  // The phone takes over the numbered name and drops the deleted group, though the server still
  // keeps it for the shop.
  expect([phone.isWaiting(), phone.meshes()[0].b_screen_groups.map(({name}) => name)]).toEqual([
    false,
    ['All', 'Stairs 2'],
  ]);
});

test('the server is told of what kind a removed device was', async () => {
  const server = await startAccount();
  const phone = startPhone(madeHere());
  await phone.upload();
  const [sensor] = server.state.nodes.filter(({type}) => type === 'light').slice(-1);
  // Changed on the server alone after the upload; the record for forceDelMeshNode is then made by
  // hand, not read from the phone.
  sensor.type = 'sensor';
  const {id, macAddress: m, address: a} = sensor;
  phone.actions.forceDelMeshNode({id, m, a, t: 32} as MeshNode, false);
  await phone.upload();
  // toContain compares by identity, and sensor is the very object from the server's state, so this
  // holds once it has left the list.
  expect(server.state.nodes).not.toContain(sensor);
  expect(phone.isWaiting()).toBe(false);
});

test('a removal waits on while the server answers with nothing', async () => {
  const server = await startAccount();
  const phone = startPhone(madeHere());
  await phone.upload();
  const [light] = server.state.nodes.filter(({type}) => type === 'light').slice(-1);
  const {id, macAddress: m, address: a} = light;
  phone.actions.forceDelMeshNode({id, m, a, t: 1} as MeshNode, false);
  // Unlike the orders in other tests this one names no endpoint.
  server.order({answer: 'spoilt', kind: 'nothing'});
  await phone.upload();
  // An empty answer proves no removal, so the id has to stay in the records.
  expect(phone.meshes()[0].uploadDeleteNodeIds).toEqual([id]);
  server.endOrders();
  await phone.upload();
  expect(server.state.nodes).not.toContain(light);
  expect(phone.isWaiting()).toBe(false);
});

test('a lamp that was removed and claimed anew is added only once the server has removed it', async () => {
  const server = await startAccount();
  const phone = startPhone(madeHere());
  await phone.upload();
  const [light] = server.state.nodes.filter(({type}) => type === 'light').slice(-1);
  const {id, macAddress: m, address: a} = light;
  // Read before the removal, while the phone still has the record.
  const nodeInfo = phone.meshes()[0].b_virtual_screens.find((node) => node.m === m)?.i;
  phone.actions.forceDelMeshNode({id, m, a, t: 1} as MeshNode, false);
  // The same macAddress and address as the removed lamp; only the new name tells the two apart on
  // the server.
  const claimed = {macAddress: m, meshAddress: a, dhmKey: 'AB'.repeat(16), name: 'Anew', type: 1};
  phone.actions.addMeshNodesClaimed({...claimed, nodeInfo, elementCnt: 1});
  server.order({endpoint: 'networkDeleteNodeRequest', answer: 'refuse'});
  await phone.upload();
  // While the removal is refused, the lamp is not even offered.
  expect(phone.lines).not.toContain('light: Anew');
  server.endOrders();
  await phone.upload();
  // Matching an array also checks its length: exactly one node may have this macAddress, and it is
  // the new one.
  expect(server.state.nodes.filter(({macAddress}) => macAddress === m)).toMatchObject([{name: 'Anew'}]);
  expect(phone.isWaiting()).toBe(false);
});

test('a server that is silent is not asked for ever', async () => {
  vi.useFakeTimers();
  const {asked, end} = scriptServer();
  ends.push(end);
  const phone = startPhone(madeHere());
  // Not awaited yet, since with fake timers the request can time out only once the clock is moved
  // on below.
  const result = phone.upload();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await result).toBe('gone');
  // uploadNetworks begins by reading the networks, and when that fails uploadData returns without
  // any further step.
  expect(asked).toHaveLength(1);
  expect(phone.isWaiting()).toBe(true);
});
