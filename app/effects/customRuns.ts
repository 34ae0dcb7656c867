import type {CustomDataRun} from '../common/effectRecords';

/** Bulbs that a string can have. */
const MAX_BULBS = 0x10000;
const UNPAINTED = -1;

/**
 * The longest runs that look the same: a later run covers an earlier one bulb by bulb. Erased bulbs disappear, or stay as
 * runs of mode 0 that tell a string to clear them.
 */
export function regenerateData(runs: readonly CustomDataRun[], keepErased = false): CustomDataRun[] {
  const length = runs.reduce((most, [, start, count]) => Math.min(MAX_BULBS, Math.max(most, start + count)), 0);
  const modes = new Int16Array(length).fill(UNPAINTED);
  const colors = new Int32Array(length);
  for (const [mode, start, count, color] of runs) {
    if (mode === undefined) continue;
    const shown = mode || (keepErased ? 0 : UNPAINTED);
    for (let bulb = start; bulb < start + count; bulb++) {
      modes[bulb] = shown;
      colors[bulb] = mode ? color : 0;
    }
  }

  const found: CustomDataRun[] = [];
  for (let bulb = 0; bulb < length; bulb++) {
    if (modes[bulb] === UNPAINTED) continue;
    const goesOn = bulb > 0 && modes[bulb - 1] === modes[bulb] && colors[bulb - 1] === colors[bulb];
    if (goesOn) found[found.length - 1][2]++;
    else found.push([modes[bulb], bulb, 1, colors[bulb]]);
  }
  return found;
}
