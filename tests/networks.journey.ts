/*
 * Plays the life of networks: making, choosing, locking and deleting them, adding gateways, and
 * what happens when the server is slow, silent or has forgotten the login. Most journeys log in,
 * act on the page, and then compare it with the state of the simulated cloud or of the simulated
 * devices. Answers of the server are bent with `cloud.order`, which has to come before the step
 * that sends the request, and put right with `cloud.endOrders`.
 */
import {expect} from 'vitest';
import {bigSite, site} from '../simulator/building/site';
import type {Simulator} from '../simulator/install';
import {type App, journey} from './app';
import {cutTexts} from './cutTexts';
import {onPage} from './hearing';
import {enterLogin, until} from './home';
import {openRoute} from './routes';

const {account} = site();

/**
 * Does not wait for a network to appear, because the journey with two accounts calls this while
 * the list is late or refused.
 */
async function logInAs(app: App, owner: typeof account) {
  await enterLogin(app, owner);
  await app.press('Device', 'tab');
}

/**
 * Returns once the button for switching networks is there, which `switchTo` needs.
 */
async function logIn(app: App) {
  await logInAs(app, account);
  await app.page.getByRole('button', {name: /^Switch mesh, /}).waitFor();
}

/**
 * Matches a name such as "Cellar 0, Device", whatever the number is. The name goes into the
 * pattern as it stands, so it must not hold characters with a meaning there.
 */
const rowOf = ({page}: App, name: string) => page.getByRole('button', {name: new RegExp(`^${name} \\d+, Device`)});

/** Draws the row aside and presses what comes out. */
async function drawAside(app: App, name: string, action: RegExp) {
  const {page} = app;
  // Hovering scrolls the row into view first; the box measured next is then within reach of the
  // mouse.
  await rowOf(app, name).hover();
  const box = await rowOf(app, name).boundingBox();
  if (!box) throw new Error(`${name} cannot be seen.`);
  const y = box.y + box.height / 2;
  await page.mouse.move(box.x + box.width - 20, y);
  await page.mouse.down();
  // Twelve small moves instead of one jump, so that the page sees a drag. In a row that ends at x
  // = 360 the pointer goes from 340 to 220.
  for (let way = 10; way <= 120; way += 10) await page.mouse.move(box.x + box.width - 20 - way, y);
  await page.mouse.up();
  await page.getByRole('button', {name: action}).click();
}

journey('networks are managed on a page of their own', {scenario: 'site'}, async (app) => {
  const {page, press, see, shoot, cloud} = app;
  await logIn(app);
  await openRoute(app, 'MeshNetworks', 3);
  await rowOf(app, 'Ground floor').waitFor();
  await shoot('networks');
  await press('Add');
  const field = page.getByRole('textbox', {name: 'Name', exact: true});
  await field.click();
  await field.fill('Cellar');
  await press('SAVE');
  // Both conditions must hold for the same element: the new network is listed and is also the
  // current one.
  await rowOf(app, 'Cellar').and(page.locator('[aria-current]')).waitFor();
  await shoot('networks-new');
  await drawAside(app, 'Cellar', /^Delete mesh, Cellar/);
  await press('Confirm');
  await rowOf(app, 'Cellar').waitFor({state: 'hidden'});
  // The row can vanish before the server has carried out the deletion, so the cloud is asked
  // separately.
  await until(() => cloud.state.networks.some(({name}) => name === 'Cellar'), false);

  await rowOf(app, 'Ground floor').click();
  await rowOf(app, 'Ground floor').and(page.locator('[aria-current]')).waitFor();
  const gateway = page.getByRole('button', {name: /^Delete, (?:..:){5}/});
  // An address is six pairs and five colons, 17 characters at the end of the label. It is read
  // before the click, as the button disappears with the gateway.
  const mac = (await gateway.getAttribute('aria-label'))?.slice(-17);
  await gateway.click();
  await press('Confirm');
  await see('Success');
  await gateway.waitFor({state: 'hidden'});
  await until(() => cloud.state.nodes.some(({macAddress}) => macAddress === mac), false);
});

journey('no device joins the old network while a new one is being made', {scenario: 'fresh'}, async (app) => {
  const {page, press, see, cloud} = app;
  await logIn(app);
  await press('More');
  await press('Add mesh', 'menuitem');
  // Ordered before saving, so that the network is still being made when the claim is pressed.
  cloud.order({answer: 'late', ms: 3000});
  await press('SAVE');
  await press('Claim device');
  await see('Adding, please wait');
  // `count` does not wait. The message seen before it shows that the press has been answered, and
  // only then does a missing dialog mean something.
  expect(await page.getByRole('dialog', {name: 'Claim device'}).count()).toBe(0);
  cloud.endOrders();
  await page.getByRole('button', {name: /^Switch mesh, Mesh\d+/}).waitFor();
  await page.getByRole('button', {name: 'Claim device', exact: true}).last().click();
  await page.getByRole('dialog', {name: 'Claim device'}).waitFor();
});

