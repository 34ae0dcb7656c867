// Delay steps that firmware before version 60 expects, by speed. Long strings take longer to write and so get shorter
// delays. There is no 0.

interface Delays {
  steps: readonly number[];
  /** for the slow effects, whatever the length of the string */
  slow: readonly number[];
  byBulbs: readonly (readonly number[])[];
}

const slowScenes = [1, 3, 5, 8, 9];
/** most bulbs of each row of `byBulbs` but the last, which has no limit */
const bulbs = [20, 50, 80, 120, 160, 200, 250, 320, 400, 480];

const delays: Record<'nonlinear' | 'linear', Delays> = {
  nonlinear: {
    steps: [1, 1.5, 2, 2.5, 3, 3.5, 4, 4.5, 5, 5.5, 6, 6.5, 7, 7.5, 8, 8.5, 9, 9.5, 10],
    slow: [20, 18, 16, 14, 12, 11, 10, 9, 8, 7, 6, 5, 4, 3, 2, 1, -2, -4, -6],
    byBulbs: [
      [24, 22, 20, 18, 16, 15, 14, 13, 12, 11, 10, 9, 8, 7, 6, 5, 3, 1, -1],
      [18, 16, 14, 12, 10, 9, 8, 7, 6, 5, 4, 3, 2, 1, -1, -2, -4, -6, -8],
      [16, 14, 12, 10, 8, 7, 6, 5, 4, 3, 2, 1, -1, -2, -3, -4, -6, -8, -10],
      [15, 13, 11, 9, 7, 6, 5, 4, 3, 2, 1, -1, -2, -3, -4, -5, -7, -9, -11],
      [14, 12, 10, 8, 6, 5, 4, 3, 2, 1, -1, -2, -3, -4, -5, -6, -8, -10, -12],
      [13, 11, 9, 7, 5, 4, 3, 2, 1, -1, -2, -3, -4, -5, -6, -7, -9, -11, -13],
      [11, 9, 7, 5, 3, 2, 1, -1, -2, -3, -4, -5, -6, -7, -8, -9, -11, -13, -15],
      [9, 7, 5, 3, 1, -1, -2, -3, -4, -5, -6, -7, -8, -9, -10, -11, -13, -15, -17],
      [7, 5, 3, 1, -2, -3, -4, -5, -6, -7, -8, -9, -10, -11, -12, -13, -15, -17, -19],
      [5, 3, 1, -2, -4, -5, -6, -7, -8, -9, -10, -11, -12, -13, -14, -15, -17, -19, -21],
      [1, -2, -4, -6, -8, -9, -10, -11, -12, -13, -14, -15, -16, -17, -18, -19, -21, -23, -25],
    ],
  },
  linear: {
    steps: [1, 2, 3, 4, 5, 6, 7, 8, 9, 10],
    slow: [10, 9, 8, 7, 6, 5, 4, 3, 2, 1],
    byBulbs: [
      [15, 14, 13, 12, 11, 10, 9, 8, 7, 6],
      [9, 8, 7, 6, 5, 4, 3, 2, 1, -1],
      [7, 6, 5, 4, 3, 2, 1, -1, -2, -3],
      [6, 5, 4, 3, 2, 1, -1, -2, -3, -4],
      [5, 4, 3, 2, 1, -1, -2, -3, -4, -5],
      [4, 3, 2, 1, -1, -2, -3, -4, -5, -6],
      [2, 1, -1, -2, -3, -4, -5, -6, -7, -8],
      [-1, -2, -3, -4, -5, -6, -7, -8, -9, -10],
      [-3, -4, -5, -6, -7, -8, -9, -10, -11, -12],
      [-5, -6, -7, -8, -9, -10, -11, -12, -13, -14],
      [-9, -10, -11, -12, -13, -14, -15, -16, -17, -18],
    ],
  },
};

/** Without an entry for the speed, such as a half step on the linear scale, the delay falls with the speed. */
export function oldFirmwareDelay(sceneId: number, speed: number, bulbsNumber: number, isNonlinear: boolean): number {
  const {steps, slow, byBulbs} = delays[isNonlinear ? 'nonlinear' : 'linear'];
  const row = bulbs.findIndex((most) => bulbsNumber <= most);
  const curve = slowScenes.includes(sceneId) ? slow : byBulbs[row < 0 ? bulbs.length : row];
  return curve[steps.indexOf(speed)] ?? 11 - speed;
}
