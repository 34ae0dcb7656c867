// What a press costs on the air, how long lamps take to answer and to show it, and what the user reads: on the radio of the
// building, in its time.

import {test} from 'vitest';
import {ordersOf} from '../../app/mesh/orders';
import {pass} from '../../app/runtime/testPhone';
import {type Home, hideBehindRelay, lose, openHome, timeOf} from './testHome';

/** for which the packets of a press are counted */
const COUNT_MS = 30_000;
const QUIET_MS = 20_000;
const PRESSES = 200;
const ROUNDS = 20;
/** rows of a list that can be seen */
const ROWS = 8;

/**
 * Watches the lamps from address 1 on, as many as there are rows: 1 to 5 in a house of 5, 1 to 8
 * in one of 30. Returns what ends the watch.
 */
const watch = (home: Home, lamps: number) =>
  ordersOf(home.driver()).watch(Array.from({length: Math.min(lamps, ROWS)}, (_, row) => row + 1));

async function printPackets() {
  for (const lamps of [5, 30, 100]) {
    const home = await openHome(lamps);
    const alone = await home.packetsOf(() => home.press(3, true), COUNT_MS);
    // This count is dropped: the press is there to have the lamps on before the page shows them.
    await home.packetsOf(() => home.pressAll(60), QUIET_MS);
    const end = watch(home, lamps);
    // Keeps what the start of the watch sends out of the count that follows.
    await pass(QUIET_MS);
    const seen = await home.packetsOf(() => home.press(3, false), COUNT_MS);
    end();
    home.end();
    console.log(
      `a press on one of ${lamps} lamps (30): ${alone} packets, ${seen} while a page shows lamps that are on`,
    );
  }
  // The mark is just printed beside the counts; nothing is compared with it.
  for (const [name, mark, trouble] of [
    ['', 250, undefined],
    [', a fifth lost', 600, lose],
  ] as const) {
    const home = await openHome(100, trouble);
    const counts: number[] = [];
    for (const level of [40, 60, 80]) counts.push(await home.packetsOf(() => home.pressAll(level), COUNT_MS));
    home.end();
    console.log(`presses on a room of 100${name} (${mark}): ${counts.join(', ')} packets`);
  }
}

/**
 * Gets the running number of the press and derives from it which lamp to press and how, so that a
 * row needs no state of its own.
 */
type Press = (home: Home, count: number) => Promise<unknown>;
/** one after another, on and off in turn */
const among =
  (...addresses: number[]): Press =>
  ({press}, count) =>
    press(addresses[count % addresses.length], Math.floor(count / addresses.length) % 2 === 0);

async function printWords() {
  // Presses 0 to 4 turn lamps 1 to 5 on, 5 to 9 turn them off, and press 10 begins again with lamp
  // 1 on.
  const near = among(1, 2, 3, 4, 5);
  const rows: [string, number, Parameters<typeof openHome>[1], Press, 'on view'?][] = [
    ['one of 5 lamps', 5, undefined, near],
    ['one of 5 lamps, a fifth lost', 5, lose, near],
    ['one of 100 lamps, a fifth lost', 100, lose, near],
    ['a room of 100, a fifth lost', 100, lose, ({pressAll}, count) => pressAll(40 + (count % 3) * 20)],
    ['one of 5 lamps behind an old relay', 5, hideBehindRelay, among(4, 5)],
    ['one of 5 lamps behind an old relay, on view', 5, hideBehindRelay, among(4, 5), 'on view'],
    ['one of 30 lamps behind an old relay, on view', 30, hideBehindRelay, among(29, 30), 'on view'],
  ];
  for (const [name, lamps, trouble, press, isSeen] of rows) {
    const home = await openHome(lamps, trouble);
    const end = isSeen && watch(home, lamps);
    const times: number[] = [];
    for (let count = 0; count < PRESSES; count++) {
      // Each press is awaited and followed by a pause, so the times are those of single presses,
      // not of a queue.
      times.push(await timeOf(press(home, count)));
      await pass(2000);
    }
    end?.();
    home.end();
    // Sorted by number, as the default order of `sort` is that of text. Of 200 times the one at
    // index 100 is printed as the typical one, and the last as the worst.
    times.sort((one, other) => one - other);
    const words = home.shown.map(({text2}) => text2);
    console.log(
      `presses on ${name}: answered after ${times[PRESSES >> 1]} ms, at most ${times.at(-1)}; ` +
        `${words.length} false words of ${PRESSES} (0) ${[...new Set(words)].join(', ')}`,
    );
  }
}