journey(
  'networks of an account are locked without it',
  {scenario: 'gatewayOffline', size: 'small', locale: 'ru-RU'},
  async (app) => {
    const {page, shoot} = app;
    await openRoute(app, 'MeshNetworks');
    const lock = page.getByRole('switch', {name: /Office$/});
    await lock.click();
    // The state is part of the query: the wait ends only with the switch off after the click.
    await page.getByRole('switch', {name: /Office$/, checked: false}).waitFor();
    await shoot('networks-ru');
    expect(await cutTexts(page)).toEqual([]);
  },
);

const showCode = ({page}: App, mac?: string) => page.evaluate((shown) => globalThis.simulator?.showCode(shown), mac);

journey('a network is made for a gateway by its serial number', {scenario: 'fresh', size: 'small'}, async (app) => {
  const {page, press, see, shoot} = app;
  // The same address as in the code shown below, but without colons: the scan has to bring it into
  // this form.
  const serial = 'A4C13800200A';
  await press('Serverless mode');
  await press('Confirm');
  await see('Device');
  await openRoute(app, 'GatewaySn');
  // Pressed before a number was scanned, so it has to be refused.
  await press('Add SN');
  await see('Invalid SN');
  await showCode(app, 'A4:C1:38:00:20:0A');
  await press('Scan QRCode to get SN');
  // What stands in an input is a property and not text of the page, so a search for text would not
  // find it.
  await page.waitForFunction(
    (text) => [...document.querySelectorAll('input')].some(({value}) => value === text),
    serial,
  );
  await shoot('serial');
  await press('Add SN');
  await press('Confirm');
  await see('Mesh setting updated');
  await openRoute(app, 'GatewaySns', 1);
  await rowOf(app, 'mesh1').and(page.locator('[aria-current]')).waitFor();
  await openRoute(app, 'GatewaySn');
  await press('Add SN');
  // The number already has its network from the steps above, so the same number is turned down
  // this time.
  await see('Gateway SN has already existed!');
});

journey('a gateway joins by the code that is printed on it', {scenario: 'fresh'}, async (app) => {
  const {page, press, see, shoot, cloud} = app;
  const gateway = 'A4:C1:38:00:20:0A';
  await logIn(app);
  await press('More');
  await press('Add mesh', 'menuitem');
  await press('SAVE');
  await see('Claim device');
  await openRoute(app, 'GatewaySnAndClaim', 1);
  await see('Please scan QRCode on gateway');
  // It has just got its power.
  await page.evaluate((mac) => globalThis.simulator?.building.startBeacon(mac), gateway);
  await showCode(app, gateway);
  await page.getByRole('checkbox', {name: /BLE-GATEWAY/}).click();
  await press('Add');
  await shoot('gateway-joins');
  await see(/^Gateway added successfully/);
  await press('Cancel');
  const {address} = cloud.state.nodes.find(({macAddress}) => macAddress === gateway) ?? {};
  const joined = await page.evaluate((mac) => globalThis.simulator?.building.device(mac).membership?.address, gateway);
  // The second entry keeps two missing addresses from passing as equal: with both undefined the
  // left side is [undefined, undefined], and the right side still wants true. An address of 0
  // fails as well.
  expect([joined, joined && joined > 0]).toEqual([address, true]);
});

journey('devices and groups of a mesh are set up on one page', {scenario: 'furnished'}, async (app) => {
  const {page, press, shoot} = app;
  await openRoute(app, 'MeshSetting', 1);
  await page.getByText(onPage('A4:C1:38:00:10:04')).first().waitFor();
  await shoot('setting-devices');
  await press('Group', 'tab');
  await press('Add');
  await page.getByRole('textbox', {name: 'Group name'}).fill('Terrace');
  await press('room');
  await shoot('setting-group-new');
  await press('Save');
  // The new group must be the chosen one without another press.
  await page.getByRole('button', {name: 'Terrace', pressed: true}).waitFor();
  await press('Corridor');
  await press('Group member, 1', 'tab');
  await press(/^My device, /, 'tab');
  await page
    .getByRole('checkbox', {name: /A4:C1:38:00:10:04/})
    .last()
    .click();
  await press('Add to group');
  // The number in the name of the tab has gone from 1 to 2, which tells that the device was taken
  // into the group.
  await press('Group member, 2', 'tab');
  await shoot('setting-group');
  await openRoute(app, 'MeshTest', 1);
  await press('Test');
  await shoot('mesh-test');
});

