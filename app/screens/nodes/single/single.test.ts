import {expect, test, vi} from 'vitest';
import {answerOf} from '../../../cloud/scriptedServer';
import {nameAfter} from '../../../common/nodeName';
import {freeNetwork} from '../../../mesh/holdRadio';
import {provide} from '../../../platform/backing';
import {startClaiming} from '../../../runtime/claims/testClaims';
import {pass} from '../../../runtime/testPhone';
import {firstInputs} from '../list/dialogs';
import {openList} from '../testList';
import {readNumbers} from './attributes';

/** A phone that is linked to its mesh, and a list of the members. */
async function open(isCloudLogin = false) {
  const app = await startClaiming({
    isCloudLogin,
    prepare(mesh) {
      for (const node of mesh.b_virtual_screens.slice(1)) node.id = node.a;
    },
  });
  app.building.startBeacon('BLE_DEVICE_ADV_ALL');
  await pass(3000);
  const text = () => app.shown.at(-1)?.text2 || app.shown.at(-1)?.text1;
  return {...app, ...openList(app, {isClaimed: true}), text};
}

test.each([
  ['nodeBulbs', '1275', 1275],
  ['nodeBulbs', '1276', 'Bulbs number range[1~1275]'],
  ['nodeBulbs', '12.7x', 12],
  ['nodeBulbs', '', 'Bulbs number range[1~1275]'],
  ['bulbTimeSequence', '4', 'Bulb time sequence range[0~3]'],
  ['collideCenter', '19', 'Collide center range[20~50]'],
  ['flagPercent', 'x', 'Flag percent range[50~200]'],
] as const)('the input %s reads %j as %j', (field, typed, expected) => {
  const read = readNumbers({...firstInputs, [field]: typed}, [field]);
  expect(typeof read === 'string' ? read : read[field]).toBe(expected);
});

test('attributes go into the string that can be reached, and into its record', async () => {
  const app = await open();
  const write = vi.spyOn(app.driver(), 'flashWriteAttr');
  app.actions.setNodeParticular({macAddress: app.node(2).m, particular: {t: 5, x: 12, y: 8, f: 360}});
  app.list.showEditAttrModal(app.node(2));
  expect(app.state()).toMatchObject({bulbsWidth: '12', bulbsHeight: '8'});
  app.type({bulbsWidth: '30', bulbsHeight: '10', rgbSequence: 'grb'});
  app.actions.setMeshConnectStatus({connected: false});
  app.list.saveEditAttr();
  expect([app.text(), app.state().modalAttr, write.mock.calls]).toEqual([
    'Not yet connected, can be retried later',
    true,
    [],
  ]);

  app.actions.setMeshConnectStatus({connected: true, connectMeshAddress: 5});
  app.actions.addMeshNodesOnline([{macAddress: app.node(2).m, isOnline: true}]);
  app.list.saveEditAttr();
  expect(write.mock.calls).toMatchObject([[{meshAddress: 2, nodeBulbs: 30 + 256 * 10, rgbSequence: 'grb'}]]);
  expect(app.node(2).p).toEqual({t: 5, l: 300, x: 30, y: 10, f: 360});
  expect(app.state().modalAttr).toBe(false);

  app.list.showEditAttrByUserModal(app.node(5));
  app.actions.addMeshNodesOnline([{macAddress: app.node(5).m, isOnline: true}]);
  app.type({nodeBulbs: '1001'});
  void app.list.saveEditAttrByUser();
  expect(app.node(5).p).toMatchObject({l: 1000, x: 1000, y: 1});
  expect(app.state().nodeBulbs).toBe('1000');
});

test('each switch message of a list has a number of its own', async () => {
  const app = await open();
  const send = vi.spyOn(app.driver(), 'sendCommand');
  for (let i = 0; i < 257; i++) void app.list.changePower(app.node(3), i % 2 ? 0 : 1);
  await pass(0);
  const numbers = send.mock.calls.map(([{valueArray}]) => valueArray[1]);
  expect([numbers[0], numbers[255], numbers[256]]).toEqual([0, 255, 0]);
  await pass(1000);
  expect(app.building.device(3).isOn).toBe(true);
});

test.each([
  ['Kitchen', ' Hall ', 'Hall '],
  ['Kitchen', '〒1', 'Kitchen'],
  ['〒0007', '0007', '〒0007'],
  ['〒0007', '〒Hall', '〒Hall'],
])('over the name %j, %j is typed as %j', (before, typed, after) => expect(nameAfter(before, typed)).toBe(after));

