/*
 * Drives the app's home through areas, groups and single lights against a simulated building and
 * cloud, and checks both what the page shows and how the lamps shine. No journey passes a cloud,
 * so each has its own server and browser context and can run beside the others; they share only
 * the account, which they just read. To see what shows before an answer has come, a journey holds
 * requests back first, then logs in or restarts, and releases them at a chosen point.
 */
import {expect} from 'vitest';
import {site} from '../simulator/building/site';
import {type App, journey} from './app';
import {controlsOf, enterLogin, macsOf, openHome, untilShines} from './home';

const {account} = site();

journey(
  'an area is switched, dimmed and opened, and is there again after a restart',
  {scenario: 'site'},
  async (app) => {
    const {page, press, see, shoot} = app;
    await openHome(app, 'Area', account);
    const {tap, slide, untilShown} = controlsOf(app, 'Ground floor');
    const [one, four] = macsOf(app, ['Entrance 1', 'Café 4']);
    await tap();
    await untilShines(app, {[one]: [100], [four]: [100, 100, 100]});
    await slide(40);
    await untilShines(app, {[one]: [40], [four]: [40, 40, 40]});
    await untilShown(true, 40);
    await shoot('areas');

    await press('Ground floor');
    await see('Showroom');
    await page.getByRole('textbox', {name: 'Please enter group name'}).last().fill('CAF');
    // The locator takes only visible matches, so this ends as soon as no "Showroom" can be seen,
    // even if its element stays in the page.
    await page.getByText('Showroom').filter({visible: true}).waitFor({state: 'detached'});
    await shoot('area-groups');

    // Held back before the restart, so that the new start cannot get its list of areas from the
    // server. The row awaited next has to come from what is stored.
    const release = await holdBack(app, /area.list/);
    await app.restart();
    await controlsOf(app, 'Ground floor').toggle.waitFor();
    release();
    await untilShown(true, 40);
    await press('Group', 'tab');
    await controlsOf(app, 'Entrance').untilShown(true, 40);
  },
);

journey('the home shows what is stored while the server is silent', {scenario: 'site'}, async (app) => {
  const {cloud, press, see, restart, shoot} = app;
  await openHome(app, 'Group', account);
  await see('Showroom');
  // Ordered only after the login and the first sight of the groups, which need a server that
  // answers and leave something stored to show.
  cloud.order({answer: 'silent'});
  await restart();
  await see('Ground floor');
  await press('Group', 'tab');
  await see('Showroom');
  // The fetch is still open here, so the rows seen above cannot be its result.
  await app.page.getByRole('progressbar', {name: 'Fetching data from server…'}).waitFor();
  await shoot('home-stored');
  await press('Showroom');
  await see('Showroom 10');
  await press('Back');
  await press('Single', 'tab');
  await see('Entrance 1');
});

journey(
  'a network made without a server is uploaded after the login, and obeys the phone as before',
  // The server has its own group of all lights, and refuses another.
  {scenario: 'furnished', expectedErrors: /status of 400/},
  async (app) => {
    const {cloud, press, see, shoot} = app;
    const {email, password} = account;
    await see('Corridor');
    await press('Set', 'tab');
    await press('Login again');
    // This has to stand before the login, which starts the upload: one answer about an added lamp
    // then comes a second late.
    cloud.order({endpoint: 'networkAddNodeRequest', answer: 'late', ms: 1000, times: 1});
    await openHome(app, 'Area', {email, password});
    await see('First floor');

    const {networks, nodes, groups} = cloud.state;
    const office = networks.filter(({name}) => name === 'Office');
    // A network uploaded twice would give two of this name. The check also makes office[0] below
    // certain to exist.
    expect(office).toHaveLength(1);
    const lights = nodes.filter(({networkId, type}) => networkId === office[0].id && type === 'light');
    expect(lights).toHaveLength(6);
    const corridor = groups.filter(({name}) => name === 'Corridor');
    // One inner list means one group of this name in all networks of the server, holding just the
    // lights at address 3 of the uploaded one.
    expect(corridor.map(({lightIds}) => lightIds)).toEqual([
      lights.filter(({address}) => address === 3).map(({id}) => id),
    ]);

    await press('Set', 'tab');
    await app.page.getByRole('button', {name: /^(Login again|Logout)$/}).click();
    await press('Serverless mode');
    await press('Confirm');
    // The phone is still in the network of the account.
    await press('Device', 'tab');
    await app.page.getByRole('button', {name: /^Switch mesh/}).click();
    await press(/^Office/, 'menuitem');
    await press('Dimming', 'tab');
    await press('Group', 'tab');
    await app.page.getByRole('textbox', {name: 'Please enter group name'}).fill('corridor');
    await controlsOf(app, 'Corridor').isReady();
    await controlsOf(app, 'Corridor').tap();
    await untilShines(app, {'A4:C1:38:00:10:03': [100, 100, 100]});
    await shoot('uploaded-local');
  },
);

