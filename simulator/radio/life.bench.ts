// Two phones live in a house, and hands on the wall: how soon a row shows what somebody else has done, which presses fail,
// and what comes of two presses at the same time. LAMPS, LOST, RUNS, SEED, PART and DEED choose a part.

import {afterEach, beforeEach, test, vi} from 'vitest';
import type {Device} from '../building/device';
import {openApart} from './testApart';
import type {House} from './testHouse';

/**
 * Values from the environment are strings, hence the Number() around them below. An empty PART is
 * contained in both words that the tests ask for, and an empty DEED matches each deed, so by
 * default everything runs.
 */
const {RUNS = 60, LAMPS = 60, LOST = 0.1, SEED = 1, PART = '', DEED = ''} = process.env;
const lamps = Number(LAMPS);

beforeEach(() => void vi.useFakeTimers({now: new Date(2024, 4, 6, 9, 0)}));
afterEach(() => void vi.useRealTimers());

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const LOOK_MS = 100;
const FOLLOWED_MS = 60_000;
const rooms = ['Floor 1', 'Floor 2', 'Floor 3', 'Floor 4'];

/**
 * The second house is opened beside the first, so both phones act on one building, and a minute
 * passes before anything is measured.
 */
async function openTwo(): Promise<[House, House]> {
  const plan = {lamps, seed: Number(SEED), lost: Number(LOST), outside: 0};
  const one = await openApart(plan);
  const two = await openApart({...plan, beside: one});
  await pass(60_000);
  return [one, two];
}

const addressOf = ({membership}: Device) => membership?.address ?? 0;
/**
 * Address 7 gives 6 % 4 = 2, hence Floor 3. A device without membership has address 0, gives -1
 * and is in none of the four rooms, yet counts for All.
 */
const isInRoom = (room: string) => (device: Device) =>
  room === 'All' || (addressOf(device) - 1) % rooms.length === rooms.indexOf(room);

/**
 * A missing entry counts as off, so it is right for a dark lamp. The level is compared only while
 * the lamp is on, and with the highest of its levels.
 */
function isRowRight({online, node}: House, device: Device): boolean {
  const entry = online(addressOf(device));
  return !!entry?.isOn === device.isOn && (!device.isOn || node(addressOf(device)).l === Math.max(...device.levels));
}

/**
 * Nearest rank in a sorted list: a share of 0.5 of 7 times is index ceil(3.5) - 1 = 3, the fourth.
 */
const at = (times: number[], share: number) => times[Math.ceil(times.length * share) - 1];
/**
 * Sorts the given list in place, which at() relies on. Infinity, for a press not obeyed, comes
 * last and counts as later than both limits.
 */
function spread(times: number[]): string {
  times.sort((one, other) => one - other);
  const later = (ms: number) => times.filter((each) => each > ms).length;
  return (
    `${times.length} times, after ${at(times, 0.5)} ms, 95 % within ${at(times, 0.95)} ms, ` +
    `${later(15_000)} later than 15 s, ${later(30_000)} than 30 s`
  );
}

