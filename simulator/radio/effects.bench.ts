import {test} from 'vitest';
import {OrvikController} from '../../app/effects';
import {pass, startStrings} from '../../app/effects/testStrings';
import {createPhoneStack} from './phoneStack';

/** of each effect, which takes several packets by that */
const COLORS = 8;
const QUIET_MS = 20_000;
const colors = ['#00ff00', '#0000ff', '#ffff00', '#00ffff', '#ff00ff', '#ffffff', '#ff0000'];
const BETWEEN_MS = 570;

/** ms from the last of several choices until all strings show it. */
async function lastEffect() {
  const app = await startStrings({stackIn: createPhoneStack});
  const isShown = () => [1, 2, 3].every((address) => app.colors(address).join() === colors.at(-1));
  for (const [place, value] of colors.entries()) {
    if (place) await pass(BETWEEN_MS);
    const colorsList = [Array(COLORS).fill(value)];
    const scene = {
      sceneId: 7,
      name: 'fadingAdv',
      param: {colorsList, colorsListId: 0, wsList: [Array(COLORS).fill(0)], speed: 3},
    };
    const group = app.group('Trees');
    void OrvikController.readScene8SendCommand({...app.chosen(), scenes: [scene], sceneId: 7, groupSelected: group});
  }
  const start = Date.now();
  while (!isShown() && Date.now() < start + QUIET_MS) await pass(10);
  return Date.now() - start;
}

async function print() {
  console.log(`the last of ${colors.length} effects shows after ${await lastEffect()} ms`);
}

test('effects over the air', print);