test.each([
  ['A4:C1:38:00:10:02', 'Device name already existed', true],
  ['', 'Device name can not be empty', true],
  ['Kitchen', undefined, false],
])('a node gets the name %j, or keeps its own and is told %j', async (nodeName, text, isOpen) => {
  const app = await open();
  const {n} = app.node(3);
  const said = app.shown.length;
  app.list.showEditModal(app.node(3));
  app.type({nodeName});
  await app.list.saveEditDevice();
  expect(app.shown.slice(said).at(-1)?.text1).toBe(text);
  expect([app.node(3).n, app.state().modalVisible]).toEqual([text ? n : nodeName, isOpen]);
});

test.each([
  [3, undefined, 'Kitchen', undefined],
  [3, [{error: 'No.'}], 'old', 'No.'],
  [7, undefined, 'old', 'Rename failed, you can rename later'],
])('with a gateway, the node %i that the server answers with %j is called %j', async (address, refusal, name, text) => {
  const app = await open(true);
  const {mesh, actions} = app;
  actions.addMeshNodesClaimed({
    name: 'Gateway',
    macAddress: 'A4:C1:38:00:10:20',
    meshAddress: 30,
    dhmKey: '1',
    nodeInfo: '1',
    type: 64,
  });
  expect(mesh().gateways).toHaveLength(1);
  const asked: unknown[] = [];
  provide({
    http: async (url, {body} = {}) => {
      if (url.endsWith('/light')) asked.push(JSON.parse(String(body)));
      return refusal ? answerOf(refusal, 400) : answerOf({});
    },
  });
  const {n, id} = app.node(address);
  app.list.showEditModal(app.node(address));
  app.type({nodeName: 'Kitchen'});
  await app.list.saveEditDevice();
  expect(app.node(address).n).toBe(name === 'old' ? n : name);
  if (text) expect(app.text()).toBe(text);
  expect(asked).toEqual(id ? [{lightId: id, name: 'Kitchen'}] : []);
});

test('firmware goes to the linked node first, and one that does not take it stays ticked', async () => {
  const app = await open();
  const {connectMeshAddress: link = 0} = app.device();
  const others = [1, 2, 3].filter((a) => a !== link).slice(0, 2);
  const ticked = [...others, link];
  app.tick(...ticked.map((a) => app.node(a).m));
  const update = vi.spyOn(app.driver(), 'startOta');
  app.actions.saveFileVersion('61');
  app.building.order({kind: 'refused', of: 'firmware', mac: app.node(others[0]).m});
  void app.list.directOtaNodes({firmware: Uint8Array.from([0, 0, 0, 0, 0x36, 0x31])});
  await pass(1000);
  expect(app.device().meshConfiging).toBe(true);
  await pass(30_000);
  expect(update.mock.calls[0][0].mac).toBe(app.node(link).m);
  expect(app.ticked()).toEqual([app.node(others[0]).m]);
  expect(app.text()).toBe('Some update failed');
  const states = new Map(app.device().meshOta.map(({meshAddress, status}) => [meshAddress, status]));
  expect(ticked.map((a) => states.get(a)).sort()).toEqual(['failure', 'success', 'success']);
  expect(app.device().meshConfiging).toBe(false);
});

test('whoever logs out during an update has the node in hand finish it, and no other begin', async () => {
  const app = await open();
  app.tick(...[1, 2, 3].map((a) => app.node(a).m));
  app.actions.saveFileVersion('61');
  void app.list.directOtaNodes({firmware: Uint8Array.from([0, 0, 0, 0, 0x36, 0x31])});
  await pass(1000);
  let isFree = false;
  void freeNetwork(app.actions).then(() => {
    isFree = true;
  });
  await pass(500);
  expect(isFree).toBe(false);
  await pass(30_000);
  expect([isFree, app.ticked().length, app.device().meshConfiging]).toEqual([true, 2, false]);
});

test.each([
  ['12', '12', false],
  ['1a', '1B', true],
  ['b7', '12', true],
  ['Ver', '0', false],
])('firmware %s can be replaced by %s: %s', async (version, newVersion, isUpdatable) => {
  const app = await open();
  expect(app.list.isFwVerUpdatable({version, newVersion})).toBe(isUpdatable);
});
