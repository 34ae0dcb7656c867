/*
 * Times the making of moving texts, the joining of painted runs and the writing and reading of
 * bulb places, at large sizes, and prints the figures without checking them. The jobs run one
 * after another through one timing wrapper, so that none adds to the blocked time of the next.
 */
import {test} from 'vitest';
import type {CustomDataRun} from '../common/effectRecords';
import {deGenBulbsShapeV2, genBulbsShapeV2} from './bulbsShape';
import {regenerateData} from './customRuns';
import {getMotionText} from './text';

const BULBS = 65_535;

/** ms that the work takes, and the longest time in which nothing else could run. */
async function measured<T>(work: () => T) {
  let last = performance.now();
  let longestBlock = 0;
  const look = () => {
    const now = performance.now();
    longestBlock = Math.max(longestBlock, now - last);
    last = now;
  };
  const timer = setInterval(look, 1);
  const start = performance.now();
  const result = await work();
  const ms = performance.now() - start;
  // Work that never yields keeps the timer from firing at all, so this last look is what counts
  // its whole run as one block.
  look();
  clearInterval(timer);
  return {result, figures: `${ms.toFixed(0)} ms, at most ${longestBlock.toFixed(0)} ms in one go`};
}

async function print() {
  await getMotionText('The font is loaded once.');
  const letters = 'A text that goes on. ';
  for (const [name, text] of [
    ['5 letters', 'Hello'],
    ['280 letters', letters.repeat(14).slice(0, 280)],
  ]) {
    const {result, figures} = await measured(() => getMotionText(`wave:${text}`, {scale: 2}));
    console.log(`moving text of ${name}: ${figures}, ${result.buffer.length} bytes`);
  }

  // Neighbours differ in bulb % 7, so no runs join and the result is as long as the input.
  const runs = Array.from({length: BULBS}, (_, bulb): CustomDataRun => [1, bulb, 1, bulb % 7]);
  console.log(`painted runs over ${BULBS} bulbs: ${(await measured(() => regenerateData(runs))).figures}`);
  const bulbsRaw = runs.map((_, i) => ({bulbsX: i % 20, bulbsY: (i >> 5) % 20, left: 0, top: 0}));
  const shape = () => deGenBulbsShapeV2({bulbsShapeArray: genBulbsShapeV2({bulbsRaw, bulbsLength: BULBS})});
  console.log(`places of ${BULBS} bulbs, written and read: ${(await measured(shape)).figures}`);
}

test('effects of light strings', print);
