// @vitest-environment jsdom

import 'fake-indexeddb/auto';
import {beforeEach, expect, test, vi} from 'vitest';
import type {MeshConfig} from '../app/common/records';
import {NodeInfo} from '../app/mesh/nodeInfo';
import {advertiser} from '../app/platform/advertiser';
import {standIn} from '../app/platform/backing';
import {bleCentral} from '../app/platform/bleCentral';
import {keyValueStore} from '../app/platform/keyValueStore';
import {meshStack} from '../app/platform/meshStack';
import {nfc} from '../app/platform/nfc';
import {readNfcDeviceInfoRecord} from '../app/runtime/tags/deviceInfo';
import {macOfDeviceCode} from '../app/utils/bluetoothNames';
import {byteArray2HexString, hexString2ByteArray} from '../app/utils/hex';
import type {Building} from './building/building';
import {createScenario} from './building/scenarios';
import {install} from './install';
import {meshOf} from './storedApp';

// The building lies in `localStorage` and the records of the app in `keyValueStore`. Both have to
// go, or a test would find the building of the one before.
beforeEach(async () => {
  localStorage.clear();
  await keyValueStore.clear();
});

/**
 * `replaceState` changes the address without loading a page, and `install` then reads scenario and
 * stack from it. So a second call stands for a reload.
 */
async function open(address: string): Promise<Building> {
  history.replaceState(null, '', address);
  await install();
  if (!globalThis.simulator) throw new Error('nothing installed');
  return globalThis.simulator.building;
}
/**
 * Makes the keeper of the building write at once instead of after its delay. Keepers of earlier
 * opens still listen and write too, but listeners run in the order they were added, so the newest
 * building is written last and stays.
 */
const leave = () => dispatchEvent(new Event('pagehide'));
/**
 * Gives null when the app has stored no mesh.
 */
const storedMesh = async (): Promise<MeshConfig> => JSON.parse((await keyValueStore.getItem('deviceNdata1')) ?? 'null');

test('the page address chooses the building, and a reload finds it as it was', async () => {
  const building = await open('/?scenario=furnished');
  expect(meshStack.available).toBe(false);
  expect((await storedMesh()).c_client_config.name).toBe('Office');
  building.change(2, {isOn: true, levels: [30, 40]});
  leave();
  // An address without a scenario takes the saved building, and so does one that names the same
  // scenario, as below.
  expect((await open('/')).device(2)).toMatchObject({isOn: true, levels: [30, 40]});
  leave();
  expect((await open('/?scenario=furnished')).device(2)).toMatchObject({levels: [30, 40]});
  leave();

  // Another scenario replaces the building and clears the records of the app. This one has no
  // network, so nothing is stored in their place.
  const fresh = await open('/?scenario=fresh');
  expect(fresh.state.devices.filter(({membership}) => membership)).toEqual([]);
  expect(await keyValueStore.getAllKeys()).toEqual([]);
  leave();
});

test('a building that an earlier version has saved stays as it is, with what the app has stored', async () => {
  const building = await open('/?scenario=furnished');
  building.change(2, {isOn: true, levels: [30, 40]});
  leave();
  // Only these two fields are written back. The edition is left out, as in an older entry, and has
  // to be filled in while reading; otherwise it would not match and a new building would be made.
  const {scenario, state} = JSON.parse(localStorage.getItem('simulatedBuilding') ?? '');
  localStorage.setItem('simulatedBuilding', JSON.stringify({scenario, state}));
  expect((await open('/?scenario=furnished')).device(2)).toMatchObject({levels: [30, 40]});
  expect((await storedMesh()).c_client_config.name).toBe('Office');
  leave();
});

test('a start that was cut off while it stored the app begins anew', async () => {
  // A record without a saved building is what a cut-off start leaves, because the building is
  // written only after all entries are stored.
  await keyValueStore.setItem('local', '{}');
  await open('/?scenario=furnished');
  expect((await storedMesh()).c_client_config.name).toBe('Office');
  leave();
});

