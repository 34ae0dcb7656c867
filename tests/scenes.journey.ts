/*
 * Drives the pages for light strings through groups, colours, effects, scenes, cascades and
 * timers, and checks the outcome on the simulated strings. Most journeys open a page by its route,
 * which loads the app anew once everything is stored, and bring the third string into reach. They
 * then press what a user would press and wait until the state in the simulator matches. The steps
 * within a journey build on each other: a group made early is lit, given a scene and called up
 * again later.
 */
import type {Page} from 'playwright-core';
import {type App, journey} from './app';
import {until} from './home';
import {openRoute} from './routes';

const start = {edition: 'orvik', scenario: 'strings'};

/** Opens a page of its own, with all three strings in reach. */
async function open(app: App, route: string) {
  // Loading the page anew sets the third string back, so the reach is changed after the route is
  // open and again at each call.
  await openRoute(app, route, 1);
  await app.page.evaluate(() => globalThis.simulator?.building.change(3, {isInReach: true}));
}

/** Runs in the page: what each string shows, or nothing where it is off. */
const isShown = (expected: string[]) =>
  expected.every((color, i) => {
    // Addresses count from 1, so the first expected look belongs to device 1.
    const {isOn} = globalThis.simulator?.building.device(i + 1) ?? {};
    // Equal colours fall together: a string that is blue all over gives "0,0,255", while one of
    // two colours gives both and matches no single colour.
    const shown = isOn ? [...new Set(globalThis.simulator?.looks(i + 1))].join(' ') : '';
    return shown === color;
  });

const waitForLooks = (page: Page, ...expected: string[]) => page.waitForFunction(isShown, expected);

const BLUE = '0,0,255';

journey(
  'a group of strings is deleted in the settings once the user has said so',
  {...start, stack: 'chip'},
  async (app) => {
    const {page, press, see} = app;
    await press('Setting');
    await press('Group', 'tab');
    // The locator is looked up anew at each use, so the wait for "detached" below ends only when
    // no button of this name is left.
    const group = page.getByRole('button', {name: 'Balcony', exact: true}).last();
    // A long press opens what can be done to it.
    await group.click({delay: 900});
    await press('Delete group');
    await see('Remove devices from group then delete group');
    await press('Confirm');
    await group.waitFor({state: 'detached'});
    // Each string makes pictures of its own again.
    await page.waitForFunction(() => [1, 2].every((a) => !globalThis.simulator?.building.device(a).string?.cascade));
  },
);

journey('three strings make a group, which gets a colour, an effect and a scene', start, async (app) => {
  const {page, press, see, shoot} = app;
  await open(app, 'Groups');
  // The second deletion starts only after the button of the first group is gone, so that the
  // presses do not meet a page still changing.
  for (const group of ['Trees', 'Balcony']) {
    await press(group);
    await press('Delete group');
    await press('Confirm');
    await page.getByRole('button', {name: group, exact: true}).waitFor({state: 'detached'});
  }
  await press('Add');
  await press('Add devices');
  await press('Select all', 'checkbox');
  await shoot('scenes-add');
  await press('Add');
  await see('Add successfully');
  await page.getByRole('textbox', {name: 'Group name'}).fill('Garden party');
  await shoot('scenes-group');
  await press('Back');
  await see('Garden party');
  await shoot('scenes-groups');

  // The new group has to come out of the store here, as opening a route waits for the writes and
  // then loads the page again.
  await open(app, 'Home');
  // Without "Offline" behind its name.
  await page.getByRole('button', {name: /50:03, Online$/}).waitFor();
  await press('Garden party');
  await press('颜色');
  const plane = page.getByRole('slider', {name: 'Color'});
  // 36 steps to the right lead from where the plane begins to pure blue.
  for (const _ of Array(36)) await plane.press('ArrowRight');
  await waitForLooks(page, BLUE, BLUE, BLUE);
  await shoot('scenes-colour');
  await press('Cancel');
  await press('模式');
  await press('闪烁');
  // Checked by the number of the scene in each string, since the look of an effect changes while
  // it runs.
  await page.waitForFunction(() =>
    [1, 2, 3].every((a) => globalThis.simulator?.building.device(a).string?.scene === 1),
  );
  await press('OFF');
  await waitForLooks(page, '', '', '');

  await press('Setting');
  await press('Scene', 'tab');
  await press('Garden party');
  await press('Add scene');
  await page.getByRole('textbox', {name: 'Mode name'}).fill('Evening');
  await press('Save');
  await press('Evening');
  // Left out and taken in again, a string is still under the finger.
  const {x = 0, y = 0} = (await page.getByRole('button', {name: /50:03$/, pressed: true}).boundingBox()) ?? {};
  // The first click leaves the string out, so 2 remain pressed; the second takes it in again,
  // which makes 3.
  for (const areChosen of [2, 3]) {
    // Clicks the place measured before the loop. The locator asks for a pressed button and would
    // no longer find this one after the first click.
    await page.mouse.click(x + 20, y + 20);
    await until(() => page.getByRole('button', {name: /50:0\d$/, pressed: true}).count(), areChosen);
    await page.waitForTimeout(500);
  }
  await press('Brightness −');
  await see('99.00%');
  await shoot('scenes-tab');
  await press('Back');
  await press('Garden party');
  await press('Evening');
  await page.waitForFunction(() =>
    [1, 2, 3].every((a) => {
      const {isOn, string} = globalThis.simulator?.building.device(a) ?? {};
      // 99 of 100, as eyes see it
      return isOn && string?.brightness === 248;
    }),
  );
  await shoot('scenes-home');
});

