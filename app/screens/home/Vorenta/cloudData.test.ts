/*
 * Runs the cloud data of the home page against a scripted server and checks what ends up in the
 * store, on the page and in messages. Most tests load a stored state with a token first, then
 * start a reading and move fake time on, or answer single requests by hand to fix their order.
 * Between them they cover failed and late answers, changes made during a reading, changes still to
 * be sent, logout and the areas.
 */
import {expect, it, vi} from 'vitest';
import type {Asked} from '../../../cloud/scriptedServer';
import {beginLogin} from '../../../cloud/session';
import {networkKey} from '../../../common/networkKey';
import type {MeshConfig} from '../../../common/records';
import {ownerOfNewMeshes} from '../../../store/device/meshes';
import {sampleMesh} from '../../../store/device/sampleMesh';
import {string2HexString} from '../../../utils/hex';
import {startHome, shown as toasted} from '../shared/testHome';
import {createCloudData, firstCloudData} from './cloudData';

/** What the page shows once the server has been asked. */
async function shownAfter(what: 'refresh' | 'findAreas', {context, store}: ReturnType<typeof startHome>) {
  let shown = firstCloudData(store.getState());
  const show = (data: typeof shown) => {
    shown = data;
  };
  // Not awaited yet: the work may wait for timers, which move only with the next line.
  const done = createCloudData({...context, show})[what]();
  await vi.advanceTimersByTimeAsync(60_000);
  await done;
  return shown;
}

/** The server is being asked for the account of somebody who has logged in; gives the network that the phone knows. */
async function startReading({store, context}: ReturnType<typeof startHome>, known: Partial<MeshConfig> = {}) {
  const [mesh] = store.getState().device.ndata;
  // The network gets a cloudId, so it counts as one the server has; known can override any of its
  // fields.
  const device = {ndata: [{...mesh, cloudId: 5, ...known}], current: 0};
  store.dispatch({type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload: {device, user: {secret: {token: 'T'}}}});
  void createCloudData({...context, show: () => undefined}).refresh();
  // Lets pending promises run without time passing, so the requests are out but unanswered when
  // the test goes on.
  await vi.advanceTimersByTimeAsync(0);
  return mesh;
}

// The columns are what the server gives, the part of the address it refuses, and whether a failure
// is to be shown. One refused request out of several is enough for that.
it.each([
  ['everything', '', false],
  ['no lights', '/network/detail', true],
  ['no groups', '/groups/list', true],
  ['nothing', '/networks/list', true],
])('knows of a server that gives %s', async (_, refused, expected) => {
  const home = startHome({
    reply: ({url}) => {
      // The empty string of the first case must be caught here, since every address includes it.
      if (refused && url.includes(refused)) throw new Error('gone');
      return {data: {groups: []}};
    },
  });
  const [mesh] = home.store.getState().device.ndata;
  home.store.dispatch({
    type: 'GET_REDUCER_FROM_ASYNC_STORAGE',
    payload: {device: {ndata: [{...mesh, cloudId: 5}], current: 0}, user: {secret: {token: 'T'}}},
  });
  const shown = await shownAfter('refresh', home);
  expect(shown.hasFailed).toBe(expected);
});

it('asks for all at once, and knows who is in the groups whichever answer comes first', async () => {
  const home = startHome();
  const mesh = await startReading(home);
  const row = {id: 5, name: 'House', netKey: string2HexString(networkKey(mesh))};
  // Takes the address of a lamp the phone already has, so that the server's light and the stored
  // one are the same.
  const [{m: macAddress, a: unicastAddress}] = mesh.b_virtual_screens;
  const light = {id: 1, macAddress, unicastAddress, networkId: 5};
  const networks = [{networkId: 5, groupAddress: 0xd007}];
  // The groups come first and the list of networks last, the order in which the least is known
  // when the members arrive.
  const answers = [
    ['/groups/list', {groups: [{id: 7, name: 'Hall', lights: [{light}], networks}]}],
    ['/network/detail', {network: row, lights: [light], gateways: []}],
    ['/networks/list', {rows: [row]}],
  ] as const;
  // Looked up before any answer is given: a request that waited for another would not be found,
  // and its place would be -1.
  const places = answers.map(([path]) => home.requests().findIndex(([request]) => String(request).includes(path)));
  for (const [i, [, data]] of answers.entries()) await home.answer(places[i], {success: true, data});
  expect(home.store.getState().device.ndata[0].b_virtual_screens).toMatchObject([{m: macAddress, g: [0xd007]}]);
});