async function printCrowd() {
  const home = await openHome(1000);
  const {devices} = home.building.state;
  const start = Date.now();
  let litAt = 0;
  // Listens before the press and notes the first moment at which all lamps are on; 0 means not
  // yet.
  const stop = home.building.listen(() => {
    if (!litAt && devices.every(({isOn}) => isOn)) litAt = Date.now();
  });
  const all = await timeOf(home.pressAll(60));
  // The last lamp may shine after the press has been answered, so the listener stays for a while.
  // The wait also keeps the traffic of this press away from the next one.
  await pass(QUIET_MS);
  stop();
  const floor = await timeOf(home.pressFloor(50));
  home.end();
  console.log(`a press on 1000 lamps: the last one shines after ${litAt - start} ms`);
  console.log(`the switch rests after ${all} ms, that of 100 among them after ${floor} ms (3000)`);
}

/** ms after the last of quick presses until the lamps are as they shall be, and stay so */
async function printEdge() {
  for (const [name, addresses] of [
    ['one lamp', [4, 4, 4, 4, 4]],
    ['five lamps', [1, 2, 3, 4, 5]],
  ] as const) {
    for (const packets of ['large', 'small']) {
      const home = await openHome(5, (building) => {
        // With the larger packet size refused, the same presses have to travel in small packets.
        if (packets === 'small') building.order({kind: 'refused', of: 'mtu'});
        building.setPhone({writeMs: 200});
      });
      const end = watch(home, 5);
      const times: number[] = [];
      for (let round = 0; round < ROUNDS; round++) {
        const wanted = new Map<number, boolean>();
        for (const [press, address] of addresses.entries()) {
          if (press) await pass(300);
          // A later press on the same lamp replaces the earlier wish. In round 0 lamp 4 is told
          // on, off, on, off, on and shall end on; in round 1 it shall end off. With five lamps
          // each keeps its own wish.
          wanted.set(address, (press + round) % 2 === 0);
          void home.press(address, (press + round) % 2 === 0);
        }
        const start = Date.now();
        let ms = 0;
        // Looks every 10 ms for the whole time and does not stop at the first success. If a lamp
        // is right after 800 ms but falls back until 5000 ms, about 5000 counts; 0 means that no
        // look found a lamp wrong.
        for (; Date.now() < start + QUIET_MS; await pass(10)) {
          if ([...wanted].some(([address, isOn]) => home.building.device(address).isOn !== isOn))
            ms = Date.now() - start;
        }
        times.push(ms);
      }
      end();
      home.end();
      times.sort((one, other) => one - other);
      console.log(
        `five quick presses on ${name}, 0.2 s for each of ${packets} packets: the last one holds after ` +
          `${times[ROUNDS >> 1]} ms, at most ${times.at(-1)} (1500); ${home.shown.length} false words`,
      );
    }
  }
}

test('the air', async () => {
  // Each letter picks one part: `PART=we` runs the words and the edge, and without the variable
  // all four run in turn.
  const {PART = 'pwce'} = process.env;
  if (PART.includes('p')) await printPackets();
  if (PART.includes('w')) await printWords();
  if (PART.includes('c')) await printCrowd();
  if (PART.includes('e')) await printEdge();
}, 600_000);
