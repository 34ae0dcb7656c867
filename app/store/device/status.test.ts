/*
 * Sends reports about nodes through the reducer and checks the run-time lists (online state,
 * alarms, files, firmware progress) as well as the few values that reach the stored nodes. Many
 * checks use `toBe`, because a report without news must hand back the same object.
 */
import {expect, test} from 'vitest';
import {chooseFirmware, chosenFirmware, otaFirmwareTable} from '../../common/otaFirmwareTable';
import {macOf, run, sampleDriver, sampleMesh, sampleNode, sampleState} from './sampleMesh';

/**
 * Node 6 stands before node 5 on purpose: reports must find a node by its MAC or address, not by
 * its place, and leave the order alone.
 */
const mesh = sampleMesh(1, {b_virtual_screens: [sampleNode(6), sampleNode(5)], gateways: [sampleNode(70)]});

test('reports change what they carry, of the entry that they name', () => {
  const known = {macAddress: macOf(6), isOnline: true, temperature: '20℃', voltage: ['1V'], status: 3};
  const state = sampleState([mesh], {meshOnline: [known, {meshAddress: 9, isOn: true}]});
  const next = run(state, 'ADD_MESH_NODES_ONLINE', [
    {macAddress: macOf(6), temperature: null, isOn: undefined, voltage: ['1V'], status: 4, meshAddress: 6},
    {meshAddress: 9, isOn: false},
    {meshAddress: 6, isOnline: true},
    {macAddress: macOf(5), isOnline: false, isOn: false},
    {temperature: 'of nobody'},
    null,
  ]);
  // The first report changes only the temperature: null is a value and overwrites, undefined does
  // not, and neither status 4 nor the address is taken over. As the known entry has no address,
  // the report for address 6 opens an entry of its own, which gets `isOn: true` because it is
  // online. The last two reports name no node and vanish.
  expect(next.meshOnline).toEqual([
    {...known, temperature: null},
    {meshAddress: 9, isOn: false},
    {meshAddress: 6, isOnline: true, isOn: true},
    {macAddress: macOf(5), isOnline: false, isOn: false},
  ]);
  expect(next.ndata).toBe(state.ndata);
  // The same again changes nothing, and no screen draws anew.
  expect(run(next, 'ADD_MESH_NODES_ONLINE', [{macAddress: macOf(5), isOn: false}])).toBe(next);
});

test('a stack that reports the raw state is taken at its word', () => {
  const state = sampleState([mesh], {meshModule: sampleDriver({hasOnlineStatusNotifyRaw: true})});
  // With the raw flag the new entry holds just what was reported; no `isOn` is added.
  expect(run(state, 'ADD_MESH_NODES_ONLINE', [{meshAddress: 9}]).meshOnline).toEqual([{meshAddress: 9}]);
});

test('reported levels reach the node, channel by channel', () => {
  const next = run(sampleState([mesh]), 'ADD_MESH_NODES_ONLINE', [
    {macAddress: macOf(5), level: '35', levels: [undefined, 40]},
    {macAddress: 'nobody', level: 3},
  ]);
  // The text '35' is stored as the number 35, and the channel reported as undefined comes out as
  // 10 beside the new 40.
  expect(next.ndata[0].b_virtual_screens).toEqual([sampleNode(6), sampleNode(5, {l: 35, cl: [10, 40]})]);
  expect(next.ndata[0].b_virtual_screens[0]).toBe(mesh.b_virtual_screens[0]);
});

test('the server tells levels of lamps in all networks', () => {
  const other = sampleMesh(2, {b_virtual_screens: [sampleNode(30)]});
  // The lamp is in the second mesh while the first is current, so the search must go beyond the
  // current one.
  const next = run(sampleState([mesh, other]), 'ADD_MESH_NODES_ONLINE', [{macAddress: macOf(30), level: 35}]);
  expect(next.ndata).toEqual([mesh, {...other, b_virtual_screens: [sampleNode(30, {l: 35})]}]);
  expect(next.ndata[0]).toBe(mesh);
});

test('when a link is gone, the nodes behind it are offline', () => {
  const other = sampleMesh(2, {b_virtual_screens: [sampleNode(30)], gateways: [sampleNode(71)]});
  const meshOnline = [6, 70, 30, 99].map((a) => ({macAddress: macOf(a), isOnline: true, isOn: true}));
  const state = sampleState([mesh, other], {meshOnline});
  // Gives the places in `meshOnline` that are offline afterwards: 0 is node 6, 1 is gateway 70, 2
  // is node 30, and 3 is node 99, which is in neither mesh.
  const offline = (data: object) =>
    run(state, 'CLEAR_MESH_NODES_ONLINE', data).meshOnline.flatMap((entry, i) => (entry.isOnline ? [] : i));
  expect(offline({})).toEqual([0, 1]);
  // An unknown gateway counts like none: the nodes of the current mesh go offline.
  expect(offline({gatewayMac: 'nobody'})).toEqual([0, 1]);
  expect(offline({gatewayMac: macOf(71)})).toEqual([2]);
  const unread = sampleMesh(3, {cloudId: 3, isUnread: true, b_virtual_screens: [], gateways: []});
  const elsewhere = sampleState([mesh, unread], {meshOnline});
  // Once a network in the list is unread, an unknown gateway no longer condemns the current mesh,
  // and the state stays the same object.
  expect(run(elsewhere, 'CLEAR_MESH_NODES_ONLINE', {gatewayMac: 'nobody'})).toBe(elsewhere);
});