it('leaves a group as it was told while the server was asked, also where its lamps are not known yet', async () => {
  const home = startHome();
  // The phone knows the network but none of its lamps yet.
  const mesh = await startReading(home, {isUnread: true, b_virtual_screens: [], gateways: []});
  // Happens after the request and before its answer, so the level of 80 that the server sends
  // below is already out of date.
  home.context.actions.noteOneGroup({group: {...home.hall(), level: 30}});
  const place = (path: string) => home.requests().findIndex(([request]) => String(request).includes(path));
  const row = {id: 5, name: 'House', netKey: string2HexString(networkKey(mesh))};
  const groups = [{id: 7, name: 'Hall', onOff: 0, level: 80}];
  await home.answer(place('/groups/list'), {success: true, data: {groups}});
  await home.answer(place('/networks/list'), {success: true, data: {rows: [row]}});
  // The level noted meanwhile stays at 30, and the group stays on although the answer says onOff
  // 0.
  expect(home.hall()).toMatchObject({onOff: 1, level: 30});
});

it('reads once more what has changed while it was read', async () => {
  const home = startHome({reply: () => ({data: {groups: []}})});
  const data = createCloudData({...home.context, show: () => undefined});
  const reads = () => home.requests().filter(([request]) => String(request).includes('/networks/list')).length;
  // Four calls at once: the first reads, and the other three together cause one more reading,
  // which makes two.
  const all = [data.refresh(), data.refresh(), data.readAgain(), data.readAgain()];
  await vi.advanceTimersByTimeAsync(60_000);
  await Promise.all(all);
  expect(reads()).toBe(2);
});

it('sends what was kept back by a login that has expired as soon as there is another', async () => {
  let isExpired = true;
  const home = startHome({
    reply({method}) {
      // Only sending is refused; reading still works, so a refresh gets through while the name
      // stays unsent.
      if (method === 'PUT' && isExpired) throw {status: 403};
      return {data: {}};
    },
  });
  const [mesh] = home.store.getState().device.ndata;
  const ndata = [{...mesh, id: 1, cloudId: 5, uploadName: true}];
  home.store.dispatch({
    type: 'GET_REDUCER_FROM_ASYNC_STORAGE',
    payload: {device: {ndata, current: 0}, user: {secret: {token: 'T'}}},
  });
  const data = createCloudData({...home.context, show: () => undefined});
  const refresh = async () => {
    const done = data.refresh();
    await vi.advanceTimersByTimeAsync(60_000);
    await done;
    return home.store.getState().device.ndata[0].uploadName;
  };
  // The mark survives both attempts; losing it would mean that the new name never reaches the
  // server.
  expect([await refresh(), await refresh()]).toEqual([true, true]);
  isExpired = false;
  // The new login is what sets the sending free again; no change to the network is needed.
  beginLogin('T2');
  expect(await refresh()).toBeUndefined();
  // It is renamed once more without an answer of the server.
  home.context.actions.saveMeshConfig({meshId: 1, meshConfig: {name: 'Attic'}});
  await vi.advanceTimersByTimeAsync(0);
  // No time has passed, so the mark is still set; the next refresh sends the name and clears it.
  expect(home.store.getState().device.ndata[0].uploadName).toBe(true);
  expect(await refresh()).toBeUndefined();
});

const refuse = () => {
  throw new Error('gone');
};

