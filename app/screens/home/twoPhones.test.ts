// Two phones press at random in one building, while a fifth of all messages goes wrong.

import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import type {BuildingState, Fault} from '../../../simulator/building/building';
import {lamp} from '../../../simulator/building/furniture';
import {settleAll} from '../../../simulator/building/newDevice';
import {nextRandom} from '../../../simulator/building/random';
import type {Network} from '../../../simulator/building/scenarios';
import {storedApp} from '../../../simulator/storedApp';
import {type LightState, stateOfNode} from '../../common/lightState';
import type {MeshConfig} from '../../common/records';

/** An app has one driver and one server, so each phone gets modules of its own. */
async function loadPhone() {
  vi.resetModules();
  const {startApp} = await import('../../runtime/testPhone');
  const {ordersOf} = await import('../../mesh/orders');
  const {fakePhone} = await import('../../store/storage/fakePhone');
  const {scriptServer} = await import('../../cloud/scriptedServer');
  const {createWishes} = await import('./shared/wishes');
  const {createLightControl} = await import('./lights/lightControl');
  const {createGroupControl} = await import('./groups/groupControl');
  return {startApp, ordersOf, fakePhone, scriptServer, createWishes, createLightControl, createGroupControl};
}
type Phone = Awaited<ReturnType<typeof loadPhone>>;
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
// Month 4 is May, as months count from 0. The clock has to be fake before a phone opens, since
// everything that waits here is moved on by pass.
beforeEach(() => void vi.useFakeTimers({now: new Date(2024, 4, 6, 9, 0)}));
afterEach(() => void vi.useRealTimers());

const LAMPS = 20;
/**
 * Shared by both phones, so 1000 each. At 500 ms on average between them this is about 1000
 * seconds of fake time.
 */
const COMMANDS = 2000;
/** between two commands, on average half of it */
const PAUSE_MS = 1000;
const ROWS = 10;
const LOOK_MS = 10_000;
/**
 * The addresses of the lamps, 1 to 20. The lamp at index 0 has address 1.
 */
const all = Array.from({length: LAMPS}, (_, index) => index + 1);

/** Rooms of five lamps, and a group of every third lamp. */
const groupsOf = (index: number) => [0xc001 + Math.floor(index / 5), ...(index % 3 ? [] : [0xc005])];
/**
 * The addresses have to agree with groupsOf. Twenty lamps fill the rooms 0xc001 to 0xc004, and
 * 0xc005 is the group across them: index 0 is in 0xc001 and 0xc005, index 7 only in 0xc002.
 */
const network: Network = {
  name: 'Workshop',
  netKey: '5E1F9C04A7B2D683',
  appKey: 'SUNNYMORNING2024',
  groups: [1, 2, 3, 4, 5].map((number) => ({name: `Group ${number}`, image: 'room', address: 0xc000 + number})),
};

/**
 * The chances add up to 0.2.
 */
const wrong: Fault[] = [
  {kind: 'lost', chance: 0.05},
  {kind: 'delayed', chance: 0.03, ms: 800},
  {kind: 'unanswered', chance: 0.04},
  {kind: 'twice', chance: 0.04},
  {kind: 'late', chance: 0.04, ms: 1200},
];

const buildingOf = (seed: number): BuildingState => ({
  seed,
  phone: {bluetooth: true, location: true, permission: true, consents: true},
  devices: settleAll(
    network,
    all.map((_, index) => [lamp(0x3000 + index, (index % 3) + 1), ...groupsOf(index)]),
  ),
  faults: [],
});

