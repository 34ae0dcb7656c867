// Somebody walks through a house and presses: how many presses reach their lamp, after how long, and what he reads for it. And
// how soon the rows of his page are right. LAMPS, LOST, RUNS and WALK choose a part.

import {test} from 'vitest';
import {pass} from '../../app/runtime/testPhone';
import {live, openHouse, openOther, openTwoHouses, pressInHaste, timeOfNews, timeOfTruth, walks} from './testHouse';

const {RUNS = 20, LAMPS = '12,24,60,100', LOST = '0,0.1', WALK = ''} = process.env;
/**
 * The numbers from 1 to RUNS serve as seeds, so a second call goes through the same houses.
 */
const runs = Array.from({length: Number(RUNS)}, (_, run) => run + 1);

/**
 * Sorts the given array itself, which `spread` relies on.
 */
const sorted = (times: number[]) => times.sort((one, other) => one - other);
/**
 * Nearest rank: of 20 sorted times, a share of 0.5 takes the tenth and 0.95 the nineteenth. An
 * empty list gives undefined.
 */
const at = (times: number[], share: number) => times[Math.ceil(times.length * share) - 1];
/**
 * The median has to be printed first: its call sorts `times` in place, and the two later values
 * read that order.
 */
const spread = (times: number[]) =>
  `after ${at(sorted(times), 0.5)} ms, 95 % within ${at(times, 0.95)} ms, at most ${times.at(-1)} ms`;

async function printWalk(walk: keyof typeof walks, lamps: number, lost: number) {
  const times: number[] = [];
  let words = 0;
  for (const seed of runs) {
    const {ms, failures} = await live(walk, {lamps, seed, lost});
    // A run without a time is left out of the spread, and shows only in the count of lamps that
    // obey.
    if (ms !== undefined) times.push(ms);
    words += failures.length;
  }
  console.log(
    `${walk}, ${lamps} lamps, ${lost * 100} % lost: ${times.length} of ${RUNS} lamps obey, ${spread(times)}; ` +
      `${words} false words (0)`,
  );
}

async function printAllOver(lamps: number, lost: number) {
  // One list for the first press and one for the next, both in the same house, so that the second
  // starts from what the first has left behind.
  const times: [number[], number[]] = [[], []];
  const wrong = {undone: 0, offline: 0, words: 0};
  for (const seed of runs) {
    const house = await openTwoHouses({lamps, seed, lost});
    for (const [turn, list] of times.entries()) {
      const {ms, undone, offline, words} = await house.pressAllOver(40 + 20 * turn);
      list.push(ms);
      wrong.undone += undone;
      wrong.offline += offline;
      wrong.words += words.length;
    }
    house.end();
  }
  const [first, next] = times.map(spread);
  console.log(
    `all ${lamps} lamps, a third out of hearing of the others, ${lost * 100} % lost: the last one obeys ${first}; ` +
      `at the next press ${next}; said to be done too soon ${wrong.undone}, offline ${wrong.offline}, ` +
      `false words ${wrong.words} (0)`,
  );
}

async function printRows(lost: number) {
  const house = await openHouse({lamps: 30, seed: 3, lost, outside: 0});
  const end = house.watch();
  await pass(60_000);
  // Without a `press`, timeOfNews is left to its own default. The array is built before the loop
  // starts, so the other phone is already open while the first row is measured.
  for (const [who, press] of [['hands on the wall'], ['other phones', await openOther(house)]] as const) {
    const news: number[] = [];
    for (const _ of runs) {
      news.push(await timeOfNews(house, press));
      // A random pause, so that the presses do not keep step with anything periodic in the house.
      await pass(house.upTo(40_000));
    }
    console.log(`what ${who} switch, 8 of 30 lamps on view, ${lost * 100} % lost: shows ${spread(news)} (15000)`);
  }
  end();
  house.end();
  const truths: number[] = [];
  for (const seed of runs) truths.push(await timeOfTruth(seed, lost));
  console.log(`a lamp that was dimmed, and away as it was switched off: its row is right ${spread(truths)}`);
}

async function printHaste(lost: number) {
  const house = await openHouse({lamps: 12, seed: 3, lost, outside: 0});
  const end = house.watch();
  const wrong = [0, 0];
  // Each round gives two counts of wrong rows, 5 s and 30 s after the presses, which are summed by
  // place.
  for (const _ of runs) for (const [place, rows] of (await pressInHaste(house)).entries()) wrong[place] += rows;
  end();
  house.end();
  console.log(
    `5 to 30 presses, one every 0.1 s, ${lost * 100} % lost, ${RUNS} times: 5 s later ${wrong[0]} rows are wrong (0), ` +
      `30 s later ${wrong[1]} (0); ${house.shown.length} false words (0)`,
  );
}

// With the defaults this prints 4 × 2 = 8 lines of 20 houses each, hence the limit of 50 minutes.
test('a press on lamps that are out of hearing of each other', async () => {
  for (const lamps of LAMPS.split(','))
    for (const lost of LOST.split(',')) await printAllOver(Number(lamps), Number(lost));
}, 3_000_000);

test('walks', async () => {
  for (const walk of Object.keys(walks) as (keyof typeof walks)[]) {
    // Part of a walk's name is enough to choose it.
    if (!walk.includes(WALK)) continue;
    for (const lamps of LAMPS.split(',')) {
      for (const lost of LOST.split(',')) await printWalk(walk, Number(lamps), Number(lost));
    }
  }
  // Whoever asks for one walk is spared the measurements of rows and haste.
  if (WALK) return;
  for (const lost of [0, 0.2]) {
    await printRows(lost);
    await printHaste(lost);
  }
}, 3_000_000);
