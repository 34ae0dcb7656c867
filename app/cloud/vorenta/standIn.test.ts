/*
 * Plays one long session of a phone without a mesh link against a simulated server, and compares
 * what the controller reports with the state of the simulated building behind it. The steps build
 * on each other: the login comes before the devices, these before the choice of the current mesh,
 * and the lamp is removed last because the earlier steps need it. Lamps change some time after the
 * server has answered, so their state is mostly polled with `vi.waitFor`. Store, building and
 * server state are shared by all steps.
 */
import {afterEach, expect, test, vi} from 'vitest';
import {createScenario} from '../../../simulator/building/scenarios';
import {site} from '../../../simulator/building/site';
import {openBuilding, startServer} from '../../../simulator/cloud/testApp';
import type {MeshModule} from '../../common/meshModule';
import {config} from '../../configs/config';
import {putInUse} from '../../configs/inUse';
import {cloudFlags} from '../../store/cloudFlags';
import {configureStore} from '../../store/configureStore';
import {currentMesh} from '../../store/device/meshes';
import {outcome} from '../../store/outcome';
import {bindActions} from '../actions';
import {VorentaController as controller} from '.';

/**
 * Read before the test puts its own server in use, so that `afterEach` can bring these values back
 * even after a failure.
 */
const {domain, apiVersion} = config;
afterEach(() => putInUse({domain, apiVersion}));

test('a phone that is far away controls, sets up and removes lamps through the server', async () => {
  const {address} = await startServer();
  const building = openBuilding({address}, createScenario('site').building);
  putInUse({domain: address, apiVersion: '2.1.0'});
  const store = configureStore({setItem: async () => undefined} as never);
  const actions = bindActions(store.dispatch);
  const {email, password} = site().account;
  await new Promise<unknown>((resolve, reject) => actions.login(email, password, resolve, reject));
  await outcome(actions.updateDevices, {});
  const meshs = () => store.getState().device.ndata.filter(({cloudId}) => cloudId);
  const {cloudId: networkId} = meshs().find(({c_client_config}) => c_client_config.name === 'Ground floor') ?? {};
  await vi.waitFor(async () => {
    const {lights = []} = await controller.fetchGetNetworkDetail({networkId});
    expect(lights.every(({status}) => status === 'online')).toBe(true);
  });
  await outcome(actions.getDevConfig, {meshCloudId: networkId});
  // The current mesh is chosen by its index in `ndata`, so the index is looked up by cloud id
  // after the devices have been loaded.
  actions.saveDevicePickerIndex(store.getState().device.ndata.findIndex(({cloudId}) => cloudId === networkId));
  expect(currentMesh(store.getState().device)?.cloudId).toBe(networkId);
  const flags = cloudFlags(store.getState());
  expect(flags).toEqual({isCloudLogin: true, isCloudCtrl: true});

  const list = await controller.getLightList({actions, meshs: meshs(), filterMeshName: 'Ground floor', pageSize: 100});
  expect(list).toHaveLength(28);
  const node = list.find(({c}) => c === 3);
  if (!node) throw new Error('There is no such lamp.');
  const lamp = building.device(node.m);
  // The driver is an empty object and `connected` is absent: a driver method called here would
  // throw, so these orders have to go by the server.
  const props = {...flags, actions, meshModule: {} as MeshModule, node};
  // From a phone that does not know how many channels it has.
  const chnCfg = {chn: [100, 100, 100, 100, 100], chnMaxLimit: [100, 100, 100, 100, 100], chnSumLimit: 500};
  await controller.fetchPutUpdateNode({lightId: node.id, chnCfg});
  expect(await controller.changeNodePower({...props, node: {...node, o: 1, l: 40}})).toBe(true);
  // Five channels at 100 were stored, but the lamp has three: a level of 40 has to arrive as 40 on
  // each of those.
  await vi.waitFor(() => expect([lamp.isOn, lamp.levels]).toEqual([true, [40, 40, 40]]));
  await new Promise<unknown>((resolve, reject) => actions.updateDisGroup({}, resolve, reject));
  const group = currentMesh(store.getState().device)?.b_screen_groups.find(({name}) => name === 'Showroom');
  const members = list.filter(({a}) => group?.b_program_lists[0].b_program_parts.some((part) => part.a === a));
  // The slider of a group that is off.
  controller.changeBrightness({...props, groupSelected: group, nodesFetched: list, nodes: members, chnValue: 30});
  await vi.waitFor(() => expect(members.map(({m}) => building.device(m).isOn)).toEqual(members.map(() => true)));
  // With no members the comparison above would hold for two empty lists, so this makes sure that
  // it has tested something.
  expect(members.length).toBeGreaterThan(0);
  expect(await controller.blink(props)).toBe(true);
  await vi.waitFor(() => expect(lamp.blinksUntil).toBeGreaterThan(Date.now()));

  const {profileCfg} = await controller.getNodeProfileCfg(props);
  expect(profileCfg).toMatchObject({channel: 3, powerUpLevel: 255});
  await controller.setNodeProfileCfg({...props, profileSaved: {...profileCfg, powerUpLevel: 30}});
  expect(lamp.profile.powerUpLevel).toBe(30);

  const request = {nodesFetched: list, meshModule: props.meshModule, isCloudLogin: true, networkId, sns: ['A', 'B']};
  // The second request starts after the first has ended, as the elements are awaited in order. Two
  // entries in `sns` take two addresses, so the next call begins two higher, and the first lies
  // above every address in the list.
  const [first, second] = [await controller.getNewMeshAddress(request), await controller.getNewMeshAddress(request)];
  expect([second - first, list.every(({a}) => a < first)]).toEqual([2, true]);

  const removed = await controller.delMeshNodes({
    ...props,
    nodes: [node],
    meshCloudId: networkId,
    isAlwaysResolve: true,
  });
  expect(removed).toEqual([node]);
  // The removal has to show in three places: the lamp itself has left the network, the server no
  // longer lists it, and the store has dropped its node.
  await vi.waitFor(() => expect(lamp.membership).toBeUndefined());
  expect(await controller.getLightList({actions, pageSize: 100})).not.toContainEqual(
    expect.objectContaining({m: node.m}),
  );
  expect(currentMesh(store.getState().device)?.b_virtual_screens.some(({m}) => m === node.m)).toBe(false);
});
