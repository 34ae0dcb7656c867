/*
 * Claims three simulated devices through the driver's claim for all at once, first with none
 * refusing and then with one that does. The result is read from three sides: the ticks in the
 * list, the records of the app and the membership that the devices hold themselves.
 */
import {expect, test} from 'vitest';
import {newDevice} from '../../../../simulator/building/newDevice';
import {buildWith} from '../../../configs/testBuild';
import {startClaiming} from '../../../runtime/claims/testClaims';
import {pass} from '../../../runtime/testPhone';
import {openList} from '../testList';

const LIGHT_STRING = 0xfcc8;
const LAST_GIVEN = 40;

// Each row is spread into arguments, so the additional brackets make `refusing` arrive as a list:
// empty, or `[1]` for the second string.
test.each([[[]], [[1]]])('light strings join in one go, and %j that refuse stay ticked', async (refusing) => {
  buildWith({project: 'Orvik', alwaysAllowScan4Marketing: true});
  const app = await startClaiming({
    prepare: (mesh) => Object.assign(mesh, {c_client_attribute: {fpga_id: 'kq4m0030'}, maxAllocedAddr: LAST_GIVEN}),
  });
  const strings = [1, 2, 3].map((number) => newDevice(0x5000 + number, LIGHT_STRING, 1));
  app.building.state.devices.push(...strings);
  const macs = strings.map(({mac}) => mac);
  const left = refusing.map((place) => macs[place]);
  for (const mac of left) app.building.order({kind: 'refused', of: 'claim', mac});
  const list = openList(app);
  await list.scan();
  list.tick(...macs);
  expect(list.ticked()).toHaveLength(3);

  void list.list.claimAllAtOnce();
  await pass(1500);
  expect([list.list.configing, app.device().meshConfiging]).toEqual([true, true]);
  await pass(30_000);
  expect([list.list.configing, app.device().meshConfiging]).toEqual([false, false]);
  expect(list.ticked()).toEqual(left);
  const {b_virtual_screens, gateways} = app.mesh();
  const known = [...b_virtual_screens, ...gateways].filter(({m}) => macs.includes(m)).map(({m, a, k}) => ({m, a, k}));
  const joined = macs.flatMap((m) => {
    const {address: a, deviceKey: k} = app.building.device(m).membership ?? {};
    return a ? {m, a, k} : [];
  });
  expect(Math.min(...joined.map(({a}) => a))).toBeGreaterThan(LAST_GIVEN);
  // `known` is sorted by address while `joined` keeps the order of `macs`, so this also demands
  // addresses that rise in that order.
  expect(known.sort((one, other) => one.a - other.a)).toEqual(joined);
});