/** The home of a phone, without its pages. */
async function openPhone(phone: Phone, place: number, state: BuildingState, isCloudLogin: boolean) {
  const {startApp, ordersOf, fakePhone, scriptServer, createWishes, createLightControl, createGroupControl} = phone;
  const storage = fakePhone();
  const entries = storedApp({...network, ...(isCloudLogin && {cloudId: 7})}, state);
  // 100 and 101: different for each phone, and clear of the lamps at 1 to 20.
  (entries.deviceNdata1 as MeshConfig).meshAddressOfApp = 100 + place;
  if (isCloudLogin) {
    Object.assign(entries, {user: {secret: {token: 'T'}}, localPersistence: {forceBtDimming: true}});
  }
  // Filled before startApp is given the storage, so the app starts with this network already on
  // the phone.
  for (const [key, value] of Object.entries(entries)) storage.texts.set(key, JSON.stringify(value));
  const {asked} = scriptServer();
  const unanswered = new Set<(typeof asked)[number]>();
  let seen = 0;
  const app = await startApp('furnished', {state, storage});
  const context = {getState: app.store.getState, actions: app.actions};
  const wishes = createWishes<LightState>();
  const find = (mac: string) => app.mesh().b_virtual_screens.find(({m}) => m === mac);
  const lights = createLightControl({...context, wishes, find, mirror: () => undefined});
  const groups = createGroupControl({...context, wishes: createWishes<LightState>()});
  return {
    ...app,
    requests: () => asked.length,
    /** Scrolls to these rows. */
    look: (rows: readonly number[]) => ordersOf(app.driver()).watch(rows),
    /** The server takes its time, mixes the order up, and refuses now and then. */
    answerSome(dice: {seed: number}) {
      // asked keeps growing, and seen marks how far it has been taken over. Requests stay in
      // unanswered over several calls, which lets a later one be answered before an earlier one.
      for (; seen < asked.length; seen++) unanswered.add(asked[seen]);
      for (const one of unanswered) {
        // Each open request has an even chance per call, and of those answered one in ten gets a
        // 500. delete gives true here, so it both removes the request and lets the condition pass.
        if (nextRandom(dice) < 0.5 && unanswered.delete(one)) one.answer({}, nextRandom(dice) < 0.1 ? 500 : 200);
      }
    },
    press(dice: {seed: number}) {
      const pick = (count: number) => Math.floor(nextRandom(dice) * count);
      const level = 1 + pick(100);
      const isOn = pick(2) === 1;
      const isDimmed = pick(2) === 1;
      // Four presses in five go to a lamp, the fifth to a group.
      if (pick(5)) {
        const light = app.node(1 + pick(LAMPS));
        if (isDimmed) lights.dim(light, level);
        else lights.switchTo(light, isOn);
      } else {
        // Picks index 1 to 5, never 0, so the mesh must list at least six groups.
        const group = app.mesh().b_screen_groups[1 + pick(5)];
        if (isDimmed) groups.dim(group, level);
        else groups.switchTo(group, isOn);
      }
    },
    /** what the row of a light shows, percent; null when it says that the light is out of reach */
    shows(address: number) {
      const node = app.node(address);
      const online = app.online(address);
      // Comes before the wishes, so a silent lamp gives null even if it was just pressed. As
      // shines always gives a number, such a row fails the comparison.
      if (online?.isSilent) return null;
      const {isOn, level} = {...stateOfNode(node, online?.isOn), ...wishes.of(node.m)?.asked};
      return isOn ? level : 0;
    },
  };
}

async function rush(seed: number, isCloudLogin: boolean) {
  const state = buildingOf(seed);
  const phones: Awaited<ReturnType<typeof openPhone>>[] = [];
  for (const place of [0, 1]) phones.push(await openPhone(await loadPhone(), place, state, isCloudLogin));
  await pass(12_000);
  // Faults start only now, after both phones have opened and had 12 seconds undisturbed.
  for (const fault of wrong) phones[0].building.order(fault);
  const dice = {seed};
  for (let count = 0; count < COMMANDS; count++) {
    // The phones take turns, and only the one that pressed gets answers in that round.
    const phone = phones[count % 2];
    phone.press(dice);
    phone.answerSome(dice);
    await pass(nextRandom(dice) * PAUSE_MS);
  }
  // What was pressed last is carried out.
  await pass(5000);
  const shines = (address: number) => {
    const {isOn, levels} = phones[0].building.device(address);
    // One number for a lamp of several channels, to match the level of a row: [30, 80] gives 80.
    return isOn ? Math.max(...levels) : 0;
  };
  return {phones, shines};
}

test.each([
  ['without a server', false],
  ['with a login, over Bluetooth', true],
])(
  '%s both screens show how the lamps shine, a few seconds after one has scrolled to them',
  async (_, isCloudLogin) => {
    const {phones, shines} = await rush(1, isCloudLogin);
    for (const rows of [all.slice(0, ROWS), all.slice(ROWS)]) {
      // Both phones watch the same rows while the time passes. They are released after the
      // comparison, before the next ten are looked at.
      const ends = phones.map(({look}) => look(rows));
      await pass(LOOK_MS);
      for (const {shows} of phones) expect(rows.map(shows)).toEqual(rows.map(shines));
      for (const end of ends) end();
    }
    // Guards the cases themselves: without a login not one request may go out, and with one there
    // must have been some.
    for (const {requests} of phones) expect(requests() > 0).toBe(isCloudLogin);
  },
  300_000,
);
