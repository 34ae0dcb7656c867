// What a press costs on the air, and how long lamps take to answer and to show it: on the radio of the building, in its
// time. Hops of real meshes take longer.

import {test} from 'vitest';
import {VorentaController} from '../../app/cloud/vorenta';
import {pass, startApp} from '../../app/runtime/testPhone';
import {createScenario} from '../building/scenarios';
import {createPhoneStack} from './phoneStack';

const {changeGroupBrightness, changeNodePower} = VorentaController;
const PRESSES = 40;
const QUIET_MS = 20_000;

/** An app that is linked to so many lamps. */
async function openHome(lamps: number) {
  const state = createScenario('thousand').building;
  state.devices = state.devices.slice(0, lamps);
  const app = await startApp('thousand', {
    state,
    stackIn: createPhoneStack,
    prepare(mesh) {
      mesh.b_virtual_screens = mesh.b_virtual_screens.filter(({a}) => a <= lamps);
    },
  });
  await pass(QUIET_MS);
  if (!app.device().connected) throw new Error('There is no link.');
  return app;
}

async function packetsOfPress(lamps: number) {
  const {stack, mesh, building, home, end} = await openHome(lamps);
  const group = mesh().b_screen_groups.find(({is_all_group}) => is_all_group);
  if (!group) throw new Error('There is no group of all.');
  const before = stack.packets();
  const start = Date.now();
  void changeGroupBrightness({...home(), group: {...group, onOff: 1, level: 60}});
  let [lit, told] = [0, 0];
  while (Date.now() < start + QUIET_MS) {
    await pass(20);
    if (!lit && building.state.devices.every(({isOn}) => isOn)) lit = Date.now() - start;
    if (Date.now() === start + 1500) told = stack.packets() - before;
  }
  end();
  return `${told} packets in 1.5 s, ${stack.packets() - before} in all; the last lamp shines after ${lit} ms`;
}

/** ms from each press on a lamp until it has answered, sorted. */
async function answersTo(presses: number, lost: number) {
  const {building, home, node, end} = await openHome(5);
  if (lost) building.order({kind: 'lost', of: 'air', chance: lost});
  const times: number[] = [];
  for (let press = 0; press < presses; press++) {
    const lamp = node((press % 5) + 1);
    const start = Date.now();
    let isOver = false;
    void changeNodePower({...home(), node: {...lamp, o: press % 10 < 5 ? 1 : 0}}).then(() => {
      times.push(Date.now() - start);
      isOver = true;
    });
    while (!isOver) await pass(10);
    await pass(QUIET_MS);
  }
  end();
  return times.toSorted((one, other) => one - other);
}

async function print() {
  for (const lamps of [7, 50, 500]) console.log(`a press for ${lamps} lamps: ${await packetsOfPress(lamps)}`);
  for (const lost of [0, 0.2]) {
    const times = await answersTo(PRESSES, lost);
    const [median, longest] = [times[PRESSES >> 1], times.at(-1)];
    console.log(`press to answer with ${lost * 100} % lost: ${median} ms, at most ${longest} ms`);
  }
}

test('the air', print);
