/*
 * Makes, changes and deletes groups of lamps, with and without an account, and checks that the
 * lamps themselves follow. What the page says is compared with the group membership in the
 * simulated building, with the light of the lamps, or with the groups in the cloud. Several
 * journeys disturb the app on purpose: lamps go out of reach or lose power, the page is reloaded
 * half way, or the group vanishes from the server. These disturbances are placed between certain
 * steps, so their order must be kept.
 */
import {expect} from 'vitest';
import {site} from '../simulator/building/site';
import {type App, journey} from './app';
import {controlsOf, macsOf, openHome, swipe, until, untilShines} from './home';

const {account} = site();

/**
 * Good for numbers of one digit: 1 gives A4:C1:38:00:20:01, while 10 would make the last part too
 * long.
 */
const macOf = (number: number) => `A4:C1:38:00:20:0${number}`;

/** MACs of the lamps that listen to a group. */
const listeners = ({page}: App) =>
  page.evaluate(() =>
    (globalThis.simulator?.building.state.devices ?? []).flatMap(({mac, membership}) =>
      Object.keys(membership?.groups ?? {}).length ? [mac] : [],
    ),
  );

/**
 * The lamp keeps its power and its membership; only the phone cannot get to it.
 */
const reach = ({page}: App, mac: string, isInReach: boolean) =>
  page.evaluate(([key, isIn]) => globalThis.simulator?.building.change(key, {isInReach: isIn}), [
    mac,
    isInReach,
  ] as const);

const openAdding = ({page}: App, label = 'Add light') =>
  page.getByRole('button', {name: label, exact: true}).last().click();

journey('a group is made of new lamps, without an account', {scenario: 'fresh'}, async (app) => {
  const {page, press, see, shoot} = app;
  const [first, second, third] = [1, 2, 3].map(macOf);
  const tick = (mac: string) => page.getByRole('checkbox', {name: new RegExp(mac)}).click();
  await press('Serverless mode');
  await press('Confirm');
  await press('Device', 'tab');
  await press('Add mesh');
  await press('SAVE');
  await openAdding(app, 'Claim device');
  for (const mac of [first, second, third]) await tick(mac);
  await press('Confirm');
  await see('Claim successfully');
  await press('Close');

  await press('Dimming', 'tab');
  await press('Group', 'tab');
  await openAdding(app, 'Add group');
  await page.getByRole('textbox', {name: 'Name', exact: true}).fill('Hall');
  await press('Confirm');
  await press('Hall');
  await openAdding(app);
  await press('Add');
  await see('Please choose one or more devices');
  await tick(first);
  await tick(second);
  // Put out of reach after both were ticked, so one press of Add succeeds for the first lamp and
  // fails for the second.
  await reach(app, second, false);
  await press('Add');
  await see('Some add failed');
  await shoot('group-some-failed');
  expect(await listeners(app)).toEqual([first]);
  await reach(app, second, true);
  // Whoever has looked at something else meanwhile need not look for them again.
  await press('Back');
  await press('Hall');
  await openAdding(app);
  await shoot('group-add-again');
  // Pressed without ticking anything: the lamp that failed must still be chosen after the page was
  // left.
  await press('Add');
  await see('Add successfully');
  await see(second);
  expect(await listeners(app)).toEqual([first, second]);

  const name = page.getByRole('textbox', {name: 'Group name'});
  // The cursor goes to the end first, so the text is added: "Hall" becomes "Hall of mirrors". No
  // save button follows; leaving the page keeps the name.
  await name.press('End');
  await name.pressSequentially(' of mirrors');
  await press('Back');
  const hall = controlsOf(app, 'Hall of mirrors');
  await hall.tap();
  // The third lamp is in the network but not in the group, so it must stay dark when the group is
  // switched on.
  await untilShines(app, {[first]: [100], [second]: [100, 100], [third]: [0, 0, 0]});

  await press('Hall of mirrors');
  await swipe(app, second, 'Remove');
  await see('Uninstall successfully');
  expect(await listeners(app)).toEqual([first]);
  await press('Delete group');
  await see(/^Please remove devices from group first/);
  await shoot('group-not-deleted');
  await press('OK');
  // The group is refused deletion while it has a member. With its last lamp gone, the same button
  // leads on to the confirmation.
  await swipe(app, first, 'Remove');
  await see('Add light');
  await press('Delete group');
  await press('Confirm');
  await page.getByText('Hall of mirrors').waitFor({state: 'hidden'});
});

