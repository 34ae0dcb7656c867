// What the service of the peers, and a page that lists their files, cost while nothing happens.

import {test} from 'vitest';
import {type App, openApp, type Start} from '../app';
import {figure} from '../figure';
import {openRoute} from '../routes';

const RUNS = 3;
const WATCH_S = 20;
const FILES = 110;

/** Runs in the page: configurations of a large mesh lie above the last record of a gateway. */
function addConfigurations(count: number) {
  // The page gets this function as text, so it can use only its argument and what is global there,
  // not the constants above.
  const {network, own} = globalThis.simulator?.house ?? {};
  const lamps = Array.from({length: 500}, (_, a) => ({n: `Lamp ${a}`, a, m: String(a), s: 1, l: 100, g: []}));
  const content = btoa(JSON.stringify({p: 'tf', device: {ndata: [{b_virtual_screens: lamps}]}}));
  for (let i = 0; i < count; i++) {
    const hash = `configuration${i}`;
    // Dates rise with the number but stay in the past: of 110 files the first is 1000 ms old and
    // the last 891 ms.
    network?.files.push({hash, thread: 'radio0', date: Date.now() - 1000 + i, content});
    network?.nodes.find(({id}) => id === own)?.files.push(hash);
  }
}

async function openHistory(app: App) {
  await openRoute(app, 'TextileThreads');
  await app.page.getByText('Greenhouse').first().waitFor();
  // The files are added before the history is opened, so that it has all of them to list.
  await app.page.evaluate(addConfigurations, FILES);
  await app.press('Greenhouse, Gateway history');
}

test.each<[string, Start, ((app: App) => Promise<void>)?]>([
  ['phone', {scenario: 'buses', edition: 'halvane'}],
  ['panel computer', {scenario: 'panel', edition: 'halvane'}],
  ['phone with the files of a thread on show', {scenario: 'lora', edition: 'dravel'}, openHistory],
])('a %s among peers, at rest', async (name, start, open) => {
  // The pattern fits any text with a character in it, so errors in the console are not noted here.
  const app = await openApp({...start, expectedErrors: /./});
  const {page, close} = app;
  await open?.(app);
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Performance.enable');
  const busyS = async () =>
    (await devTools.send('Performance.getMetrics')).metrics.find((metric) => metric.name === 'TaskDuration')?.value ??
    0;
  // Leaves the work of the start out of the first reading.
  await page.waitForTimeout(15_000);
  const shares: number[] = [];
  for (let i = 0; i < RUNS; i++) {
    const before = await busyS();
    await page.waitForTimeout(WATCH_S * 1000);
    // Busy seconds per second, in thousandths: 0.2 s within 20 s is 0.01, which makes 10 ‰.
    shares.push(((await busyS()) - before) / WATCH_S / 0.001);
  }
  await close();
  figure(`main thread of a ${name} among peers at rest (10)`, shares, '‰');
});
