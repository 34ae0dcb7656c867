// The home with a thousand lights on a processor slowed four times, as slower phones have it. The marks to keep to stand
// behind the figures.

import {test} from 'vitest';
import {bigSite} from '../../simulator/building/site';
import {openApp} from '../app';
import {figure} from '../figure';
import {openHome} from '../home';

const RUNS = 7;
const RUNS_OF_LOGIN = 3;
const TIMES_SLOWER = 4;
const control = '[role=slider]';

/** Waits for a tap on the first switch; gives the time from the finger's lifting to the frame that shows the answer, ms. */
const answerToTap = () =>
  new Promise<number>((resolve) => {
    const toggle = document.querySelector('[role=switch]');
    if (!toggle) throw new Error('There is no switch.');
    const look = () => `${toggle.getAttribute('aria-checked')} ${toggle.getAttribute('aria-busy')}`;
    const before = look();
    addEventListener(
      'pointerup',
      ({timeStamp}) => {
        const frame = () => {
          if (look() === before) return requestAnimationFrame(frame);
          // The frame is out when the next task runs.
          const {port1, port2} = new MessageChannel();
          port1.onmessage = () => resolve(performance.now() - timeStamp);
          port2.postMessage(undefined);
        };
        requestAnimationFrame(frame);
      },
      {once: true, capture: true},
    );
  });

test('a thousand lights on a slow processor', async () => {
  const {page, close} = await openApp({scenario: 'ungrouped'});
  await page.locator(control).first().waitFor();
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Emulation.setCPUThrottlingRate', {rate: TIMES_SLOWER});
  const [starts, answers]: number[][] = [[], []];
  for (let run = 0; run < RUNS; run++) {
    // What the app stores at the end of its start is no part of the next one.
    await page.waitForTimeout(5000);
    await page.reload({waitUntil: 'commit'});
    const first = await page.waitForFunction(
      (selector) => document.querySelector(selector) && performance.now(),
      control,
      {polling: 'raf'},
    );
    starts.push(Number(await first.jsonValue()));
    await page.waitForTimeout(8000);
    const toggle = page.getByRole('switch').first();
    const answer = page.evaluate(answerToTap);
    await toggle.tap();
    answers.push(await answer);
  }
  await close();
  figure('slowed four times: start to the first of 1000 lights (1600)', starts, 'ms');
  figure('slowed four times: tap on a switch to its visible change (80)', answers, 'ms');
});

test('a login on a second phone', async () => {
  const {account} = bigSite();
  const blocks: number[] = [];
  for (let run = 0; run < RUNS_OF_LOGIN; run++) {
    const app = await openApp({scenario: 'bigSite'});
    const {page, close} = app;
    const devTools = await page.context().newCDPSession(page);
    await devTools.send('Emulation.setCPUThrottlingRate', {rate: TIMES_SLOWER});
    // The start of the app is no part of it.
    await page.waitForTimeout(3000);
    await page.evaluate(() => {
      // A thousand simulated lamps in reach would keep the page busy with their radio.
      globalThis.simulator?.building.setPhone({place: 50});
      const longest = {longestBlock: 0};
      Object.assign(globalThis, {blocks: longest});
      new PerformanceObserver((list) => {
        for (const {duration} of list.getEntries()) longest.longestBlock = Math.max(longest.longestBlock, duration);
      }).observe({entryTypes: ['longtask']});
    });
    await openHome(app, 'Single', account);
    await page.locator(`${control}:visible`).first().waitFor();
    await page.waitForTimeout(5000);
    blocks.push(
      await page.evaluate(() => (globalThis as unknown as {blocks: {longestBlock: number}}).blocks.longestBlock),
    );
    await close();
  }
  figure('slowed four times: longest block after a login with 1000 lights (200)', blocks, 'ms');
});
