// What the service of the peers costs while nothing happens.

import {test} from 'vitest';
import {openApp} from '../app';
import {figure} from '../figure';

const RUNS = 3;
const WATCH_S = 20;

test.each([
  ['phone', 'buses'],
  ['panel computer', 'panel'],
])('a %s among peers, at rest', async (name, scenario) => {
  const {page, close} = await openApp({scenario, edition: 'halvane', expectedErrors: /./});
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Performance.enable');
  const busyS = async () =>
    (await devTools.send('Performance.getMetrics')).metrics.find((metric) => metric.name === 'TaskDuration')?.value ??
    0;
  await page.waitForTimeout(15_000);
  const shares: number[] = [];
  for (let i = 0; i < RUNS; i++) {
    const before = await busyS();
    await page.waitForTimeout(WATCH_S * 1000);
    shares.push(((await busyS()) - before) / WATCH_S / 0.001);
  }
  await close();
  figure(`main thread of a ${name} among peers at rest`, shares, '‰');
});
