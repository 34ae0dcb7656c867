// How long it takes until a lamp obeys, from the moment that the phone looks for a link: on the radio of the building, in
// its time.

import {test} from 'vitest';
import {openBuilding, pass, until} from './testPhone';

const RUNS = 20;
const HOUSE = [1, 2, 3, 4, 5];

type Speed = [string, [number, number] | undefined];
const speeds: Speed[] = [
  ['quick connections', undefined],
  ['real connections', [1000, 2300]],
];

const places = ['start', 'start in the other room', 'same room', 'other room', 'dead link, other room'] as const;

/** ms until a lamp next to the phone is on */
async function timeOfPress(run: number, connectMs: Speed[1], from: (typeof places)[number]) {
  const {building, openPhone} = openBuilding('furnished');
  Object.assign(building.state, {seed: run});
  // Lamps 1 to 3 are here, the others there; both hear each other.
  for (const address of HOUSE) building.change(address, {place: address > 3 ? 2 : 1});
  const isLinked = from.startsWith('dead link');
  const isThere = from.endsWith('other room');
  building.setPhone({connectMs, place: from === 'start in the other room' ? 3 : 0});
  const phone = await openPhone();
  const {stack, events} = phone;
  if (!from.startsWith('start')) {
    await phone.link();
    await pass(40_000);
    if (!isLinked) await stack.idleMode(true);
    await pass(1000);
  }
  if (isThere) building.setPhone({place: 3});
  const target = building.device(isThere ? 5 : 1);
  const links = events('deviceStatusLogin').length;
  const start = Date.now();
  if (isLinked) {
    // As the app does that notices the silence.
    for (let press = 0; press < 3; press++) stack.changePower(4, 1);
    await pass(700);
    void stack.idleMode(true, true);
    await pass(200);
  }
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
    await tell(`${speed}, linked where the lamp is not heard`, (run) => timeOfDetour(run, connectMs));
  }
}

test('the link', print);
