/*
 * Runs creation, renaming, removal and switching of networks against the store and a scripted
 * server, then compares the stored meshes, the requests and the texts shown to the user. Each test
 * starts a site with two meshes, mesh0 and Office, sets the login, and only then scripts the
 * server, whose replies hold until its end function is called. Requests collect in a list in the
 * order they were made, so time has to pass before a test can pick one by index and answer it.
 * Leaving a request open, or answering it late, is how lost answers and races are played.
 */
import {expect, test} from 'vitest';
import {networkKey} from '../../common/networkKey';
import type {MeshConfig} from '../../common/records';
import {config} from '../../configs/config';
import {currentMesh} from '../../store/device/meshes';
import {openNetwork} from '../../store/openNetwork';
import {hexString2String, string2HexString} from '../../utils/hex';
import {type Asked, scriptServer} from '../scriptedServer';
import {pass, shown, startSite} from '../vorenta/testSite';
import {createMesh} from './createMesh';
import {removeMesh, renameMesh} from './editMesh';
import {switchMesh} from './openMesh';

/**
 * Rows from the server and the sn of a mesh hold the key as hex text like this, while switchMesh
 * compares keys as plain characters. Hence the conversions with hexString2String and
 * string2HexString below.
 */
const NET_KEY = 'A1B2C3D4E5F60718293A4B5C6D7E8F90';
const network = {networkId: 9, appKey: '00FF10EF20DF30CF40BF50AF609F708F', netKey: NET_KEY};

/**
 * What comes back as mesh, device and names are functions, since the state changes with each
 * action: calling them reads the present, while a result kept in a constant stays a picture of the
 * moment before.
 */
async function start({isCloudLogin}: {isCloudLogin: boolean}) {
  const {store, props, mesh} = await startSite();
  const {actions} = props();
  if (isCloudLogin) actions.saveMeshConfig({meshId: mesh().id, createType: 'onlineCreated'});
  await pass(0);
  actions.saveLogin(isCloudLogin ? {token: 'T'} : {localControl: true});
  const device = () => store.getState().device;
  const names = () => device().ndata.map(({c_client_config}) => c_client_config.name);
  return {actions, mesh, device, names, context: {getState: store.getState, actions}};
}

/** Answers by the end of the path, and refuses what is not named. */
const serverWith = (answers: Record<string, unknown>) =>
  scriptServer(({url, answer}: Asked) => {
    // The query is not part of the pathname, so a request ending in /detail?networkId=9 is looked
    // up as detail.
    const work = new URL(url).pathname.split('/').at(-1) ?? '';
    if (!(work in answers)) answer([{error: `no ${work}`}], 400);
    return {data: answers[work]};
  });

// In the second case the server makes the network but refuses the address with a 400. Creation
// still succeeds, and the phone falls back to the lowest address meant for apps.
test.each([
  ['with an address for the phone', {nodeAddress: {nodeAddrOffset: 5}, addNode: {}}, 5],
  // Address 1 would be that of the first lamp too.
  ['without one', {}, config.meshAddressMinApp],
])('the server makes a network, %s', async (_, answers, address) => {
  const {context, mesh, device, names} = await start({isCloudLogin: true});
  const {end} = serverWith({network, ...answers});
  await createMesh(context, 'Cellar');
  end();
  expect(mesh()).toMatchObject({cloudId: 9, sn: NET_KEY, createType: 'onlineCreated', meshAddressOfApp: address});
  expect(openNetwork(context.getState()).knowledge).toBe('complete');
  const {user_mesh_name, user_mesh_pwd} = mesh().c_client_config;
  // Two hex digits become one character: 32 digits give a length of 16, and the leading A1 of the
  // key becomes the character code 0xa1.
  expect([user_mesh_name.length, user_mesh_pwd.charCodeAt(0)]).toEqual([16, 0xa1]);
  // The new mesh gets the id 2 but stands at index 1, so an id must not be used as a place in the
  // list.
  expect([names(), device().ndata.map(({id}) => id)]).toEqual([
    ['mesh0', 'Cellar', 'Office'],
    [0, 2, 1],
  ]);
});

