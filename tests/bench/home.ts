// The home with a thousand lights. The marks to keep to stand behind the figures.

import type {Page} from 'playwright-core';
import {test} from 'vitest';
import {bigSite} from '../../simulator/building/site';
import {openApp} from '../app';
import {figure} from '../figure';
import {openHome} from '../home';

const RUNS = 5;

/**
 * Looks once per frame and gives the page's own clock, which starts at zero with each load. The
 * result is thus the time from the start of the load to the first slider.
 */
const firstRow = (page: Page) =>
  page
    .waitForFunction(() => document.querySelector('[role=slider]') && performance.now(), undefined, {polling: 'raf'})
    .then((time) => time.jsonValue());

/** Flings the list to its end and back; gives the longest time in which the page could not answer a finger, ms. */
async function fling() {
  const blocks: number[] = [];
  // The browser reports only tasks longer than 50 ms here, so a smooth run leaves the list empty
  // and the result is 0.
  const observer = new PerformanceObserver((list) => blocks.push(...list.getEntries().map(({duration}) => duration)));
  observer.observe({entryTypes: ['longtask']});
  const list = [...document.querySelectorAll('div')].findLast(
    (element) => element.scrollHeight > 50_000 && getComputedStyle(element).overflowY === 'auto',
  );
  if (!list) throw new Error('There is no long list.');
  const frames = 90;
  const end = list.scrollHeight - list.clientHeight;
  for (let frame = 0; frame <= 2 * frames; frame++) {
    // Goes down for 90 frames and up for 90: frame 45 stands at half of the way, frame 90 at the
    // end, frame 135 at half again and frame 180 at the top.
    list.scrollTop = (end * (frames - Math.abs(frames - frame))) / frames;
    await new Promise(requestAnimationFrame);
  }
  // Entries reach the observer some time after their task, so the last ones need a moment.
  await new Promise((resolve) => setTimeout(resolve, 500));
  return Math.max(0, ...blocks);
}

test('a thousand stored lights', async () => {
  const {page, close} = await openApp({scenario: 'ungrouped'});
  const devTools = await page.context().newCDPSession(page);
  const [starts, memory, elements, blocks]: number[][] = [[], [], [], []];
  await firstRow(page);
  for (let i = 0; i < RUNS; i++) {
    // What the app stores at the end of its start is no part of the next one.
    await page.waitForTimeout(3000);
    // Watching begins with the page, not when it is complete.
    await page.reload({waitUntil: 'commit'});
    starts.push(Number(await firstRow(page)));
    await page.waitForTimeout(3000);
    elements.push(await page.evaluate(() => document.querySelectorAll('*').length));
    blocks.push(await page.evaluate(fling));
    // Without this, the figure would also count garbage that has not been collected yet.
    await devTools.send('HeapProfiler.collectGarbage');
    memory.push((await devTools.send('Runtime.getHeapUsage')).usedSize / 1e6);
  }
  await close();
  figure('cold start to the first of 1000 lights (1000)', starts, 'ms');
  figure('script memory after clean-up, with the simulated building (12 without)', memory, 'MB');
  figure('page elements (800)', elements, '');
  figure('longest block while 1000 lights are flung through (190)', blocks, 'ms');
});

const REPORTS_A_SECOND = 100;
const SECONDS = 5;

test('pushed reports', async () => {
  const {account} = bigSite();
  const app = await openApp({scenario: 'bigSite'});
  const {page, cloud} = app;
  await openHome(app, 'Single', account);
  await firstRow(page);
  await page.waitForTimeout(5000);
  const {projectId = 0} = cloud.state.accounts.find(({email}) => email === account.email) ?? {};
  const lights = cloud.state.nodes.filter(({name}) => name.startsWith('Floor'));

  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Performance.enable');
  const busy = async () => {
    // This value is a sum of seconds that only grows, so a share needs the difference of two
    // readings.
    const {metrics} = await devTools.send('Performance.getMetrics');
    return metrics.find(({name}) => name === 'TaskDuration')?.value ?? 0;
  };
  const shares: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    const [before, begin] = [await busy(), Date.now()];
    for (let sent = 0; Date.now() - begin < SECONDS * 1000; ) {
      // What is due follows from the time gone by, not from the number of rounds, so a late timer
      // is made up for: after 35 ms 3.5 reports are due, and four have been sent.
      for (const due = ((Date.now() - begin) / 1000) * REPORTS_A_SECOND; sent < due; sent++) {
        const {sn, macAddress, levels} = lights[sent % lights.length];
        // The run is added so that a light gets another level than in the run before, and the page
        // has something to change: the first light gets 0 in the first run and 4 in the fifth.
        const report = {sn, macAddress, status: 'online', onOff: true, level: (sent + run) % 100, levels};
        cloud.report(projectId, 'lightStatus', {lightList: [report]});
      }
      await new Promise((resolve) => setTimeout(resolve, 10));
    }
    // Busy seconds by hundredths of the time gone by give per cent: 0.5 s busy within 5 s is 0.5 /
    // 0.05 = 10.
    shares.push(((await busy()) - before) / ((Date.now() - begin) / 1000 / 100));
  }
  // The first light was in each run, at its number.
  await page.locator(`[role=slider][aria-label="${lights[0].name}"][aria-valuenow="${RUNS - 1}"]`).waitFor();
  await app.close();
  figure('share of the main thread at 100 pushed reports a second (10)', shares, '%');
});
