/*
 * Plays whole user journeys around groups and checks two sides of each: the cards the page shows,
 * and the groups and nodes in the state of the simulated cloud. The journeys prepare a case by
 * changing that state or by ordering odd answers, then act through the page and wait until both
 * sides agree. The helpers for logging in, leaving and opening a network end on the Group tab, and
 * the steps after them count on that.
 */
import {expect} from 'vitest';
import {bigSite, site} from '../simulator/building/site';
import {type App, journey} from './app';
import {controlsOf, enterLogin, swipe, until} from './home';
import {openRoute} from './routes';
import {untilStored} from './stored';

/**
 * Two accounts with different buildings, so that groups of one showing up under the other would be
 * noticed.
 */
const [installer, tower] = [site().account, bigSite().account];

async function logIn(app: App, account: typeof installer) {
  const {press} = app;
  await press('Set', 'tab');
  await press('Login again');
  await enterLogin(app, account);
  await press('Group', 'tab');
}

/**
 * Leaves through the same button that leads to a login, but goes on without an account. What is on
 * the Group tab afterwards belongs to the phone alone.
 */
async function leaveAccount({press}: App) {
  await press('Set', 'tab');
  await press('Login again');
  await press('Serverless mode');
  await press('Confirm');
  await press('Group', 'tab');
}

/** Cards on the page of groups, in their order. */
const cards = ({page}: App) =>
  page.getByRole('switch').evaluateAll((all) => all.map((each) => each.getAttribute('aria-label')));

/** Those of the account that are in no group. */
const otherLamps = ({cloud}: App) => cloud.state.nodes.filter(({name}) => name === 'Lamp 1').map(({id}) => id);

/**
 * Counts on the server, not on the page. A name the server does not know gives undefined rather
 * than 0, so waiting for a number also waits for the group to arrive there.
 */
const membersIn = ({cloud}: App, group: string) => cloud.state.groups.find(({name}) => name === group)?.lightIds.length;

// Goes from the phone's own groups to one account, back, to a second account and back again. The
// phone's two cards must return unchanged each time. Then the network Office is chosen and groups
// are changed without an account, and the next login must bring over those changes and no others.
journey('groups stay with their account and their network', {scenario: 'furnished'}, async (app) => {
  const {page, press, see, shoot, cloud} = app;
  await logIn(app, installer);
  await controlsOf(app, 'Staircase').toggle.waitFor();
  await until(() => membersIn(app, 'Meeting room 2'), 2);
  expect(membersIn(app, 'Meeting room')).toBe(5);
  await shoot('owners-installer');

  await leaveAccount(app);
  await shoot('owners-private');
  await until(() => cards(app), ['Meeting room 2', 'Corridor']);

  await logIn(app, tower);
  await controlsOf(app, 'Floor 1').toggle.waitFor();
  await shoot('owners-tower');
  await leaveAccount(app);
  await until(() => cards(app), ['Meeting room 2', 'Corridor']);

  // What is changed now concerns the first account, and nobody but its lamps that are here.
  cloud.state.groups.find(({name}) => name === 'Corridor')?.lightIds.push(...otherLamps(app));
  // Kept because the route opened next leaves this address, and the journey has to come back to
  // it.
  const home = page.url();
  await openRoute(app, 'MeshNetworks');
  await page.getByRole('switch', {name: /Office$/}).click();
  await press('Confirm');
  await page.getByRole('switch', {name: /Office$/, checked: true}).waitFor();
  // The choice of the network has to be in storage before the browser is sent to another address,
  // or it could be lost on the way.
  await untilStored(page);
  await page.goto(home);
  await press('Group', 'tab');
  await press('Meeting room 2');
  await page.getByRole('textbox', {name: 'Group name'}).fill('Foyer');
  await press('Back');
  await press('Corridor');
  // The lamp is taken out first, as a group is to be deleted when the phone has no more lamps in
  // it.
  await swipe(app, 'A4:C1:38:00:10:03', 'Remove');
  await see('Uninstall successfully');
  await press('Delete group');
  await press('Confirm');
  await until(() => cards(app), ['Foyer']);
  await logIn(app, installer);
  // Foyer is the renamed Meeting room 2 and keeps its 2 lamps, and Meeting room is untouched with
  // 5. Corridor was deleted on the phone, yet stays on the server with 2 members, since lamps from
  // elsewhere had been added to it.
  await until(() => [membersIn(app, 'Foyer'), membersIn(app, 'Meeting room'), membersIn(app, 'Corridor')], [2, 5, 2]);
  await controlsOf(app, 'Foyer').toggle.waitFor();
});

