// For tests and benchmarks: several phones in one house.

import {vi} from 'vitest';
import type {openHouse} from './testHouse';

/** Somebody looks at its lamps. An app has one driver, so each phone gets modules of its own. */
export async function openApart(plan: Parameters<typeof openHouse>[0]) {
  vi.resetModules();
  const {openHouse} = await import('./testHouse');
  const house = await openHouse(plan);
  house.watch();
  return house;
}
