/*
 * Checks what happens to devices that the server has not learned of, once the network's data have
 * come and the app tells it. The first test ends an app in the middle of a claim and starts
 * another on the same storage, cloud and building. The second has one device refused among
 * several.
 */
import {expect, test} from 'vitest';
import {openList} from '../../screens/nodes/testList';
import {outcome} from '../../store/outcome';
import {pass} from '../testPhone';
import {endProcess, KEY_ELSEWHERE, startClaiming} from './testClaims';

const LAMP = 'A4:C1:38:00:10:10';

/** The server hands out addresses from 20 on. */
test.each([
  ['that another phone has claimed anew since', 30, false],
  ['that another phone has claimed anew since, and which is read first,', 30, true],
  ['that another phone had claimed before', 12, false],
  ['that another phone had claimed before, and which is read first,', 12, true],
])('of a lamp %s the newer key counts here and at the server', async (_, address, isRead) => {
  const before = await startClaiming({
    isCloudLogin: true,
    prepare(mesh) {
      // `serve` lists only nodes with an id, and `isRegistered` takes these as known, so the lamp
      // alone is owed.
      for (const node of mesh.b_virtual_screens) node.id = node.a;
    },
  });
  const {cloud, storage, building} = before;
  const list = openList(before);
  await list.scan();
  list.tick(LAMP);
  // The lamp joins and its key is stored, but the registration stays without an answer.
  cloud.refusals.set('addNode', 'silent');
  void list.list.config();
  await pass(3000);
  endProcess(before);
  const key = building.device(LAMP).membership?.deviceKey ?? '';
  cloud.claimElsewhere(LAMP, address);
  cloud.refusals.clear();

  const app = await startClaiming({isCloudLogin: true, cloud, storage, state: building.snapshot()});
  if (isRead) await outcome(app.actions.getDevConfig, {meshCloudId: 7});
  app.actions.saveGotDataFromServer(true);
  await pass(30_000);
  // Addresses rise with each claim: 30 was given after this phone's, so the other key counts; 12
  // was given before, so this phone's does.
  const newer = address > 20 ? KEY_ELSEWHERE : key;
  expect(app.mesh().b_virtual_screens.filter(({m}) => m === LAMP)).toMatchObject([{k: newer, id: 500}]);
  const registered = cloud.nodes.filter(({macAddress}) => macAddress === LAMP);
  // Two digits of address and six more come first, then the 32 digits of the key.
  expect(registered.map(({nodeInfo}) => nodeInfo?.slice(8, 40))).toEqual([newer]);
});

test('a device that the server refuses keeps none of the others back that it has yet to learn of', async () => {
  const {cloud, mesh, actions} = await startClaiming({isCloudLogin: true});
  const macs = mesh().b_virtual_screens.map(({m}) => m);
  const [, foreign] = macs;
  // One foreign MAC makes the server refuse the whole request it is in.
  cloud.foreign.add(foreign);
  actions.saveGotDataFromServer(true);
  await pass(20_000);
  const isUntold = (mac: string) => !cloud.nodes.some(({macAddress}) => macAddress === mac);
  expect(macs.filter(isUntold)).toEqual([foreign]);
});
