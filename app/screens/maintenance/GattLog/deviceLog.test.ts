import {expect, test, vi} from 'vitest';
import {restart} from '../../../../simulator/building/device';
import {provide} from '../../../platform/backing';
import {startClaiming} from '../../../runtime/claims/testClaims';
import {pass} from '../../../runtime/testPhone';
import {createDeviceLog, type DeviceLogOptions, type DeviceLogState} from './deviceLog';

const LAMP = 'A4:C1:38:00:10:10';

/**
 * `more` comes last in the options, so a test can override any of them. The file contents, uploads
 * and states are returned for checking.
 */
async function openLog(more: Partial<DeviceLogOptions> = {}) {
  const app = await startClaiming();
  const texts = new Map<string, string>();
  const uploaded: string[] = [];
  provide({
    files: {
      write: async (path, text) => void texts.set(path, String(text)),
      // Relies on an earlier `write` to the same path; otherwise the text would begin with
      // "undefined".
      append: async (path, text) => void texts.set(path, `${texts.get(path)}${text}`),
      remove: async (path) => void texts.delete(path),
      readBytes: async (path) => new TextEncoder().encode(texts.get(path)),
    },
    http: async (url) => {
      // Nothing is sent: the address is noted, so that a test can count the uploads, and the
      // answer is a success.
      uploaded.push(url);
      return {status: 200, text: async () => ''} as never;
    },
    share: {text: vi.fn(async () => 'shared' as const)},
  });
  // Holds the whole course and not just the latest state, as one test counts how often the log
  // reports.
  const states: DeviceLogState[] = [];
  const page = createDeviceLog({
    mac: LAMP,
    view: app.context.view,
    actions: app.actions,
    userPhone: 'ann',
    keys: () => ({ossAccesskeyId: 'id', ossAccesskeySecret: 'secret'}),
    changed: (state) => states.push(state),
    ...more,
  });
  const lamp = app.building.device(LAMP);
  return {app, page, texts, uploaded, lamp, states, last: () => states.at(-1)};
}

test('a lamp prints for as long as its log is open, and what it has printed is in the file', async () => {
  const {app, page, texts, lamp, last} = await openLog();
  await pass(20_000);
  const lines = last()?.gattLogs ?? [];
  expect(lines.length).toBeGreaterThan(5);
  // The first entry of the map is the path and text of the log file. The defaults make a missing
  // file fail the expectations instead of the unpacking.
  const [[path = '', text] = []] = texts;
  // The name holds the address without its colons, followed by the time.
  expect(path).toMatch(/\/A4C138001010-[\dT.-]+Z\.log\.txt$/);
  // Heading and lines are compared as a whole. They are joined without a separator, as the strings
  // bring their own line ends.
  expect(text).toBe(`User ann uploaded log:\n\n${lines.map(({time, string}) => `${time}: ${string}`).join('')}`);
  expect([lamp.isPrinting, app.device().meshConfiging]).toEqual([true, true]);
  // Not awaited; the two seconds that follow give the closing its time.
  void page.close();
  await pass(2000);
  // Closing stops the printing, frees the radio and removes the file.
  expect([lamp.isPrinting, app.device().meshConfiging, texts.size]).toEqual([false, false, 0]);
});

test('a busy lamp is shown some times a second, and goes on after a restart; no line is missing', async () => {
  const {app, page, texts, lamp, states, last} = await openLog();
  lamp.printRate = 50;
  await pass(10_000);
  // Taken after ten seconds, so that connecting and the first lines do not distort the counts
  // below.
  const [before, lines = 0] = [states.length, last()?.gattLogs.length];
  await pass(10_000);
  // 50 lines a second for 10 seconds make 500, with none lost or doubled.
  expect(last()?.gattLogs.length).toBe(lines + 500);
  // At most 100 reports in 10 seconds, so 10 a second for 50 lines: several lines share one
  // report.
  expect(states.length - before).toBeLessThanOrEqual(100);
  restart(lamp);
  app.building.touch();
  await pass(15_000);
  // 500 of the 600 came before the restart. More than 100 have to follow it, which is a little
  // over 2 seconds of printing and leaves the rest of the 15 for connecting again.
  expect(last()?.gattLogs.length).toBeGreaterThan(lines + 600);
  // With the lamp silent, another second lets the last lines reach the file before it is compared.
  lamp.printRate = 0;
  await pass(1000);
  const strings = last()?.gattLogs.map(({string}) => string) ?? [];
  expect([...texts.values()][0].match(/\[\d+\].*\n/g)).toEqual(strings);
  void page.close();
  await pass(2000);
});

test('a key that a lamp prints byte by byte does not get into the file', async () => {
  const {page, texts, lamp} = await openLog();
  // Sixteen times the same byte, which makes any remainder easy to find in the text.
  lamp.printedKey = '5c'.repeat(16);
  await pass(20_000);
  const [text] = [...texts.values()];
  // Bytes printed one by one may each get a time in front. Without the times, neighbouring pieces
  // of the key would stand together and be found.
  const printed = text.replace(/\d{4}-[\dT:.-]+Z: /g, '');
  expect(printed).toMatch(/level \d+ %\n\*\*\*\n/);
  expect(printed).not.toContain('5c5c');
  void page.close();
  await pass(2000);
});

test('the file goes to the log storage once, however often that is asked for', async () => {
  const {page, uploaded, last} = await openLog();
  await pass(20_000);
  // Both calls come before any time passes, so the second meets a share that is still going on.
  void page.share();
  void page.share();
  await pass(1000);
  expect([uploaded.length, last()?.sharing]).toEqual([1, false]);
  void page.close();
  await pass(2000);
});

test.each([
  ['takes no connection', {kind: 'refused', of: 'connect'} as const, {hasFailed: true}],
  ['is without power', undefined, {mode: 'scanError'}],
])('a lamp that %s is given up, and the radio is free afterwards', async (_, fault, end) => {
  const {app, page, last} = await openLog();
  // A refused connection keeps the lamp visible to the scan, while one without power is not found
  // at all; hence the different ends.
  if (fault) app.building.order({...fault, mac: LAMP});
  else app.building.change(LAMP, {isPowered: false});
  await pass(30_000);
  expect(last()).toMatchObject(end);
  void page.close();
  // No time has to pass here, just the work that is already waiting.
  await pass(0);
  expect(app.device().meshConfiging).toBe(false);
});

test('by hand, the user connects and disconnects, and the lines of both times stay', async () => {
  const {page, lamp, last} = await openLog({isByHand: true});
  await pass(15_000);
  // After 15 seconds the lamp has been found but not connected, since by hand nothing happens
  // unasked.
  expect(last()?.connectedId).toBe('');
  page.toggleSelected(last()?.peripherals[0]?.id ?? '');
  // The same call connects and disconnects, depending on the present state.
  page.startStopLog();
  await pass(5000);
  const before = last()?.gattLogs.length ?? 0;
  expect([before > 0, lamp.isPrinting]).toEqual([true, true]);
  page.startStopLog();
  await pass(2000);
  expect([last()?.connectedId, lamp.isPrinting]).toEqual(['', false]);
  page.startStopLog();
  await pass(5000);
  // The count goes on from `before`, so the second connection adds to the lines of the first.
  expect(last()?.gattLogs.length).toBeGreaterThan(before);
  void page.close();
  await pass(2000);
});
