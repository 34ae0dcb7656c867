// For tests: the app of the light-string edition, linked to a garden whose three strings are all in reach.

import {beforeEach} from 'vitest';
import {looksOf} from '../../simulator/building/looks';
import {editionOf} from '../configs/editions';
import {buildWith} from '../configs/testBuild';
import type {MeshStack} from '../platform/meshStack/types';
import {pass, type SimulatedStack, type Start, startApp} from '../runtime/testPhone';
import {rgbToColor} from '../utils/colors';
import {chosenIn} from './chosen';
import {noteFiles} from './keptFiles';
import '.';

export {pass};

beforeEach(() => buildWith(editionOf('orvik')));

/** longer than strings blink after the phone has found them */
const QUIET_MS = 10_000;

export async function startStrings<S extends MeshStack = SimulatedStack>({
  scenario = 'strings',
  ...start
}: Start<S> & {scenario?: 'strings' | 'tenStrings'} = {}) {
  const app = await startApp(scenario, start);
  app.building.change(3, {isInReach: true});
  // The clock begins anew with each test: what strings have told in the one before would be news.
  for (const {a} of app.mesh().b_virtual_screens) noteFiles(a, []);
  await pass(QUIET_MS);
  const string = (address: number) => {
    const {string: found} = app.building.device(address);
    if (!found) throw new Error(`${address} is no light string.`);
    return found;
  };
  return {
    ...app,
    string,
    /** of the lists of the user, with all that the open page knows */
    chosen: () => chosenIn(app.store.getState()),
    group: (name: string) => app.mesh().b_screen_groups.find((group) => group.name === name),
    /** the colours that a string shows, in the order of its bulbs and each once */
    colors: (address: number) => [
      ...new Set(looksOf(app.building.device(address), Date.now()).map((rgb) => rgbToColor(rgb))),
    ],
  };
}
