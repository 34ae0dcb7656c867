// How long it takes until a lamp obeys, from the moment that the phone looks for a link: on the radio of the building, in
// its time.

import {test} from 'vitest';
import {VorentaController} from '../../app/cloud/vorenta';
import {startApp} from '../../app/runtime/testPhone';
import {createPhoneStack} from './phoneStack';
import {openBuilding, pass, until} from './testPhone';

const RUNS = 20;
const HOUSE = [1, 2, 3, 4, 5];

type Speed = [string, [number, number] | undefined];
const speeds: Speed[] = [
  ['quick connections', undefined],
  ['real connections', [1000, 2300]],
];

const places = ['start', 'start in the other room', 'same room', 'other room'] as const;

/** ms until a lamp next to the phone is on */
async function timeOfPress(run: number, connectMs: Speed[1], from: (typeof places)[number]) {
  const {building, openPhone} = openBuilding('furnished');
  Object.assign(building.state, {seed: run});
  // Lamps 1 to 3 are here, the others there; both hear each other.
  for (const address of HOUSE) building.change(address, {place: address > 3 ? 2 : 1});
  const isThere = from.endsWith('other room');
  building.setPhone({connectMs, place: from === 'start in the other room' ? 3 : 0});
  const phone = await openPhone();
  const {stack, events} = phone;
  if (!from.startsWith('start')) {
    await phone.link();
    await pass(40_000);
    await stack.idleMode(true);
    await pass(1000);
  }
  if (isThere) building.setPhone({place: 3});
  const target = building.device(isThere ? 5 : 1);
  const links = events('deviceStatusLogin').length;
  const start = Date.now();
  let lastPress = 0;
  while (!target.isOn && Date.now() < start + 60_000) {
    stack.autoConnect();
    if (events('deviceStatusLogin').length > links && Date.now() > lastPress + 1000) {
      lastPress = Date.now();
      stack.changePower(target.membership?.address ?? 0, 1);
    }
    await until(() => target.isOn, 100);
  }
  return Date.now() - start;
}

/** ms until a lamp in the house is on, while the phone is linked to one in the garden that hears nobody there */
async function timeOfDetour(run: number, connectMs: Speed[1]) {
  const {building, openPhone} = openBuilding('furnished');
  Object.assign(building.state, {seed: run});
  building.setPhone({connectMs});
  const {stack, link, events} = await openPhone();
  await link();
  const [login] = events('deviceStatusLogin');
  const house = HOUSE.filter((address) => address !== login?.connectMeshAddress);
  for (const address of house) building.change(address, {place: 5});
  await pass(70_000);
  const start = Date.now();
  void stack.reach?.([house[0]]).then(() => stack.changePower(house[0], 1));
  await until(() => building.device(house[0]).isOn);
  return Date.now() - start;
}

/** ms from a press in the app until the lamp is on, after the phone was carried away from the lamp that it is linked to */
async function timeInApp(run: number, connectMs: Speed[1]) {
  const {building, home, node, end} = await startApp('furnished', {stackIn: createPhoneStack});
  Object.assign(building.state, {seed: run});
  for (const address of HOUSE) building.change(address, {place: address > 3 ? 2 : 1});
  building.setPhone({connectMs, place: 0});
  await pass(30_000);
  building.setPhone({place: 3});
  const start = Date.now();
  void VorentaController.changeNodePower({...home(), node: {...node(5), o: 1}});
  await until(() => building.device(5).isOn);
  end();
  return Date.now() - start;
}

async function tell(what: string, measure: (run: number) => Promise<number>) {
  const times: number[] = [];
  for (let run = 1; run <= RUNS; run++) times.push(await measure(run));
  times.sort((one, other) => one - other);
  console.log(`${what}: a lamp obeys after ${times[RUNS >> 1]} ms, at most ${times.at(-1)} ms`);
}

async function print() {
  for (const [speed, connectMs] of speeds) {
    for (const from of places) {
      await tell(`${speed}, ${from}`, (run) => timeOfPress(run, connectMs, from));
    }
    await tell(`${speed}, pressed in the other room`, (run) => timeInApp(run, connectMs));
    await tell(`${speed}, linked where the lamp is not heard`, (run) => timeOfDetour(run, connectMs));
  }
}

test('the link', print);
