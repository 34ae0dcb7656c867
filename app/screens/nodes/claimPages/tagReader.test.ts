/*
 * Holds simulated tags to the phone while pages with a tag reader open and close. A claim takes
 * time after its tag was held, so the tests let two seconds pass before they look at the outcome.
 * What counts is that closing a page neither breaks a claim nor blocks the next page, and that the
 * driver learns of new members.
 */
import {expect, test, vi} from 'vitest';
import {createTag} from '../../../../simulator/building/tag';
import {type Claiming, expectAllKnown, startClaiming} from '../../../runtime/claims/testClaims';
import {pass} from '../../../runtime/testPhone';
import {openTagReader} from './tagReader';

const LAMP = 'A4:C1:38:00:10:10';
const OTHER = 'A4:C1:38:00:10:11';

function openPage({context}: Claiming) {
  const ended = vi.fn();
  return {ended, ...openTagReader({...context, prompt: '', tell: vi.fn(), ready: vi.fn(), ended})};
}

const hold = async ({nfc, building}: Claiming, mac: string) =>
  nfc.hold(await createTag(building, building.device(mac)));

test('a claim that has begun ends well although its page is closed, and leaves the reader to the next page', async () => {
  const app = await startClaiming();
  const first = openPage(app);
  await hold(app, LAMP);
  // Not awaited yet: the next page has to open while the claim of the first is still under way.
  const closed = first.close();
  const next = openPage(app);
  await pass(2000);
  await closed;
  expectAllKnown(app);
  expect(first.ended).not.toHaveBeenCalled();
  await hold(app, OTHER);
  await pass(2000);
  expect(next.ended).toHaveBeenCalledWith(expect.objectContaining({isNextWelcome: true}));
  expectAllKnown(app);
});

test('the driver gets the mesh anew when devices have joined, and is left alone otherwise', async () => {
  const app = await startClaiming();
  const driver = app.context.view().device.meshModule;
  if (!driver?.replaceMeshSetting) throw new Error('The driver takes no mesh.');
  const replaced = vi.spyOn(driver, 'replaceMeshSetting');
  await openPage(app).close();
  expect(replaced).not.toHaveBeenCalled();

  const page = openPage(app);
  for (const mac of [LAMP, OTHER]) {
    await hold(app, mac);
    await pass(2000);
  }
  await page.close();
  // Two lamps have joined, yet the mesh is handed over once, not once for each lamp.
  expect(replaced).toHaveBeenCalledTimes(1);
  expect(driver.devices?.map(({macAddress}) => macAddress)).toEqual(expect.arrayContaining([LAMP, OTHER]));
});
