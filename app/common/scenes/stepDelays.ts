/*
 * Spreads two sets of pace curves, one for each speed scale, into tables that are read by effect
 * number and then by speed. Both are built once, when the module loads, from the rows of the
 * effect table, and speed2delayMs picks one by scale.
 */
import {allRows, type Pace} from './effectTable';

// Delay in ms between two steps of an effect, by its speed. The pace of each effect stands in effectTable.ts.

type Curves = {steps: readonly number[]} & Record<Pace, readonly (number | undefined)[]>;
/**
 * Either lookup may find nothing: an effect may have no pace, and pace G has no delay at speed
 * 2.5. The reader has to supply the fallback.
 */
type SpeedDelayTable = Readonly<Record<number, Readonly<Record<number, number | undefined>> | undefined>>;

/**
 * Each list runs parallel to `steps`, so a new speed needs a value in all eight. The undefined in
 * G holds a place; without it the later delays would shift by one speed.
 */
const curves = {
  nonlinear: {
    steps: [1, 1.5, 2, 2.5, 3, 3.5, 4, 4.5, 5, 5.5, 6, 6.5, 7, 7.5, 8, 8.5, 9, 9.5, 10],
    A: [170, 150, 130, 110, 90, 80, 70, 60, 50, 40, 30, 20, 10, 9, 8, 7, 5, 4, 3],
    B: [190, 170, 150, 130, 110, 100, 90, 80, 70, 60, 50, 40, 30, 20, 10, 9, 7, 5, 3],
    C: [210, 190, 170, 150, 130, 120, 110, 100, 90, 80, 70, 60, 50, 40, 30, 20, 10, 7, 3],
    D: [230, 210, 190, 170, 150, 140, 130, 120, 110, 100, 90, 80, 70, 60, 50, 40, 20, 10, 3],
    E: [310, 290, 270, 250, 230, 220, 210, 200, 190, 180, 170, 160, 150, 140, 130, 120, 100, 80, 60],
    F: [330, 310, 290, 270, 250, 240, 230, 220, 210, 200, 190, 180, 170, 160, 150, 140, 120, 100, 80],
    G: [1000, 500, 330, undefined, 250, 200, 160, 140, 120, 110, 100, 90, 80, 70, 60, 50, 40, 30, 20],
    H: [270, 250, 230, 210, 190, 180, 170, 160, 150, 140, 130, 120, 110, 100, 90, 80, 60, 40, 20],
  },
  linear: {
    steps: [1, 2, 3, 4, 5, 6, 7, 8, 9, 10],
    A: [130, 110, 90, 70, 50, 30, 20, 10, 7, 3],
    B: [150, 130, 110, 90, 70, 50, 40, 30, 20, 10],
    C: [170, 150, 130, 110, 90, 70, 50, 30, 20, 10],
    D: [190, 170, 150, 130, 110, 90, 70, 50, 30, 10],
    E: [270, 250, 230, 210, 190, 170, 150, 130, 110, 90],
    F: [290, 270, 250, 230, 210, 190, 170, 150, 130, 110],
    G: [1000, 500, 200, 140, 110, 100, 90, 70, 60, 50],
    H: [230, 210, 190, 170, 150, 130, 110, 90, 70, 50],
  },
} satisfies Record<string, Curves>;

function tableOf({steps, ...paces}: Curves): SpeedDelayTable {
  const delays = (pace: Pace) => Object.fromEntries(steps.map((speed, i) => [speed, paces[pace][i]]));
  // A row without a pace yields an empty list, which flatMap drops, so that effect gets no entry.
  return Object.fromEntries(allRows.flatMap(({scene, pace}) => (pace ? [[scene, delays(pace)]] : [])));
}

export const nonlinearSpeedDelayTable = tableOf(curves.nonlinear);
export const linearSpeedDelayTable = tableOf(curves.linear);
