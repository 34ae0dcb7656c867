/*
 * Follows what the phone claims to know of a network while a scripted server answers late, out of
 * turn or not at all. Each test starts a site with a login and a list of three networks, opens
 * some of them, and compares name and knowledge after each step.
 */
import {expect, test} from 'vitest';
import {switchMesh} from '../cloud/networks/openMesh';
import {scriptServer} from '../cloud/scriptedServer';
import {pass, startSite} from '../cloud/vorenta/testSite';
import {networkKey} from '../common/networkKey';
import {hiddenNetworks, openNetwork} from './openNetwork';

/**
 * The id is the last digit of the key, so it must be a single digit for the key to keep its 32
 * digits and stay distinct.
 */
const network = (id: number, more = {}) => ({
  id,
  netKey: `A1B2C3D4E5F60718293A4B5C6D7E8F9${id}`,
  appKey: '00FF10EF20DF30CF40BF50AF609F708F',
  createType: 'onlineCreated',
  ...more,
});
const [ground, first] = [network(1, {name: 'Ground'}), network(2, {name: 'First'})];
const cellar = network(3, {name: 'Cellar', createType: 'offlineCreated'});

async function start() {
  const {store, props} = await startSite();
  const {actions} = props();
  actions.saveLogin({token: 'T'});
  const server = scriptServer();
  actions.updateDevices({});
  await pass(0);
  server.asked[0].answer({data: {rows: [ground, first, cellar]}});
  await pass(0);
  // Answers the latest request for this network, since one may be asked for repeatedly; if none
  // was made, nothing happens.
  const tell = async (row: {id: number}) => {
    const asked = server.asked.findLast(({url}) => url.endsWith(`networkId=${row.id}`));
    asked?.answer({data: {network: row, lights: [], gateways: [], mobiles: []}});
    await pass(0);
  };
  const seen = () => {
    const {mesh, knowledge} = openNetwork(store.getState());
    return [mesh?.c_client_config.name, knowledge];
  };
  // Finds the stored network by its serial, which is the row's `netKey`. The tests don't await the
  // result, because they look at the state before the server has answered.
  const open = (row: {netKey: string}) => {
    const mesh = store.getState().device.ndata.find(({sn}) => sn === row.netKey);
    return switchMesh({getState: store.getState, actions}, mesh ? networkKey(mesh) : '');
  };
  return {store, actions, tell, server, seen, open};
}

// The answer for First arrives while Ground is open: it must not change what is open, yet it is
// kept, so First is complete when opened again. Ground's own request lapses unanswered, which
// turns `coming` into `unread`.
test('the network chosen last is open at once, and what is known of it is told for itself', async () => {
  const {tell, server, seen, open} = await start();
  void open(first);
  expect(seen()).toEqual(['First', 'coming']);
  void open(ground);
  expect(seen()).toEqual(['Ground', 'coming']);
  await tell(first);
  expect(seen()).toEqual(['Ground', 'coming']);
  await pass(20_000);
  expect(seen()).toEqual(['Ground', 'unread']);
  void open(first);
  expect(seen()).toEqual(['First', 'complete']);
  server.end();
});

// While the second request is under way the network still counts as complete; only when it goes
// unanswered does the knowledge become `old`.
test('what could not be read again may be old', async () => {
  const {actions, tell, server, seen, open} = await start();
  void open(first);
  await tell(first);
  expect(seen()).toEqual(['First', 'complete']);
  actions.getDevConfig({meshCloudId: first.id});
  await pass(0);
  expect(seen()).toEqual(['First', 'complete']);
  await pass(20_000);
  expect(seen()).toEqual(['First', 'old']);
  server.end();
});

// The new token voids what the server told under the former one, though the stored content
// remains. Private networks count as hidden only under a cloud login, so the list is empty at the
// end.
test('with another login the server has yet to tell how a stored network is', async () => {
  const {store, actions, tell, server, seen, open} = await start();
  void open(first);
  await tell(first);
  actions.saveLogin({token: 'U'});
  expect(seen()).toEqual(['First', 'old']);
  expect(hiddenNetworks(store.getState()).map(({c_client_config}) => c_client_config.name)).toEqual([
    'Office',
    'Cellar',
  ]);
  void open(ground);
  actions.saveLogin({localControl: true});
  await tell(ground);
  void open(cellar);
  expect(seen()).toEqual(['Cellar', 'unread']);
  expect(hiddenNetworks(store.getState())).toEqual([]);
  server.end();
});