journey('a scene has a name, and each of its strings a brightness of its own', start, async (app) => {
  const {page, press, see, shoot} = app;
  await open(app, 'HalvaneScene');
  await press('Add scene');
  await press('Add');
  await see('Added');
  const name = page.getByRole('textbox', {name: 'Scene name'});
  // The proposed name must be there before the field is filled, or it could arrive late and
  // replace "Tea".
  await until(() => name.inputValue(), 'Scene 4');
  await name.fill('Tea');
  await page.getByRole('checkbox').first().click();
  await press('Brightness −');
  await see('99%');
  await shoot('scenes-scene');
  await press('Delete scene');
  await press('Delete');
  await see('Deleted');
  await until(() => name.inputValue(), 'Scene 0');
});

/** Runs in the page. */
function hangBelowEachOther() {
  // Without a cascade the place is undefined. Two missing nodeX would count as equal, so the
  // height of 40 is what keeps strings that were never arranged from passing.
  const places = [1, 2].map((address) => globalThis.simulator?.building.device(address).string?.cascade);
  return places[0]?.groupHeight === 40 && places[0]?.nodeX === places[1]?.nodeX;
}

journey('strings that hang together are dragged to where they are', start, async (app) => {
  const {page, press, shoot} = app;
  await open(app, 'Groups');
  await press('Balcony');
  const first = page.getByRole('button', {name: /@1$/});
  // What has just opened takes no touches for a moment.
  await first.hover();
  const {x = 0, y = 0} = (await first.boundingBox()) ?? {};
  // The button is taken 30 px inside its corner and let go 2 px further right and 70 px lower.
  // Going there in small steps gives the page the moves of a real drag.
  await page.mouse.move(x + 30, y + 30);
  await page.mouse.down();
  await page.mouse.move(x + 40, y + 80, {steps: 4});
  await shoot('scenes-drag');
  await page.mouse.move(x + 32, y + 100, {steps: 4});
  await page.mouse.up();
  // The phone may still be looking for them.
  while (!(await page.evaluate(hangBelowEachOther))) {
    // Saving is repeated about every second until both simulated strings have taken their places,
    // so an attempt that comes too early does no harm.
    await press('Save');
    await page.waitForTimeout(1000);
  }
  await shoot('scenes-cascade');
});

journey('strings switch on by themselves in the minute that was chosen', start, async (app) => {
  const {page, press, see, shoot} = app;
  // Has to come before the page is opened, so that the app and the simulated strings in it start
  // with this clock, one minute before the proposed 8:30.
  await page.clock.install({time: new Date(2027, 0, 15, 8, 29, 0)});
  await open(app, 'Timing');
  // The strings have been given the time of the phone.
  await page.waitForFunction(() => globalThis.simulator?.building.device(1).clockAhead !== undefined);
  await press('Timing switch', 'switch');
  await press('Turn on time, 8:30');
  // One step down turns 30 into 31, so the strings are due at 8:31.
  await page.getByRole('slider', {name: 'Minute'}).press('ArrowDown');
  await see('31');
  await shoot('scenes-time');
  await press('Confirm');
  await press('Save');
  await see('Timing set success');
  await shoot('scenes-alarm');
  // From 8:29 or a little later, three minutes lead past 8:31, and the timers on the way fire
  // without a real wait.
  await page.clock.runFor(3 * 60_000);
  await page.waitForFunction(() => [1, 2, 3].every((a) => globalThis.simulator?.building.device(a).isOn));
});