test.each<[string, (asked: Asked) => void, string]>([
  ['refuses', ({answer}) => answer([{error: 'Too many networks'}], 400), 'Too many networks'],
  ['forbids it', ({answer}) => answer({}, 403), 'Login expired, please login again'],
  ['answers rubbish', ({answer}) => answer({data: {networkId: 9, netKey: 'x'}}), 'Network link error'],
  ['cannot be reached', ({fail}) => fail(), 'Network link error'],
  ['is silent', () => undefined, 'Create mesh request on server timeout'],
])('no network is stored when the server %s, and the user reads why', async (_, reply, text) => {
  const {context, names} = await start({isCloudLogin: true});
  const {asked, end} = scriptServer();
  const creation = createMesh(context, 'Cellar');
  await pass(0);
  reply(asked[0]);
  // Long enough for the silent server to run into the time limit. The other cases are settled
  // before that and just wait along.
  await pass(9000);
  await creation;
  end();
  // Exactly one text is expected: a failure that is reported twice fails here too.
  expect([names(), shown]).toEqual([['mesh0', 'Office'], [text]]);
});

test('a network is not made twice when the first answer was lost', async () => {
  const {context, mesh, names} = await start({isCloudLogin: true});
  const silent = scriptServer();
  const creation = createMesh(context, 'Cellar');
  await pass(9000);
  silent.end();
  // The second attempt cannot find out whether the first one worked. It has to fail as well,
  // without forgetting that the question is still open.
  const gone = scriptServer(({fail}) => fail());
  const again = createMesh(context, 'Cellar');
  await pass(0);
  gone.end();
  const row = {...network, id: 9, name: 'Cellar'};
  const {asked, end} = serverWith({list: {rows: [row]}, detail: {network: row}});
  const last = createMesh(context, 'Cellar');
  await pass(0);
  end();
  expect(await Promise.all([creation, again, last])).toEqual([false, false, true]);
  expect([mesh().cloudId, names().filter((name) => name === 'Cellar').length]).toEqual([9, 1]);
  // The third attempt finds the row named Cellar in the list and adopts it with its id 9. A POST
  // would mean that a second network had been asked for.
  expect(asked.filter(({method}) => method === 'POST')).toEqual([]);
});

test('a list that was asked for before neither takes a new network away nor brings a deleted one back', async () => {
  const {actions, context, mesh, names} = await start({isCloudLogin: true});
  const {asked, end} = scriptServer();
  actions.updateDevices({});
  const creation = createMesh(context, 'Cellar');
  await pass(0);
  // Index 0 is the list, still open; 1 is the creation and 2 the address for the phone. The list
  // is answered last, with no rows, as it would have been before the network existed.
  asked[1].answer({data: network});
  await pass(0);
  asked[2].answer({data: {nodeAddrOffset: 5}});
  await creation;
  asked[0].answer({data: {rows: []}});
  await pass(0);
  expect(mesh().cloudId).toBe(9);

  // Taken as a number before the next requests: the list will be at this index and the deletion
  // right after it, whatever is asked later.
  const {length} = asked;
  actions.updateDevices({});
  const deletion = removeMesh(context, mesh());
  await pass(0);
  asked[length + 1].answer({});
  await deletion;
  asked[length].answer({data: {rows: [{...network, id: 9, name: 'Cellar'}]}});
  await pass(0);
  end();
  expect(names()).not.toContain('Cellar');
});

test('a network whose answer was lost is not taken for one of its name that was deleted here', async () => {
  const {actions, context, mesh} = await start({isCloudLogin: false});
  actions.saveMeshConfig({meshId: 1, cloudId: 7, meshConfig: {name: 'Cellar'}});
  await pass(0);
  const deleted = {...network, id: 7, name: 'Cellar', netKey: string2HexString(networkKey(mesh()))};
  // Without a cloud login removeMesh passes on no cloudId, so the deletion stays on the phone and
  // the server can still list network 7. Logging in earlier would send the deletion to the server
  // instead.
  await removeMesh(context, mesh());
  actions.saveLogin({token: 'T'});
  const gone = scriptServer(({fail}) => fail());
  await createMesh(context, 'Cellar');
  gone.end();
  // The deleted network comes first and has the same name, so a search by name alone would adopt 7
  // instead of 9.
  const {end} = serverWith({list: {rows: [deleted, {...network, id: 9, name: 'Cellar'}]}});
  await createMesh(context, 'Cellar');
  end();
  expect(mesh().cloudId).toBe(9);
});