test('another edition in the page address is another app, in a building of its own', async () => {
  await open('/?scenario=furnished');
  leave();
  // Modules that are already loaded keep the edition they began with. After the reset, the imports
  // below run them anew with the changed address and environment, while the imports at the top
  // keep their first instances.
  vi.resetModules();
  vi.stubEnv('EXPO_PUBLIC_SIMULATOR', '1');
  history.replaceState(null, '', '/?scenario=strings&edition=orvik');
  const {install: installAgain} = await import('./install');
  await installAgain();
  const {config} = await import('../app/configs/config');
  expect([config.project, config.swGroup]).toEqual(['Orvik', true]);
  const {c_client_config, c_client_attribute, b_virtual_screens, b_screen_groups} = await storedMesh();
  expect([c_client_config.name, c_client_attribute.fpga_id]).toEqual(['Garden', 'kq4m0030']);
  expect(b_virtual_screens.map(({p}) => [p?.l, p?.o])).toEqual([
    [150, 1],
    [100, 2],
    [200, 1],
  ]);
  // The flag may be missing from a group, which counts as false here.
  expect(b_screen_groups.map(({is_cascaded}) => !!is_cascaded)).toEqual([false, false, true]);
  leave();
  vi.unstubAllEnvs();
});

test('the phone of the page reads the tags and codes on devices, and wakes them', async () => {
  // With `stack=chip` the page gets a mesh stack and no radio, the reverse of the first test.
  const {mac} = (await open('/?scenario=fresh&stack=chip')).state.devices[0];
  expect(meshStack.available).toBe(true);
  const found = vi.fn();
  // Discovery has to be under way before the phone is held to the tag; `found` then receives the
  // tag that is read below.
  nfc.discover({found, missing: vi.fn(), disabled: vi.fn(), failed: vi.fn(), promptNeeded: vi.fn()});
  await globalThis.simulator?.holdTo(mac);
  expect(await readNfcDeviceInfoRecord(found.mock.lastCall?.[0])).toMatchObject({sn: mac.replaceAll(':', '')});

  // The function given to a promise runs at once, so the code source is already listening when the
  // code is shown on the next line.
  const seen = new Promise<string>((resolve) => standIn('codeSource')?.(resolve));
  globalThis.simulator?.showCode(mac);
  expect(macOfDeviceCode(await seen)).toBe(mac);

  // The phone advertises under the MAC of the device before it connects, which is the waking that
  // the title speaks of.
  await advertiser.start({name: mac, serviceUuids: ['0000180d-0000-1000-8000-00805f9b34fb']});
  await bleCentral.connect(mac);
  expect(await bleCentral.discover(mac)).toHaveLength(1);
  leave();
});

test.each(['furnished', 'mixed', 'gatewayOffline', 'thousand', 'strings'] as const)(
  'the app of "%s" has stored the keys, places and groups that its devices have',
  (name) => {
    // Compares the two sides of a scenario directly, with no page and no `install`.
    const {building, network} = createScenario(name);
    if (!network) throw new Error('no network');
    const mesh = meshOf(network, building);
    const nodes = [...mesh.b_virtual_screens, ...mesh.gateways];
    const members = building.devices.filter(({membership}) => membership);
    // The same number on both sides, together with the search by MAC below, shows that no device
    // is missing and no node is left over.
    expect(nodes).toHaveLength(members.length);
    expect(mesh.gateways).toHaveLength(name === 'gatewayOffline' ? 1 : 0);
    for (const {mac, membership, levels} of members) {
      const node = nodes.find(({m}) => m === mac);
      const info = NodeInfo.from(hexString2ByteArray(node?.i ?? ''));
      // Address and device key are stored twice, as fields of the node and inside its hex info,
      // and both have to agree with the device.
      expect([node?.a, node?.k, node?.e, info.nodeAdr, byteArray2HexString(info.deviceKey)]).toEqual([
        membership?.address,
        membership?.deviceKey,
        membership?.elementCnt,
        membership?.address,
        membership?.deviceKey,
      ]);
      // A node without `c` matches a device without channels. Object keys are strings, hence
      // `Number`, and whole-number keys come in ascending order, so `g` has to be ascending too.
      expect([node?.c ?? 0, node?.g]).toEqual([levels.length, Object.keys(membership?.groups ?? {}).map(Number)]);
    }
    // The first stored group has no counterpart in `network.groups` and is skipped. `members` in
    // here is the first program list of a group and hides the devices of the same name outside.
    const grouped = mesh.b_screen_groups
      .slice(1)
      .map(({group_address, b_program_lists: [members]}) => [group_address, members.b_program_parts.length]);
    expect(grouped).toEqual(
      network.groups.map(({address}) => [
        address,
        members.filter(({membership}) => membership?.groups[address]).length,
      ]),
    );
  },
);
