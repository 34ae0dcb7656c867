import type {CustomDataRun} from '../common/effectRecords';

/** Bulbs that a string can have. */
const MAX_BULBS = 0x10000;
const UNPAINTED = -1;

/**
 * The longest runs that look the same: a later run covers an earlier one bulb by bulb. Erased bulbs disappear, or stay as
 * runs of mode 0 that tell a string to clear them.
 */
export function regenerateData(runs: readonly CustomDataRun[], keepErased = false): CustomDataRun[] {
  const ends = runs.map(([, start, count]) => Math.min(MAX_BULBS, start + count));
  const length = Math.max(0, ...ends);
  const modes = new Int16Array(length).fill(UNPAINTED);
  const colors = new Int32Array(length);
  for (const [i, [mode, start, , color]] of runs.entries()) {
    if (mode === undefined) continue;
    modes.fill(mode || (keepErased ? 0 : UNPAINTED), start, ends[i]);
    colors.fill(mode ? color : 0, start, ends[i]);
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
