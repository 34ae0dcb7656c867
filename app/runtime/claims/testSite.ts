// For tests and benchmarks: a phone whose app speaks to many lamps itself, in the mesh and over direct links.

import {vi} from 'vitest';
import {lamp} from '../../../simulator/building/furniture';
import {makeImage, offeredImages} from '../../../simulator/firmwareImages';
import {createPhoneStack} from '../../../simulator/radio/phoneStack';
import {provide} from '../../platform/backing';
import {objectStorage} from '../../platform/objectStorage';
import {pass} from '../testPhone';
import {startClaiming} from './testClaims';

/** So many lamps wait for a network, beside those that are in one. */
export async function openSite(lamps: number, isCloudLogin = false) {
  // Set inside stackIn, which startClaiming calls while it starts the app. That is why provide
  // comes only afterwards: before that there would be no central to hand over.
  let stack: ReturnType<typeof createPhoneStack> | undefined;
  const app = await startClaiming({
    isCloudLogin,
    stackIn(building) {
      // Each lamp gets its own address counted from 0x3000, so three lamps have 0x3000, 0x3001 and
      // 0x3002. They go to the end of the list, where the return value picks them up again.
      building.state.devices.push(...Array.from({length: lamps}, (_, i) => lamp(0x3000 + i, 1)));
      stack = createPhoneStack(building);
      return stack as never;
    },
  });
  // The image asked for last. download only notes its key; size and readBytes then build the image
  // from it, so a download has to come before both.
  let key = '';
  vi.spyOn(objectStorage, 'list').mockImplementation(async (_access, _bucket, prefix) =>
    [...offeredImages.keys()].filter((each) => each.startsWith(prefix)),
  );
  vi.spyOn(objectStorage, 'download').mockImplementation(async (_access, _bucket, asked) => {
    key = asked;
  });
  const image = () => makeImage(offeredImages.get(key) ?? {type: '', version: ''});
  vi.spyOn(objectStorage, 'size').mockImplementation(async () => image().length);
  provide({
    bleCentral: stack?.central,
    files: {
      readBytes: async () => image(),
      write: async () => undefined,
      append: async () => undefined,
      remove: async () => undefined,
    },
    keepAwake: {activate: () => undefined, deactivate: () => undefined},
  });
  await pass(20_000);
  // Takes the MACs from the end of the list, so lamps must be at least 1: slice(-0) would give
  // every device.
  return {...app, macs: app.building.state.devices.slice(-lamps).map(({mac}) => mac)};
}

/** ms until it holds */
export async function timeUntil(holds: () => unknown, limitMs = 300_000): Promise<number> {
  // Running out of time is no error: the result is then limitMs or a little more, so the caller
  // has to compare it with the limit.
  const start = performance.now();
  while (!holds() && performance.now() - start < limitMs) await pass(50);
  return performance.now() - start;
}