test('a network whose deletion the server has done without an answer goes here too', async () => {
  const {actions, context, mesh, names} = await start({isCloudLogin: true});
  actions.saveMeshConfig({meshId: 1, cloudId: 7});
  await pass(0);
  const {asked, end} = scriptServer(({answer}) => answer([{error: 'no such network'}], 404));
  await removeMesh(context, mesh());
  end();
  // One request only: after the 404 removeMesh deletes again without a cloudId, which concerns
  // just the phone. The user reads nothing, because the network is gone as wanted.
  expect([asked.length, names(), shown]).toEqual([1, ['mesh0'], []]);
});

test('a network made without a server has keys of its own, and the groups of the others, which stay as they are', async () => {
  const {actions, context, mesh, device} = await start({isCloudLogin: false});
  const [, corridor] = mesh().b_screen_groups.filter(({is_all_group}) => !is_all_group);
  actions.saveMeshGroup({...corridor, transitionTime: 700, hasActiveLink: true});
  // Kept from before the creation, to show below that copying its groups has not altered the
  // original.
  const office = mesh();
  await createMesh(context, 'Cellar');
  const cellar = mesh();
  expect(cellar).toMatchObject({id: 2, createType: 'offlineCreated', meshAddressOfApp: 1, meshSnoOfApp: 0, ivIndex: 0});
  expect(cellar.b_screen_groups.map(({name, group_address}) => [name, group_address])).toEqual([
    ['All', 0xffff],
    ['Meeting room', 0xc001],
    ['Corridor', 0xc002],
  ]);
  const settings = ({b_screen_groups}: MeshConfig) =>
    b_screen_groups.map(({name, transitionTime, hasActiveLink, b_program_lists}) => [
      name,
      transitionTime,
      hasActiveLink,
      b_program_lists,
    ]);
  // Office has moved to index 2, as the new mesh was put in before it.
  expect(settings(device().ndata[2])).toEqual(settings(office));
  expect(device().meshGroupSelected?.name).toBe('All');
  await createMesh(context, 'Attic');
  expect(new Set([office, cellar, mesh()].map((each) => each.c_client_config.user_mesh_pwd)).size).toBe(3);
});

test('of networks chosen in a hurry the last one is open in the end, though the server is silent', async () => {
  const {actions, context, mesh, device, names} = await start({isCloudLogin: true});
  const made = serverWith({network});
  await createMesh(context, 'Cellar');
  made.end();
  const office = device().ndata[2];
  // Without a cloudId switchMesh would not ask the server at all, and its silence would go
  // untested.
  actions.saveMeshConfig({meshId: office.id, cloudId: 7});
  await pass(0);
  const {asked, end} = scriptServer();
  // Neither call is awaited, so the second choice is made while the first still waits for its
  // reading. Each opens its mesh before asking the server, which leaves Cellar open.
  const choices = [switchMesh(context, networkKey(office)), switchMesh(context, hexString2String(NET_KEY))];
  await pass(20_000);
  await Promise.all(choices);
  expect(mesh().sn).toBe(NET_KEY);

  const work = [switchMesh(context, networkKey(office)), createMesh(context, 'Attic')];
  await pass(0);
  // Only the first A is replaced, which gives a key that differs from NET_KEY in one digit and so
  // counts as another network.
  asked.at(-1)?.answer({data: {...network, networkId: 10, netKey: NET_KEY.replace('A', 'B')}});
  await pass(20_000);
  await Promise.all(work);
  expect(mesh().c_client_config.name).toBe('Attic');

  const late = [createMesh(context, 'Loft'), switchMesh(context, hexString2String(NET_KEY))];
  // The silent case above shows that a creation gives up within 9 seconds. This answer comes after
  // 11, so Loft is not stored and the later choice stands.
  await pass(11_000);
  asked.at(-2)?.answer({data: {...network, networkId: 11, netKey: NET_KEY.replace('A', 'C')}});
  await pass(20_000);
  await Promise.all(late);
  end();
  expect([mesh().sn, names()]).toEqual([NET_KEY, ['mesh0', 'Attic', 'Cellar', 'Office']]);
});