/** Chooses another network in the head of the page. */
async function switchTo({page, press}: App, name: string) {
  await page.getByRole('button', {name: /^Switch mesh, /}).click();
  await press(name, 'menuitem');
  // Waits only for the head of the page. The devices may come later, so callers wait for one of
  // them with `isListed`.
  await page.getByRole('button', {name: `Switch mesh, ${name}`, exact: true}).waitFor();
}

/**
 * Gives a locator and not an answer: callers either wait for it or count it.
 */
const isListed = ({page}: App, device: string) => page.getByText(device, {exact: true}).first();

journey(
  'what is done is done in the network on the page, however slow the server is',
  {scenario: 'site'},
  async (app) => {
    const {press, see, shoot, cloud} = app;
    await logIn(app);
    await switchTo(app, 'Ground floor');
    await isListed(app, 'Air').waitFor();

    // Ordered only after the ground floor has been read, so that the single late answer falls to
    // the first floor.
    cloud.order({endpoint: 'networkDetailRequest', answer: 'late', ms: 8000, times: 1});
    await switchTo(app, 'First floor');
    await see('Fetching data from server…');
    await shoot('networks-coming');
    // A device of the network just left must not stand under the name of the new one, where a
    // press would mean the wrong network.
    expect(await isListed(app, 'Air').count()).toBe(0);
    // Claiming and deleting are both refused as long as the content is unknown, and the page says
    // why.
    await press('Claim device');
    await see('The phone does not know yet what is in this network');
    await press('More');
    await press('Delete mesh', 'menuitem');
    await see('The phone does not know yet what is in this network');
    await isListed(app, 'Office 1').waitFor();

    // Has no `times`, so it holds for both networks below, until `endOrders`.
    cloud.order({endpoint: 'networkDetailRequest', answer: 'silent'});
    await switchTo(app, 'Ground floor');
    // The server is silent, so this device can only come from what the phone has kept of the
    // earlier visit. The annex was not opened before and has nothing to fall back on.
    await isListed(app, 'Air').waitFor();
    await switchTo(app, 'Annex');
    await see('Network link error');
    await shoot('networks-unread');
    cloud.endOrders();
    // Nothing is pressed in between: the page has to ask again by itself.
    await isListed(app, 'Workshop 1').waitFor();
  },
);

journey('what was set up without a server is found again after a login', {scenario: 'site'}, async (app) => {
  const {page, press, see, shoot, cloud} = app;
  // Another phone has set it up and uploaded it.
  cloud.state.networks = cloud.state.networks.filter(({name}) => name === 'Annex');
  // Marks the one network that is left as set up without a server, which is why the account names
  // it in a message.
  cloud.state.networks[0].createType = 'offlineCreated';
  // Logs in, sees the message and leaves for the mode without a server. `untilRead` holds back the
  // leaving until the content has arrived; without it the phone leaves at once.
  const goThere = async (untilRead?: Promise<unknown>) => {
    await enterLogin(app, account);
    await see(/^Annex: Set up without a server/);
    await untilRead;
    await shoot('networks-hidden');
    await press('Set', 'tab');
    await press('Login again');
    await press('Serverless mode');
    await press('Confirm');
    await press('Device', 'tab');
  };
  // Whoever leaves before it was read cannot ask for it any more.
  cloud.order({endpoint: 'networkDetailRequest', answer: 'silent', times: 1});
  await goThere();
  await see('The phone does not know yet what is in this network');
  await shoot('networks-needs-login');
  await press('Login');
  // The argument is evaluated before `goThere` starts, so the listener is in place before the
  // login causes the request. Started later, it could miss the answer.
  await goThere(page.waitForResponse(/network\/detail/));
  await isListed(app, 'Workshop 1').waitFor();
  await shoot('networks-private');
});

// The errors named here are provoked by the journey itself, through forgotten logins and a wrong
// password.
journey(
  'an expired login is renewed on the page',
  {scenario: 'site', size: 'small', expectedErrors: /status of 40[03]|WebSocket/},
  async (app) => {
    const {page, press, see, shoot, cloud} = app;
    await logIn(app);
    await switchTo(app, 'First floor');
    await isListed(app, 'Staircase 4').waitFor();
    // Only the server forgets the login. The phone still holds its own and learns of the loss with
    // its next request.
    const expire = () => {
      cloud.state.logins = {};
    };
    const logInWith = async (password: string) => {
      await page.getByRole('textbox', {name: 'Password'}).fill(password);
      // Searched within the dialog, because the page has a button of the same name, which is
      // pressed above to open it.
      await page.getByRole('dialog').getByRole('button', {name: 'Login', exact: true}).click();
    };
    expire();
    await app.restart();
    await page.getByRole('textbox', {name: 'Password'}).waitFor();
    await shoot('login-expired');
    await press('Cancel');
    await shoot('login-expired-home');
    await press('Login');
    await logInWith('wrong');
    // The dialog stays open after a wrong password, and the right one is filled into the same
    // field.
    await see('Phone number or Password incorrect');
    await logInWith(account.password);
    await page.getByRole('dialog').waitFor({state: 'detached'});
    await press('Device', 'tab');
    // The network chosen before the login expired must still be the chosen one.
    await page.getByRole('button', {name: 'Switch mesh, First floor', exact: true}).waitFor();
    await switchTo(app, 'Annex');
    await isListed(app, 'Storeroom 4').waitFor();

    // This time without a restart: the loss shows while the app is in use, at the change of
    // network.
    expire();
    await switchTo(app, 'Ground floor');
    await see('Login expired, please login again');
    await logInWith(account.password);
    // After the login the network asked for opens without being chosen a second time.
    await isListed(app, 'Air').waitFor();
  },
);

