/*
 * Runs liveOnce with one seed after another and expects no faults from any of them.
 */
import {expect, test} from 'vitest';
import {buildWith} from '../../configs/testBuild';
import {liveOnce} from './testFamily';

/** `LIVES=5000 npx vitest run app/cloud/peers/family` tries many more. */
const lives = Number(process.env.LIVES ?? 40);

test('a family that edits apart, with clocks that are wrong, loses nothing and ends alike everywhere', async () => {
  buildWith({ipfsBackend: true});
  const first = Number(process.env.FIRST_LIFE ?? 0);
  const faults: string[] = [];
  for (let seed = first; seed < first + lives; seed++) {
    // Faults are gathered over all seeds; one marked 17 can be run alone with FIRST_LIFE=17 and
    // LIVES=1.
    faults.push(...(await liveOnce(seed)).map((fault) => `${seed}: ${fault}`));
  }
  expect(faults).toEqual([]);
}, 1_800_000);