test('a name or a deletion that the server refuses changes nothing here', async () => {
  const {actions, context, mesh, device} = await start({isCloudLogin: true});
  actions.saveMeshConfig({meshId: 1, cloudId: 7});
  await pass(0);
  const before = mesh();
  const {asked, end} = serverWith({});
  await expect(renameMesh(context, before, 'Attic')).rejects.toBeTruthy();
  await expect(removeMesh(context, before)).rejects.toBeTruthy();
  // A 400 is a refusal and does not mean that the network is unknown there. So the mesh is neither
  // deleted on the phone nor followed by a request for the list, and the count stays at two.
  expect([asked.length, currentMesh(device())]).toEqual([2, before]);
  end();
});

test('a network that opens in place of a deleted one is read, and again by a press when that has failed', async () => {
  const {actions, context, mesh} = await start({isCloudLogin: true});
  // The remainders 0 and 1 replace the first A, giving keys that begin with 01 and 11: different,
  // and still valid hex.
  const rows = [9, 10].map((id) => ({...network, id, netKey: NET_KEY.replace('A', `${id % 9}`), lightTotalCnt: 4}));
  const {asked, end} = serverWith({list: {rows}, network: {}});
  actions.updateDevices({});
  await pass(0);
  await removeMesh(context, mesh());
  // removeMesh does not wait for the reading of the mesh that opens next, so that needs a moment
  // of its own.
  await pass(0);
  const {cloudId} = mesh();
  const reads = () => asked.filter(({url}) => url.endsWith(`/detail?networkId=${cloudId}`)).length;
  expect([mesh().lightTotalCnt, reads()]).toEqual([4, 1]);
  // The mesh is already open, but its detail was refused and it still counts as unread. Choosing
  // it again therefore repeats the reading, from one request to two.
  await switchMesh(context, networkKey(mesh()));
  end();
  expect(reads()).toBe(2);
});

test.each([
  ['this phone, which got no answer', true, 'Deleted'],
  ['another phone', false, 'No longer in this account: another phone has deleted it'],
])('a network that is gone was deleted by %s', async (_, isOurs, expected) => {
  const {actions, context, mesh} = await start({isCloudLogin: true});
  const rows = [9, 10].map((id) => ({...network, id, name: `Net ${id}`, netKey: NET_KEY.replace('A', `${id % 9}`)}));
  // Looked up at each request, so assigning a shorter list later changes what the server tells
  // from then on.
  let listed = rows;
  const {end} = scriptServer(({method, fail}) => (method === 'DELETE' ? fail() : {data: {rows: listed}}));
  const read = async () => {
    actions.updateDevices({});
    await pass(0);
  };
  await read();
  await switchMesh(context, hexString2String(rows[0].netKey));
  // The failed DELETE leaves the mesh in place but notes the deletion as unsure. When the next
  // list lacks the network, that note decides which text the user reads.
  if (isOurs) await expect(removeMesh(context, mesh())).rejects.toBeTruthy();
  listed = rows.slice(1);
  await read();
  end();
  expect(shown.at(-1)).toBe(`Net 9: ${expected}`);
});

test('the last mesh stays, and the server is not asked to delete it', async () => {
  const {actions, context, mesh, device} = await start({isCloudLogin: false});
  const office = mesh();
  await removeMesh(context, office);
  const [last] = device().ndata;
  actions.saveMeshConfig({meshId: 0, cloudId: 7});
  const {asked, end} = serverWith({});
  // One mesh is left, fewer than the two that removeMesh demands, so it rejects before anything is
  // sent.
  await expect(removeMesh(context, {...last, cloudId: 7, sn: NET_KEY})).rejects.toBeTruthy();
  end();
  expect(asked).toEqual([]);
});

test('while devices are being claimed into a mesh, that mesh stays open', async () => {
  const {actions, context, mesh, names} = await start({isCloudLogin: false});
  await createMesh(context, 'Cellar');
  const {sn = ''} = mesh();
  const [, , office] = context.getState().device.ndata;
  actions.setMeshConfigStatus(true);
  await switchMesh(context, networkKey(office));
  await createMesh(context, 'Attic');
  expect([mesh().sn, names()]).toEqual([sn, ['mesh0', 'Cellar', 'Office']]);
  // The same switch now succeeds, which shows that the claim alone had held it back.
  actions.setMeshConfigStatus(false);
  await switchMesh(context, networkKey(office));
  expect(mesh().sn).toBe(office.sn);
});
