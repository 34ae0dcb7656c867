// Somebody walks through a house and presses: how many presses reach their lamp, after how long, and what he reads for it.

import {test} from 'vitest';
import {live, walks} from './testHouse';

const {RUNS = 20, LAMPS = '12,24,60,100', LOST = '0,0.1', WALK = '', SEEDS} = process.env;

async function tell(walk: keyof typeof walks, lamps: number, lost: number) {
  const times: number[] = [];
  const words: string[] = [];
  for (let seed = 1; seed <= Number(RUNS); seed++) {
    const {ms, failures} = await live(walk, {lamps, seed, lost});
    if (ms !== undefined) times.push(ms);
    words.push(...failures);
    if (SEEDS && (ms === undefined || ms > 10000 || failures.length)) console.log(seed, ms, failures);
  }
  times.sort((one, other) => one - other);
  console.log(
    `${walk}, ${lamps} lamps, ${lost * 100} % lost: ${times.length} of ${RUNS} obey, after ${times[times.length >> 1]} ms, ` +
      `at most ${times.at(-1)}; ${words.length} false words (0)`,
  );
}

test('walks', async () => {
  for (const walk of Object.keys(walks) as (keyof typeof walks)[])
    if (walk.includes(WALK))
      for (const lamps of LAMPS.split(',')) for (const lost of LOST.split(',')) await tell(walk, +lamps, +lost);
}, 3_000_000);
