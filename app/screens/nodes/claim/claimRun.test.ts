import {expect, test} from 'vitest';
import {lamp} from '../../../../simulator/building/furniture';
import {type Claiming, expectAllKnown, startClaiming} from '../../../mesh/claims/testClaims';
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