it('sends again what got no answer, and says until then that not all is well', async () => {
  let isSilent = true;
  // Reading succeeds throughout, so the failure shown below can come only from the name that was
  // not sent.
  const home = startHome({reply: ({method, fail}) => (method === 'PUT' && isSilent ? fail() : {data: {groups: []}})});
  const [mesh] = home.store.getState().device.ndata;
  const payload = {
    device: {ndata: [{...mesh, id: 1, cloudId: 5, uploadName: true}], current: 0},
    user: {secret: {token: 'T'}},
  };
  home.store.dispatch({type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload});
  let shown = firstCloudData(home.store.getState());
  const show = (data: typeof shown) => {
    shown = data;
  };
  const data = createCloudData({...home.context, show});
  const refresh = async () => {
    void data.refresh();
    await vi.advanceTimersByTimeAsync(60_000);
    // In order: whether something failed, whether there is a network, and whether the name still
    // waits to be sent.
    return [shown.hasFailed, shown.hasNetwork, home.store.getState().device.ndata[0].uploadName];
  };
  // A failed sending does not hide the network; it is shown along with the failure.
  expect(await refresh()).toEqual([true, true, true]);
  isSilent = false;
  expect(await refresh()).toEqual([false, true, undefined]);
});

// The last column is the start of the request that gets no answer. For the removal and the deleted
// group this is already the reading that belongs to the sending.
it.each([
  ['a name', {uploadName: true}, 'PUT /network'],
  ['a removal', {createType: 'offlineCreated', uploadDeleteNodeIds: [44]}, 'GET /network/detail'],
  ['a deleted group', {createType: 'offlineCreated', uploadDeleteGroupIds: [3]}, 'GET /groups/list'],
])('tries again by itself to send %s, and troubles nobody with it', async (_, waiting, silent) => {
  const reply = ({method, url, fail}: Asked) =>
    `${method} ${url.split('/api/v1')[1]}`.startsWith(silent) ? fail() : {data: {groups: [], network: {id: 5}}};
  const home = startHome({reply});
  const [mesh] = home.store.getState().device.ndata;
  const device = {ndata: [{...mesh, id: 1, cloudId: 5, ...waiting}], current: 0};
  home.store.dispatch({type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload: {device, user: {secret: {token: 'T'}}}});
  const data = createCloudData({...home.context, show: () => undefined});
  // Fake timers do not drive the loading of a module, so it is loaded before time moves on.
  await import('../upload');
  void data.readAgain();
  await vi.advanceTimersByTimeAsync(60_000);
  // Without this check the empty list of messages would prove nothing, as the request might never
  // have been made.
  expect(home.requests().some(([request]) => String(request).startsWith(silent))).toBe(true);
  expect(toasted).toEqual([]);
});

it('tells why the server keeps a network that was deleted without it', async () => {
  const reply = ({method, answer}: Asked) =>
    method === 'DELETE' ? answer([{error: 'It has devices'}], 400) : {data: {groups: [], network: {id: 6}}};
  const home = startHome({reply});
  const [mesh] = home.store.getState().device.ndata;
  const keys = {...mesh.c_client_config, name: 'Old', user_mesh_pwd: 'C'.repeat(16)};
  // A second network with a name and password of its own, marked for deletion but still known to
  // the server under cloudId 6.
  const deleted = {...sampleMesh(2, {...ownerOfNewMeshes(), c_client_config: keys}), cloudId: 6, uploadDeletion: true};
  const device = {ndata: [mesh, deleted], current: 0};
  home.store.dispatch({type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload: {device, user: {secret: {token: 'T'}}}});
  const data = createCloudData({...home.context, show: () => undefined});
  await import('../upload');
  void data.refresh();
  await vi.advanceTimersByTimeAsync(1000);
  // The message names the action, the network and the reason taken from the server's answer.
  expect(toasted).toEqual(['DeleteMesh Old It has devices']);
});