journey(
  'a name that was given to a group right before a logout reaches the server with the next login',
  {scenario: 'site', expectedErrors: /status of 403/},
  async (app) => {
    const {page, press, cloud} = app;
    await enterLogin(app, installer);
    await press('Group', 'tab');
    await press('Staircase');
    // Holds back the answer to the renaming for 5 seconds, once, so that the change of account
    // comes while it is still open.
    cloud.order({endpoint: 'updateOneGroupPUT', answer: 'late', ms: 5000, times: 1});
    await page.getByRole('textbox', {name: 'Group name'}).fill('Stairs');
    await press('Back');
    await controlsOf(app, 'Stairs').toggle.waitFor();
    await logIn(app, tower);
    await controlsOf(app, 'Floor 1').toggle.waitFor();
    await logIn(app, installer);
    await controlsOf(app, 'Stairs').toggle.waitFor();
    // The card may already show the name from the phone's memory. This asks the server, where the
    // count is undefined until the new name has arrived.
    await until(() => membersIn(app, 'Stairs'), 8);
  },
);

async function openNetwork({page, press}: App, name: string) {
  await press('Device', 'tab');
  // The label ends with the name of the current network, which is not known here, so any is
  // accepted. The exact label awaited below proves that the switch has happened.
  await page.getByRole('button', {name: /^Switch mesh, /}).click();
  await press(name, 'menuitem');
  await page.getByRole('button', {name: `Switch mesh, ${name}`, exact: true}).waitFor();
  await page
    .getByText(/^(Workshop \d|Air)$/)
    .first()
    .waitFor();
  await press('Dimming', 'tab');
  await press('Group', 'tab');
}

/** Opens a network of the account, one whose gateway has gone. */
async function openWithoutGateway(app: App, name: string) {
  const {cloud} = app;
  const network = cloud.state.networks.find((each) => each.name === name);
  // Drops gateways of this network alone; lamps and other gateways stay. It has to happen before
  // the login, so that the app never reads the gateway from the account. The filter puts a new
  // array into the state, and a reference taken earlier still holds the old one.
  cloud.state.nodes = cloud.state.nodes.filter(({type, networkId}) => type !== 'gateway' || networkId !== network?.id);
  await enterLogin(app, installer);
  await openNetwork(app, name);
}

// Seen from Annex, none of the lamps of Office can be reached. The group must say so when tapped,
// and refuse to be deleted while naming the mesh to go to. The 10 members on the server show that
// the refusal changed nothing.
journey('a group with lamps in other networks is not taken for empty', {scenario: 'site'}, async (app) => {
  const {press, see, shoot} = app;
  await openWithoutGateway(app, 'Annex');
  await controlsOf(app, 'Office').toggle.waitFor();
  await shoot('owners-elsewhere');
  await controlsOf(app, 'Office').tap();
  await see('Its lights are in another mesh');
  await press('Office');
  await shoot('owners-elsewhere-group');
  await press('Delete group');
  await see('Please remove devices from group first, in mesh: First floor');
  await shoot('owners-not-deleted');
  expect(membersIn(app, 'Office')).toBe(10);
});

/** How many devices listen to a group. */
const hearing = ({page}: App, address: number) =>
  page.evaluate(
    (group) =>
      (globalThis.simulator?.building.state.devices ?? []).filter(({membership}) => membership?.groups[group]).length,
    address,
  );

