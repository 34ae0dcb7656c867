import {test} from 'vitest';
import {openApp} from '../app';
import {figure} from '../figure';

test('start of the app', async () => {
  const times: number[] = [];
  for (let i = 0; i < 7; i++) {
    const {page, close} = await openApp();
    const paint = await page.waitForFunction(
      () => performance.getEntriesByName('first-contentful-paint')[0]?.startTime,
    );
    times.push(Number(await paint.jsonValue()));
    await close();
  }
  figure('time to the first view', times, 'ms');
});