journey('a group is changed on the server', {scenario: 'site'}, async (app) => {
  const {page, press, see, shoot, cloud} = app;
  // Looked up by the beginning of the name, so it is still found when "Entrance" has become
  // "Entrance hall".
  const group = () => cloud.state.groups.find(({name}) => name.startsWith('Entrance'));
  // The names come in the order of the nodes, not of `lightIds`, so a lamp that leaves and joins
  // again stands in its old place.
  const members = async () => cloud.state.nodes.filter(({id}) => group()?.lightIds.includes(id)).map(({name}) => name);
  const [first, last] = macsOf(app, ['Entrance 1', 'Entrance 6']);
  await openHome(app, 'Group', account);
  await press('Entrance');
  await swipe(app, 'Entrance 6', 'Remove');
  await see('Uninstall successfully');
  const others = [1, 2, 3, 4, 5].map((number) => `Entrance ${number}`);
  await until(members, others);
  await shoot('group-cloud');
  await press('Back');
  await controlsOf(app, 'Entrance').tap();
  // Entrance 6 staying dark proves that the lamp has left the group too, not just its entry on the
  // server.
  await untilShines(app, {[first]: [100], [last]: [0, 0, 0, 0]});

  await press('Entrance');
  await openAdding(app);
  await page.getByRole('checkbox', {name: /Entrance 6/}).click();
  await shoot('group-cloud-add');
  await press('Add');
  await see('Add successfully');
  await until(members, [...others, 'Entrance 6']);
  await page.getByRole('textbox', {name: 'Group name'}).fill('Entrance hall');
  await press('Back');
  await press('Entrance hall');
  // The page may show the new name before the server has it, so the server is asked until it does.
  await until(() => group()?.name, 'Entrance hall');
  await press('Delete group');
  await see('Please remove devices from group first, in mesh: Ground floor');
});

journey(
  'lamps join though the app ends meanwhile, and each can be found in its group',
  {scenario: 'furnished'},
  async (app) => {
    const {page, press, see, shoot} = app;
    const corridor = async () => {
      await press('Group', 'tab');
      await press('Corridor');
    };
    await corridor();
    await openAdding(app);
    await page.getByRole('checkbox', {name: /10:04/}).click();
    const filter = async (model: string) => {
      await press('Filter');
      await press(/^Model/);
      await press(model, 'radio');
      await press('Confirm');
    };
    // Hides the lamp that has just been ticked. Add must then find nothing chosen, instead of
    // taking a lamp that nobody sees.
    await filter('QM_T7_D2FM');
    await see('Light: 0');
    await press('Add');
    await see('Please choose one or more devices');
    await filter('All models');
    // The lamp ending in 04 is clicked again, since the filter took its tick away; otherwise this
    // click would remove it.
    for (const end of ['04', '05', '06']) await page.getByRole('checkbox', {name: new RegExp(`10:${end}`)}).click();
    const before = (await listeners(app)).length;
    await press('Add');
    // Waits for one more lamp in a group than before. If 5 listened, the sixth ends the wait,
    // while others may still be joining.
    await page.waitForFunction(
      (count) =>
        (globalThis.simulator?.building.state.devices ?? []).filter(
          ({membership}) => Object.keys(membership?.groups ?? {}).length,
        ).length > count,
      before,
    );
    // Cuts the app off in the middle of its work. The success message afterwards shows that it
    // took the work up again by itself.
    await page.reload();
    await see('Add successfully');
    await corridor();
    for (const end of ['03', '04', '05', '06']) await see(`A4:C1:38:00:10:${end}`);
    // All lamps have a group by now, so the page has none to offer and tells where they are
    // instead.
    await openAdding(app);
    await see('Every device is in a group already');
    await see('Meeting room');
    await shoot('group-all-taken');
    await press('Cancel');

    const leaving = 'A4:C1:38:00:10:06';
    await swipe(app, leaving, 'Remove');
    // Passes as soon as fewer than three entries are left over all groups of the lamp. The removal
    // has begun by then, but need not be complete when the page is reloaded.
    await page.waitForFunction((mac) => {
      const lamp = globalThis.simulator?.building.state.devices.find((device) => device.mac === mac);
      return lamp && Object.values(lamp.membership?.groups ?? {}).flat().length < 3;
    }, leaving);
    await page.reload();
    await corridor();
    await see('A4:C1:38:00:10:05');
    await page.getByText(leaving).waitFor({state: 'detached'});
    // Vanishing from the list is not enough; the lamp itself must have stopped listening to any
    // group.
    await until(async () => (await listeners(app)).includes(leaving), false);
  },
);

