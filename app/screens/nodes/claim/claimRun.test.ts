import {expect, test} from 'vitest';
import {lamp} from '../../../../simulator/building/furniture';
import {type Claiming, expectAllKnown, startClaiming} from '../../../mesh/claims/testClaims';
import {pass} from '../../../mesh/runtime/testPhone';
import {openList} from '../testList';

const shownLast = ({shown}: Claiming) => shown.at(-1)?.text1;

test.each([false, true])(
  'with a login %s, fifty lamps join though a quarter of the claims fail and one lamp is dead',
  async (isCloudLogin) => {
    const app = await startClaiming({isCloudLogin});
    const {building} = app;
    building.state.devices.push(...Array.from({length: 48}, (_, i) => lamp(0x3000 + i, (i % 5) + 1)));
    const list = openList(app);
    await list.scan();
    list.tick();
    expect(list.ticked()).toHaveLength(50);
    const dead = 'A4:C1:38:00:30:07';
    building.change(dead, {isPowered: false});
    building.order({kind: 'refused', of: 'claim', chance: 0.25});
    await list.run();
    expect(list.ticked()).toContain(dead);
    expect(shownLast(app)).toBe('Some claim failed');
    expectAllKnown(app);

    building.endFaults();
    building.change(dead, {isPowered: true});
    await list.run();
    expect(list.ticked()).toEqual([]);
    expect(shownLast(app)).toBe('Claim successfully');
    expect(building.state.devices.filter(({membership}) => !membership)).toEqual([]);
    expectAllKnown(app);
  },
);

test('a run ends where it is stopped, and leaves out what was unticked meanwhile', async () => {
  const app = await startClaiming();
  app.building.state.devices.push(...[1, 2, 3].map((number) => lamp(0x3000 + number, 1)));
  const list = openList(app);
  await list.scan();
  list.tick();
  const [first, second, third, ...others] = list.ticked();
  const run = list.list.config();
  await pass(100);
  list.tick(second);
  while (list.ticked().includes(first)) await pass(100);
  await pass(100);
  list.list.stopClaim();
  await pass(20_000);
  await run;
  expect(list.ticked()).toEqual(others);
  expect(shownLast(app)).toBe('Claim successfully');
  expect(app.building.device(second).membership).toBeUndefined();
  expect(app.building.device(third).membership).toBeDefined();
  expectAllKnown(app);
});

test('a lamp that the scan has heard just before it joined keeps its record and its key', async () => {
  const app = await startClaiming();
  const list = openList(app);
  void list.list.refreshMeshNodes();
  while (!list.list.getNodes().length) await pass(100);
  list.tick();
  await list.run();
  await pass(16_000);
  expect(list.list.getNodes()).toEqual([]);
  expectAllKnown(app);
});