/** What the page asks for there waits until the returned function is called. */
async function holdBack({page}: App, address: RegExp) {
  // The promise runs its function at once, so this placeholder is already replaced by the real
  // resolver when the route is set.
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  // Awaited, so that the route is in place before the caller goes on to cause the request.
  await page.route(address, async (route) => {
    // Every matching request waits for the same promise. Once it is resolved it stays so, and
    // later requests pass without delay.
    await released;
    await route.continue();
  });
  return release;
}

journey('a login shows the networks before anything else has loaded', {scenario: 'site'}, async (app) => {
  const release = await holdBack(app, /controllers-/);
  // The page had already loaded before the hold was set; only a new start asks for everything
  // under it.
  await app.restart();
  await openHome(app, 'Group', account);
  await controlsOf(app, 'Entrance').toggle.waitFor();
  release();
});

journey(
  'groups of a new phone can be used while the server still tells of lamps and areas, and stay on view',
  {scenario: 'site', size: 'small'},
  async (app) => {
    const {page, press, see, shoot} = app;
    // Two separate holds, because the areas are let go first while the lamps stay unread until the
    // page of single lights has been looked at.
    const [releaseLamps, releaseAreas] = [await holdBack(app, /network.detail/), await holdBack(app, /area.list/)];
    await enterLogin(app, account);
    const {isReady, tap, untilShown} = controlsOf(app, 'Entrance');
    await isReady();
    // Time to see them, and to reach for one.
    await page.waitForTimeout(1500);
    releaseAreas();
    await page.getByRole('tab', {name: 'Area', exact: true}).waitFor();
    // The new tab must not take the selection away from the groups in use.
    expect(await page.getByRole('tab', {name: 'Group', exact: true}).getAttribute('aria-selected')).toBe('true');
    await tap();
    const [lamp] = macsOf(app, ['Entrance 1']);
    await untilShines(app, {[lamp]: [100]});
    await untilShown(true, 100);
    // A handle keeps this very element, while a locator would also find a new one put in its
    // place.
    const card = await page.getByText('Entrance', {exact: true}).first().elementHandle();
    await press('Single', 'tab');
    await see('Fetching data from server…');
    await shoot('areas-unread');
    releaseLamps();
    await see('Entrance 1');
    await press('Group', 'tab');
    await untilShown(true, 100);
    // A new one in its place would take an open dialog along.
    expect(await card?.evaluate((element) => element.isConnected)).toBe(true);
  },
);

journey('the title under a finger stays there when the page of areas comes', {scenario: 'site'}, async (app) => {
  const {page} = app;
  const release = await holdBack(app, /area.list/);
  await openHome(app, 'Group', account);
  const single = page.getByRole('tab', {name: 'Single', exact: true});
  await single.hover();
  // Pressed before the areas come and lifted after, without moving: had the new tab pushed the
  // titles along, the finger would lift over another one.
  await page.mouse.down();
  // Listening starts before the release, or a quick answer could be missed.
  const answer = page.waitForResponse(/area.list/);
  release();
  await (await answer).finished();
  // Time for the page to show what has come.
  await page.waitForTimeout(300);
  await page.mouse.up();
  // Makes sure that the areas did come; otherwise the check below would prove nothing.
  await page.getByRole('tab', {name: 'Area', exact: true}).waitFor();
  expect(await single.getAttribute('aria-selected')).toBe('true');
});