test('an alarm for all nodes is set for each that is online', () => {
  const alarm = {meshAddress: 0xffff, alarmId: 1, hour: 7, dayOrweek: 127};
  const state = sampleState([mesh], {
    meshAlarm: [
      {meshAddress: 3, alarmId: 1, hour: 5},
      {meshAddress: 3, alarmId: 2},
    ],
    meshOnline: [2, 3, 4].map((meshAddress) => ({meshAddress})),
  });
  const next = run(state, 'SET_MESH_ALARM', alarm);
  // Node 3 has alarm 1 already, so that entry is replaced in its place, from hour 5 to 7, and its
  // alarm 2 stays. The order to 0xffff is itself kept, followed by new entries for nodes 2 and 4.
  expect(next.meshAlarm).toEqual([
    {...alarm, meshAddress: 3},
    {meshAddress: 3, alarmId: 2},
    alarm,
    {...alarm, meshAddress: 2},
    {...alarm, meshAddress: 4},
  ]);
  const read = run(next, 'GET_MESH_ALARM', {meshAddress: 3}, {alarmId: 1, week: 127});
  // An alarm read back replaces the entry instead of being merged into it: `hour` and `dayOrweek`
  // are gone.
  expect(read.meshAlarm[0]).toEqual({meshAddress: 3, alarmId: 1, week: 127});
});

test('files and firmware are kept by node', () => {
  const files = [{version: 1, name: 'a'}];
  let state = run(sampleState([mesh]), 'ADD_MESH_NODE_FILES', {meshAddress: 5, fileType: 2, files});
  state = run(state, 'ADD_MESH_NODE_FILES', {meshAddress: 5, fileType: 'gif', files: []});
  // File type 2 ends up under `bmp`, and the second type joins the same entry of node 5.
  expect(state.nodesFiles).toEqual([{meshAddress: 5, bmp: files, gif: []}]);
  state = run(state, 'ADD_MESH_NODES_OTA', {meshAddress: 5, version: '51', progress: 3});
  state = run(state, 'ADD_MESH_NODES_OTA', {meshAddress: 5, progress: 0, other: 1});
  // Progress 0 must overwrite 3 although it is falsy; the version stays, and the unknown field is
  // dropped.
  expect(state.meshOta).toEqual([{meshAddress: 5, version: '51', progress: 0}]);

  const next = run(state, 'UPDATE_MESH_NODE_INFO', {macAddress: macOf(5), nodeInfo: 'FF'});
  expect(next).toMatchObject({needSave: true, ndata: [{b_virtual_screens: [{}, {i: 'FF'}]}]});
  expect(run(state, 'UPDATE_MESH_NODE_INFO', {macAddress: 'nobody', nodeInfo: 'FF'})).toBe(state);
});

test('the update page starts from the built-in image for the nodes of the mesh', () => {
  // The version text follows four leading bytes, so '51' begins at offset 4 of the image.
  const image = (type: number, version: string) => ({
    type,
    source: new Uint8Array([0, 0, 0, 0, ...Buffer.from(version)]),
  });
  otaFirmwareTable.app = [image(64356, '51'), image(64256, '60')];
  // Another choice is made first, so that the checks on `chosenFirmware` show that the reset
  // replaces it.
  chooseFirmware('fs');
  const family = {...mesh, b_virtual_screens: [sampleNode(6, {s: 2}), sampleNode(5, {t: 64256})]};
  // The first node, with `s: 2`, does not decide; the second one's type 64256 selects the image
  // with version 60.
  expect(run(sampleState([family]), 'RESET_APP_OTA_FILE_INFO').fileVersion).toBe('60');
  expect(chosenFirmware()).toBe(otaFirmwareTable.app[1].source);
  expect(run(sampleState([mesh]), 'RESET_APP_OTA_FILE_INFO').fileVersion).toBe('51');
  expect(chosenFirmware()).toBe(otaFirmwareTable.app[0].source);
  expect(run(sampleState([sampleMesh(2)]), 'RESET_APP_OTA_FILE_INFO').fileVersion).toBe('0');
  // The table is shared module state, so it is emptied again for whatever runs later.
  otaFirmwareTable.app = [];
});