test.runIf('evening'.includes(PART))(
  'an evening',
  async () => {
    const [one, two] = await openTwo();
    const {building, oneOf, upTo} = one;
    const {devices} = building.state;
    // Nobody sees 1 %, and lamps round what they tell: one that kept such a level would count as left behind.
    const level = () => 20 + 3 * upTo(20);
    const onView = devices.slice(0, 8);
    // The lamps changed, the state they shall reach and the phone that pressed, which is absent
    // for a hand on the wall.
    type Deed = () => [Device[], Partial<Device>, House?];
    const pressesOf = (who: string, phone: House, lamps: readonly Device[]): Record<string, Deed> => {
      function dimGroup(name: string): ReturnType<Deed> {
        const l = level();
        void phone.dimGroup(name, l);
        return [devices.filter(isInRoom(name)), {isOn: true, levels: [l]}, phone];
      }
      return {
        [`${who} switches a lamp`]() {
          const lamp = oneOf(lamps);
          const isOn = !lamp.isOn;
          void phone.switch(addressOf(lamp), isOn);
          return [[lamp], {isOn}, phone];
        },
        [`${who} dims a lamp`]() {
          const lamp = oneOf(lamps);
          const l = level();
          void phone.dim(addressOf(lamp), l);
          return [[lamp], {isOn: true, levels: [l]}, phone];
        },
        [`${who} switches a room`]() {
          const room = oneOf(rooms);
          const isOn = upTo(2) > 0;
          void phone.switchGroup(room, isOn);
          return [devices.filter(isInRoom(room)), {isOn}, phone];
        },
        [`${who} dims a room`]: () => dimGroup(oneOf(rooms)),
        [`${who} dims all`]: () => dimGroup('All'),
      };
    };
    /** Each gives the lamps that it changes, and what they shall do. */
    const deeds: Record<string, Deed> = {
      'a hand on the wall switches a lamp'() {
        const lamp = oneOf(onView);
        // Done in the building itself, without a phone, so there is no press to obey and only the
        // rows are timed.
        building.change(addressOf(lamp), {isOn: !lamp.isOn});
        return [[lamp], {}];
      },
      ...pressesOf('the other phone', two, onView),
      ...pressesOf('this phone', one, devices),
    };
    const names = Object.keys(deeds).filter((name) => new RegExp(DEED).test(name));
    const obeyed = new Map<string, number[]>(names.map((name) => [name, []]));
    const shown = new Map<string, number[]>(names.map((name) => [name, []]));
    for (let run = 0; run < Number(RUNS); run++) {
      // The deeds take turns: 60 runs over 11 deeds give the first five 6 runs each and the others
      // 5.
      const name = names[run % names.length];
      const [changed, wanted, presser] = deeds[name]();
      const start = Date.now();
      // The looks go on until then even if all lamps obey at once, so one that falls back later is
      // still noticed.
      const end = start + 15_000 + upTo(25_000);
      const isDone = ({isOn, levels}: Device) =>
        (wanted.isOn ?? isOn) === isOn && (!wanted.levels || Math.max(...levels) === wanted.levels[0]);
      let doneMs: number | undefined;
      /** for each row on view, when it was wrong last */
      const wrongUntil = new Map<Device, number>();
      // Only rows of the first eight lamps are followed. While one of them is wrong, the loop goes
      // on past end, up to 60 s after the deed.
      const followed = changed.filter((lamp) => onView.includes(lamp));
      while (
        Date.now() < end ||
        (Date.now() < start + FOLLOWED_MS && followed.some((lamp) => !isRowRight(one, lamp)))
      ) {
        await pass(LOOK_MS);
        // One lamp that falls back clears the time, so what remains is the start of the last spell
        // in which all obeyed, to within 100 ms.
        if (!changed.every(isDone)) doneMs = undefined;
        else doneMs ??= Date.now() - start;
        // Overwritten at each look, so the last wrong moment stays; a row never seen wrong counts
        // as 0.
        for (const lamp of followed) if (!isRowRight(one, lamp)) wrongUntil.set(lamp, Date.now() - start);
      }
      if (presser) obeyed.get(name)?.push(doneMs ?? Number.POSITIVE_INFINITY);
      if (presser !== one) shown.get(name)?.push(...followed.map((lamp) => wrongUntil.get(lamp) ?? 0));
    }
    console.log(`${lamps} lamps, ${Number(LOST) * 100} % lost, seed ${SEED}`);
    for (const name of names) {
      const [done, seen] = [obeyed, shown].map((times) => times.get(name) ?? []);
      if (done.length) console.log(`${name}: the last one obeys ${spread(done)}`);
      if (seen.length) console.log(`${name}: rows here show it ${spread(seen)}`);
    }
    const words = [one, two].flatMap((phone) => phone.shown.map(({text1, text2}) => `${text1}: ${text2}`));
    console.log(`false words: ${words.length} (0) ${words.join(' | ')}`);
  },
  3_000_000,
);

test.runIf('together'.includes(PART))(
  'two at the same time',
  async () => {
    const phones = await openTwo();
    const [one] = phones;
    const {building, oneOf, upTo} = one;
    for (const isRoom of [true, false]) {
      for (const ms of [0, 100, 300, 700, 1500, 3000]) {
        const count = {mixed: 0, first: 0, rows: 0};
        const runs = Math.ceil(Number(RUNS) / 4);
        for (let run = 0; run < runs; run++) {
          const [first, second] = run % 2 ? phones : [...phones].reverse();
          const room = oneOf(rooms);
          const lamp = oneOf(building.state.devices.slice(0, 8));
          const isOn = upTo(2) > 0;
          const press = (phone: House, on: boolean) =>
            void (isRoom ? phone.switchGroup(room, on) : phone.switch(addressOf(lamp), on));
          press(first, isOn);
          await pass(ms);
          press(second, !isOn);
          await pass(20_000);
          const meant = isRoom ? building.state.devices.filter(isInRoom(room)) : [lamp];
          const obeying = meant.filter((each) => each.isOn === !isOn).length;
          // Mixed means that some but not all lamps follow the second press, which cannot happen
          // with a single lamp. If none follows it, the first press has won.
          if (obeying && obeying < meant.length) count.mixed++;
          if (!obeying) count.first++;
          const seen = meant.filter((each) => addressOf(each) <= 8);
          // One wrong row on either phone is enough, and the run counts once however many are
          // wrong.
          if (phones.some((phone) => seen.some((each) => !isRowRight(phone, each)))) count.rows++;
          await pass(10_000);
        }
        console.log(
          `two switch ${isRoom ? 'a room' : 'a lamp'} otherwise, ${ms} ms apart, ${runs} times: ${count.mixed} end mixed (0), ` +
            `${count.first} as the first one wanted, ${count.rows} with a wrong row 20 s later`,
        );
      }
    }
  },
  3_000_000,
);