it('keeps a group that was made, and no deleted one, where the lamps come later than the groups', async () => {
  const home = startHome();
  const mesh = await startReading(home);
  // Searches from the end, since the groups are asked for twice here and the later request is the
  // one to answer.
  const place = (path: string) => home.requests().findLastIndex(([request]) => String(request).includes(path));
  const row = {id: 5, name: 'House', netKey: string2HexString(networkKey(mesh))};
  const listOf = (...groups: object[]) => ({success: true, data: {groups}});
  await home.answer(place('/groups/list'), listOf({id: 7, name: 'Hall'}));
  await home.answer(place('/networks/list'), {success: true, data: {rows: [row]}});
  // Causes the second request for the groups, whose answer brings the new group 8.
  home.context.actions.updateDisGroup({});
  await home.answer(place('/groups/list'), listOf({id: 7, name: 'Hall'}, {id: 8, name: 'New'}));
  home.context.actions.deleteDisGroup({groupId: 7});
  await home.answer(place('DELETE'));
  // Entries without an id are passed over, so only real groups are compared.
  const names = () => home.store.getState().device.ndata[0].b_screen_groups.flatMap(({id, name}) => (id ? name : []));
  expect(names()).toEqual(['New']);
  await home.answer(place('/network/detail'), {success: true, data: {network: row, lights: [], gateways: []}});
  // The late answer about the lamps must neither bring back group 7, which was in the first list,
  // nor drop group 8.
  expect(names()).toEqual(['New']);
});

it('asks for nothing more when the user has logged out while something was sent', async () => {
  const home = startHome();
  const [mesh] = home.store.getState().device.ndata;
  const device = {ndata: [{...mesh, id: 1, cloudId: 5, uploadName: true}], current: 0};
  home.store.dispatch({type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload: {device, user: {secret: {token: 'T'}}}});
  const data = createCloudData({...home.context, show: () => undefined});
  await import('../upload');
  void data.refresh();
  // Asks for a further reading while the first one is under way; after the logout it must not take
  // place.
  void data.readAgain();
  await home.answer(0);
  // Comes while the PUT is still unanswered, so the work goes on with the user already gone.
  home.context.actions.logout();
  await home.answer(1);
  expect(home.requests().map(([request]) => request)).toEqual(['GET /networks/list?', 'PUT /network']);
});

// The last two columns are the map shown and the map kept in the store. Without an answer map 3
// stays, another map replaces it with 4, and an empty answer clears both.
it.each([
  ['no answer', refuse, 3, 3],
  ['another map', (url: string) => ({data: /mapList/.test(url) ? [{id: 4, name: 'Default Map'}] : [{id: 9}]}), 4, 4],
  ['no areas', () => ({data: []}), undefined, undefined],
])('opens with the areas of the last time; then there is %s', async (_, reply, expected, kept) => {
  const home = startHome({reply: ({url}) => reply(url)});
  const {store} = home;
  // The text among the stored areas is not a proper area and has to be dropped on loading, as the
  // check of the first data shows.
  const user = {secret: {token: 'T'}, areaMap: {id: 3, areas: [{id: 1, name: 'Hall'}, 'Quay']}};
  store.dispatch({type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload: {user}});
  const first = firstCloudData(store.getState());
  expect([first.mapId, store.getState().user.areaMap?.areas]).toEqual([3, [{id: 1, name: 'Hall'}]]);
  const shown = await shownAfter('findAreas', home);
  expect([shown.mapId, store.getState().user.areaMap?.id]).toEqual([expected, kept]);
});

it('looks for areas again when the server answers after all', async () => {
  let isThere = false;
  const rows = [{id: 4, name: 'Default Map'}];
  const home = startHome({
    reply: ({url}) => (isThere ? {data: /area|map/i.test(url) ? rows : {groups: []}} : refuse()),
  });
  let mapId: number | undefined;
  const data = createCloudData({
    ...home.context,
    show(shown) {
      mapId = shown.mapId;
    },
  });
  const afterRefresh = async () => {
    void data.refresh();
    await vi.advanceTimersByTimeAsync(60_000);
    return mapId;
  };
  // Fails because the server is gone; nothing but the later refresh can then bring the map.
  void data.findAreas();
  expect(await afterRefresh()).toBeUndefined();
  isThere = true;
  // The refresh alone finds map 4; findAreas is not called again by the test.
  expect(await afterRefresh()).toBe(4);
});
