/*
 * Drives the "dravel" edition in a browser and checks both ends: what the page shows, and what the
 * simulated gateway was last told. The first two journeys open a route directly, fill in forms and
 * wait for the visible result. The gateway's side is read inside the page through
 * globalThis.simulator, which also takes orders to answer late or to fail. The last journey
 * restarts the app and expects the same group again.
 */
import {expect, vi} from 'vitest';
import {type App, journey} from './app';
import {cutTexts} from './cutTexts';
import {openRoute} from './routes';

const dravel = {edition: 'dravel', scenario: 'lora'};

/** Runs in the page: what the gateway behind a thread was told last. */
function lastRecord(thread: string) {
  // The function is sent into the page as text, so it may use nothing from this module. A house
  // that is not there counts as no files.
  const files = globalThis.simulator?.house?.network.files.filter((file) => file.thread === thread) ?? [];
  const content = files.at(-1)?.content;
  // Without a file this gives undefined, which matches no record, so untilTold asks again.
  return content && JSON.parse(atob(content));
}
/**
 * Objects may have more fields than the record names, but lists must have the same length: a light
 * node too many in "end" fails.
 */
const untilTold = ({page}: App, thread: string, record: object) =>
  vi.waitFor(async () => expect(await page.evaluate(lastRecord, thread)).toMatchObject(record), 30_000);

/**
 * Filling replaces what the field held: "5" after "41" gives 5, not 415.
 */
const type = ({page}: App, field: string, text: string) => page.getByRole('textbox', {name: field}).fill(text);

journey('the lamps of a radio gateway are listed, changed and switched', dravel, async (app) => {
  const {page, press, see, shoot} = app;
  await openRoute(app, 'DravelHome');
  await press('More');
  await press('Threads', 'menuitem');
  await see('Car park');
  await shoot('threads');
  await press('Greenhouse, Light nodes state');
  await see('30.27,120.2');
  await shoot('threads-nodes');

  await press('Add light node');
  await shoot('threads-node');
  // The page learns late of what it has written itself, and must not forget it meanwhile.
  await page.evaluate(() => globalThis.simulator?.house?.peers.order({call: 'files', kind: 'late', ms: 60_000}));
  await press('Save');
  await see('Node address 8');
  await press('Turn all on');
  const sta = {pan: 0x1a2b, chn: 7, end: [{adr: 1}, {adr: 2}, {adr: 7}, {adr: 8, lat: 30.26, lng: 120.19, act: 0}]};
  // This reads the simulated network itself, so the late answers ordered above do not hold it up.
  await untilTold(app, 'radio0', {cmd: {dst: 65535, opd: [1]}, sta});
  await page.evaluate(() => globalThis.simulator?.house?.peers.endOrders());
  await press(/^Node address 2,/);
  await press('Delete light node');
  // The three nodes left are compared in order, so address 2 must be gone and 8 must have stayed.
  await untilTold(app, 'radio0', {cmd: {opc: -1}, sta: {...sta, end: [{adr: 1}, {adr: 7}, {adr: 8}]}});

  // Another gateway has settings of its own.
  await press('Back');
  await press('Car park, Gateway history');
  await see('Gateway history: 0');
  await press('Modify attribute');
  await type(app, 'Pan id: 0x', '1a');
  // One above the highest channel, so saving has to be refused with the range; 5 is then accepted.
  await type(app, 'Channel number: ', '41');
  await press('Save');
  await see('Channel range[1~40]');
  await type(app, 'Channel number: ', '5');
  await shoot('threads-radio');
  await press('Save');
  await see('0x1a');
  // The id was typed in hexadecimal: 1a is 1 × 16 + 10 = 26. The empty list matches only a gateway
  // without nodes.
  await untilTold(app, 'radio1', {cmd: {opc: -1}, sta: {pan: 26, chn: 5, end: []}});
});

journey('members of a thread write to each other', dravel, async (app) => {
  const {page, press, see, shoot} = app;
  await openRoute(app, 'TextileThreads');
  await press(/^Greenhouse, peers/);
  await see('Lamp 2 does not answer.');
  await type(app, 'command send', 'lamp 2 on');
  await press('Send');
  await see('lamp 2 on');
  // 150 characters without a space, so there is no gap between words where a line could break.
  const long = 'lamp2'.repeat(30);
  await type(app, 'command send', long);
  await press('Send');
  await see(long);
  expect(await cutTexts(page)).toEqual([]);
  await shoot('threads-chat');

  await page.evaluate(() => globalThis.simulator?.house?.peers.order({call: 'addMessage', kind: 'fails', times: 1}));
  await type(app, 'command send', 'lamp 3 on');
  await press('Send');
  await page.waitForFunction(() => document.querySelector<HTMLInputElement>('input')?.value === 'lamp 3 on');
});

journey('a Dravel phone begins with a mesh of its own, and keeps it', {edition: 'dravel'}, async (app) => {
  await app.see('Group: All');
  await app.restart();
  await app.see('Group: All');
});
