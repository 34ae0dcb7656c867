import {appIdentity} from '../../configs/appIdentity';
import {sceneIdSubtitle} from './ids';

// Delay in ms between two steps of an effect, by its speed. Effects of the same pace share a curve.

type Curve = keyof typeof scenesOfCurve;
type Curves = {steps: readonly number[]} & Record<Curve, readonly (number | undefined)[]>;
type SpeedDelayTable = Readonly<Record<number, Readonly<Record<number, number | undefined>> | undefined>>;

const scenesOfCurve = {
  A: [6, 7, 23, 26, 29, 41, 47, 50, 51, 60],
  B: [0, 10, 11, 12, 13, 24, 49],
  C: [35, 52, 53],
  D: [18, 19, 22, 25, 27, 28, 30, 31, 33, 34, 37, 38, 40, 42, 43, 44, 45, 63],
  E: [8, 9],
  F: [1, 3, 21],
  G: [161, 162, 163],
  H: [5],
};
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

const curveOfSubtitle: Curve = ['Wiskel', 'Zodivar'].includes(appIdentity.name) ? 'A' : 'G';

function tableOf({steps, ...rows}: Curves): SpeedDelayTable {
  const delays = (curve: Curve) => Object.fromEntries(steps.map((speed, i) => [speed, rows[curve][i]]));
  const table: Record<number, Record<number, number | undefined>> = {[sceneIdSubtitle]: delays(curveOfSubtitle)};
  for (const [curve, sceneIds] of Object.entries(scenesOfCurve)) {
    const row = delays(curve as Curve);
    for (const sceneId of sceneIds) table[sceneId] = row;
  }
  return table;
}

export const nonlinearSpeedDelayTable = tableOf(curves.nonlinear);
export const linearSpeedDelayTable = tableOf(curves.linear);