// Membership has two halves that must agree: the device listens to the group's address in its own
// network, and the server lists its id. Lamps are added once in a network without a gateway, by
// the phone itself, and once from another network, where one of the chosen lamps has to be turned
// down.
journey(
  'whoever joins a group hears it, in whichever network it is',
  {scenario: 'site', size: 'small'},
  async (app) => {
    const {page, press, see, shoot, cloud} = app;
    // These references are taken before the gateway is removed, so nodes goes on naming the full
    // list of devices.
    const {groups, nodes, networks} = cloud.state;
    // The fallback satisfies the type. A misspelt name would silently give the first group.
    const group = (name: string) => groups.find((each) => each.name === name) ?? groups[0];
    const workshop = group('Workshop');
    // Frees the first two lamps of the group, so that there are some to be added below.
    workshop.lightIds = workshop.lightIds.slice(2);
    const tick = (hasText: string) => page.getByRole('checkbox').filter({hasText}).first().click();
    const add = () => page.getByRole('button', {name: 'Add light', exact: true}).first().click();

    await openWithoutGateway(app, 'Annex');
    await press('Storeroom');
    await add();
    await tick('Workshop 1');
    await press('Add');
    await see('Add successfully');
    const {addresses} = group('Storeroom');
    const annex = networks.find(({name}) => name === 'Annex')?.id ?? 0;
    // A group has an address of its own in each network, looked up by the network's id. The first
    // wait counts simulated devices that hear it, the second the ids on the server.
    await until(() => hearing(app, addresses[annex]), 5);
    await until(() => membersIn(app, 'Storeroom'), 5);
    await press('Back');

    await openNetwork(app, 'Ground floor');
    const office = group('Office');
    // A copy, because a comparison with the same object would hold even if the addresses had been
    // changed in place.
    const before = {...office.addresses};
    await press('Office');
    await add();
    await tick('First floor');
    await tick('Workshop 2');
    await shoot('owners-add');
    await press('Add');
    await see(/^Workshop 2: No gateway in this network/);
    await shoot('owners-added');
    // Office starts with 10 lamps, so whatever follows the tenth is new. Just Lamp 1 may have
    // joined; Workshop 2 was refused for want of a gateway.
    expect(nodes.filter(({id}) => office.lightIds.slice(10).includes(id)).map(({name}) => name)).toEqual(['Lamp 1']);
    expect(office.addresses).toEqual(before);

    // With all others in groups, it tells where to look for one.
    workshop.lightIds.push(
      ...nodes.filter(({id}) => !groups.some(({lightIds}) => lightIds.includes(id))).map(({id}) => id),
    );
    await add();
    await see('Every device is in a group already');
    await see('Storeroom 4');
    await shoot('owners-all-taken');
  },
);

journey(
  'a new name of a group stays, and reaches the server sooner or later',
  {scenario: 'site', edition: 'orvik'},
  async (app) => {
    const {page, press, see, cloud} = app;
    const rename = async (before: string, name: string) => {
      await see(before);
      await press('Setting');
      await press('Group', 'tab');
      // Holding the button down for a second makes this a long press, which leads to the name
      // field instead of opening the group.
      await page.getByRole('button', {name: before, exact: true}).click({delay: 1000});
      await page.getByRole('textbox', {name: 'Group name'}).fill(name);
      await press('Save');
      await see(name);
    };
    const isKnown = (name: string) => until(() => cloud.state.groups.some((group) => group.name === name), true);
    await press('Please log in first');
    await page.getByRole('textbox', {name: 'Email address'}).fill(installer.email);
    await page.getByRole('textbox', {name: 'Password'}).fill(installer.password);
    await press('LOGIN');
    await rename('Café', 'Bar');
    await isKnown('Bar');
    // No number of times is given, so the server stays silent through the second renaming and both
    // restarts, until the orders are ended.
    cloud.order({endpoint: 'updateOneGroupPUT', answer: 'silent'});
    await app.restart();
    await rename('Bar', 'Deli');
    await app.restart();
    // The server answers again only after the restart. Deli can reach it just from what the phone
    // has kept, and the older name Bar on the server must not win over it.
    cloud.endOrders();
    await isKnown('Deli');
    await see('Deli');
  },
);