/**
 * Takes the network and its nodes out of the cloud without telling the phone, as if somebody else
 * had done it. The network is compared as an object, so just the first one of that name goes.
 */
function deleteElsewhere({state}: App['cloud'], name: string) {
  const gone = state.networks.find((network) => network.name === name);
  state.networks = state.networks.filter((network) => network !== gone);
  state.nodes = state.nodes.filter(({networkId}) => networkId !== gone?.id);
}

journey(
  'a network that another phone deletes closes here, and the user learns why',
  {scenario: 'site', expectedErrors: /status of 404/},
  async (app) => {
    const {page, see, cloud} = app;
    await logIn(app);
    await switchTo(app, 'Annex');
    await isListed(app, 'Workshop 1').click();
    // The page of a single device is open when its network vanishes, so the app has to find its
    // way out of there too.
    await see('Dimmer info');
    deleteElsewhere(cloud, 'Annex');
    // The app asks again when it comes back.
    await page.evaluate(() => globalThis.simulator?.putAside(true));
    await page.evaluate(() => globalThis.simulator?.putAside(false));
    await see('No longer in this account: another phone has deleted it');
    // Either remaining network will do; the journey does not fix which one follows.
    await page.getByRole('button', {name: /^Switch mesh, (Ground|First) floor$/}).waitFor();
  },
);

journey(
  'a lamp that has joined a network which another phone deletes is let go again, and the user learns why',
  {scenario: 'site', expectedErrors: /status of 404/},
  async (app) => {
    const {page, press, see, cloud} = app;
    await logIn(app);
    await switchTo(app, 'Annex');
    const NEW = 'A4:C1:38:01:00:01';
    await page.evaluate((mac) => {
      const {devices} = (globalThis.simulator as Simulator).building.state;
      // A deep copy, so that the new lamp shares no nested state with the first device. Without a
      // membership it can be claimed.
      devices.push({...structuredClone(devices[0]), membership: undefined, mac});
    }, NEW);
    const untilMember = (isMember: boolean) =>
      page.waitForFunction(
        ([mac, isWanted]) => !!globalThis.simulator?.building.device(mac as string).membership === isWanted,
        [NEW, isMember],
      );
    await press('Claim device');
    await press(new RegExp(NEW), 'checkbox');
    await press('Confirm');
    await untilMember(true);
    // Deleted only after the lamp has joined. Earlier there would be no membership to take back.
    deleteElsewhere(cloud, 'Annex');
    await see('No longer in this account: another phone has deleted it');
    await page.getByRole('button', {name: /^Switch mesh, (Ground|First) floor$/}).waitFor();
    // It is not enough that the page closes the network: the lamp itself has to lose its
    // membership, else it would belong to a network that is gone.
    await untilMember(false);
  },
);

journey(
  'two accounts take turns on one phone, and neither sees what the other has',
  {scenario: 'site', expectedErrors: /status of 500/},
  async (app) => {
    const {page, press, see, shoot, cloud} = app;
    const openNow = (name: string) => page.getByRole('button', {name: `Switch mesh, ${name}`, exact: true}).waitFor();
    const logOut = async () => {
      await press('Set', 'tab');
      await press('Login again');
    };
    await logIn(app);
    await switchTo(app, 'First floor');
    await logOut();
    // The delay leaves time to look at the page before the second account has its list, when
    // remains of the first would show.
    cloud.order({endpoint: 'networkListRequest', answer: 'late', ms: 3000, times: 1});
    await logInAs(app, bigSite().account);
    await see('Fetching data from server…');
    expect(await page.getByText('First floor').count()).toBe(0);
    await openNow('Tower');
    await logOut();
    // Now the list does not come at all. The page must report that, and not fall back on the tower
    // of the other account.
    cloud.order({endpoint: 'networkListRequest', answer: 'refuse'});
    await logInAs(app, account);
    await see('Network link error');
    await shoot('networks-no-list');
    expect(await page.getByText('Tower').count()).toBe(0);
    cloud.endOrders();
    await isListed(app, 'Air').waitFor();
  },
);
