import {expect, test} from 'vitest';
import {ended, linkedPhone, openBuilding, pass} from './testPhone';

test('a phone joins the mesh and switches a lamp', async () => {
  const {building, stack, events} = await linkedPhone();
  expect(events('deviceStatusLogin')).toEqual([{connectMeshAddress: expect.any(Number)}]);
  for (const address of [1, 4]) {
    stack.changePower(address, 1);
    await pass(2000);
    expect(building.device(address).isOn).toBe(true);
  }
  expect(events('notificationDataGetOnOff').flat()).toEqual([
    {meshAddress: 1, onOff: 1},
    {meshAddress: 4, onOff: 1},
  ]);
});

test('a new lamp is claimed', async () => {
  const {building, openPhone} = openBuilding('fresh');
  const {stack} = await openPhone();
  const [{mac}] = building.state.devices;
  stack.startScan(5, false);
  await pass(6000);
  const claim = await ended(stack.configNode({macAddress: mac, meshAddress: 3}, [], 0, true));
  expect(claim).toMatchObject({meshAddress: 3, elementCnt: 1});
  expect(building.device(mac).membership).toMatchObject({address: 3});
});

test('a lamp that was claimed stays a member when the phone joins the mesh, before the app has told its record', async () => {
  const {building, openPhone} = openBuilding('fresh');
  const {stack, events} = await openPhone();
  const [{mac}] = building.state.devices;
  await ended(stack.configNode({macAddress: mac, meshAddress: 3}, [], 0, true));
  stack.autoConnect();
  await pass(20_000);
  expect(events('deviceStatusLogin')).toHaveLength(1);
  expect(building.device(mac).membership).toMatchObject({address: 3});
});