journey(
  'a group cannot be deleted while a lamp joins it, nor from a page that is opened anew',
  {scenario: 'furnished'},
  async (app) => {
    const {page, press, see} = app;
    await press('Group', 'tab');
    await press('Corridor');
    await openAdding(app);
    // It takes its time until this one is given up.
    await page.evaluate(() => globalThis.simulator?.building.change('A4:C1:38:00:10:05', {isPowered: false}));
    await page.getByRole('checkbox', {name: /10:05/}).click();
    await press('Add');
    await see('Adding, please wait');
    // Leaves the page while the lamp is still joining. The page that opens next has to know of
    // this and keep the button disabled.
    await press('Back');
    await press('Corridor');
    await page.getByRole('button', {name: 'Delete group', disabled: true}).waitFor();
  },
);

journey(
  'who has a group open that another phone deletes reads so, and is led back',
  {scenario: 'site'},
  async (app) => {
    const {page, press, see, shoot, cloud} = app;
    await openHome(app, 'Group', account);
    await press('Showroom');
    await page.getByRole('textbox', {name: 'Group name'}).fill('Hall');
    const {groups} = cloud.state;
    // Changes the cloud's own array in place, past the app. The name typed above is not saved yet,
    // so the group is still called Showroom here.
    groups.splice(
      groups.findIndex(({name}) => name === 'Showroom'),
      1,
    );
    // Back from another app, the phone reads everything again.
    for (const isAside of [true, false]) {
      // First true, then false: the app goes to the background and returns, and the return is what
      // makes it read.
      await page.evaluate((value) => globalThis.simulator?.putAside(value), isAside);
    }
    await see('No longer there: another phone has deleted this group');
    await shoot('group-deleted-elsewhere');
    await press('Group', 'tab');
    await page.getByText('Showroom', {exact: true}).waitFor({state: 'detached'});
  },
);

journey(
  'a new group is there when that is said, and takes in all lamps with one press, however many they are',
  {scenario: 'site', size: 'small'},
  async (app) => {
    const {page, press, see, cloud} = app;
    // These are the cloud's own arrays. They are rearranged before the login, so the phone reads
    // the prepared state from the start.
    const {groups, nodes, networks} = cloud.state;
    const ground = networks.find(({name}) => name === 'Ground floor')?.id;
    const shining = nodes.filter(({type}) => type === 'light' || type === 'flexModule');
    const lamps = shining.filter(({networkId}) => networkId === ground).map(({id}) => id);
    // More than the server lists at once.
    expect(lamps.length).toBeGreaterThan(20);
    // Takes the lamps of this floor out of their groups, as the page for adding offers only those
    // without one.
    for (const group of groups) group.lightIds = group.lightIds.filter((id) => !lamps.includes(id));
    const others = nodes.filter(
      ({id, type}) => type === 'light' && !groups.some(({lightIds}) => lightIds.includes(id)),
    );
    const workshop = groups.find(({name}) => name === 'Workshop');
    // Lights without a group on other floors go into Workshop. What is left to choose is then just
    // `lamps`, so "Select all" must give exactly their number.
    workshop?.lightIds.push(...others.map(({id}) => id).filter((id) => !lamps.includes(id)));

    await openHome(app, 'Group', account);
    // The first list of groups has to be in before the late answer is ordered, or that list would
    // use up the single delay.
    await controlsOf(app, 'Entrance').toggle.waitFor();
    cloud.order({endpoint: 'dispGroupsGET', answer: 'late', ms: 3000, times: 1});
    await openAdding(app, 'Add group');
    await page.getByRole('textbox', {name: 'Name', exact: true}).fill('Everywhere');
    await press('Confirm');
    await see('Add successfully');
    await page.getByRole('textbox', {name: 'Please enter group name'}).fill('Every');
    // The server's next list takes 3 seconds and this waits only 2. So the group has to be there
    // when the message says so, not when the list arrives.
    await controlsOf(app, 'Everywhere').toggle.waitFor({timeout: 2000});

    await press('Everywhere');
    await openAdding(app);
    await press('Select all', 'checkbox');
    await press('Add');
    await see('Add successfully');
    // Holds only if the lamps beyond the first batch of the server's list were taken in as well.
    await until(() => groups.find(({name}) => name === 'Everywhere')?.lightIds.length, lamps.length);
  },
);
