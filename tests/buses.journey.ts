import {expect} from 'vitest';
import {type App, journey, openApp} from './app';
import {typeEverywhere} from './typing';

const halvane = {edition: 'halvane', scenario: 'buses'};

/** Runs in the page: the lamps of the first gateway, bus by bus, have these levels. */
const hasLevels = (expected: string) =>
  JSON.stringify(
    Object.values(globalThis.simulator?.house?.gateways[0].buses ?? {}).map((lamps) => lamps?.map(({level}) => level)),
  ) === expected;
const untilLevels = ({page}: App, ...levels: number[][]) => page.waitForFunction(hasLevels, JSON.stringify(levels));

/** A press on a lamp in the list of all of them, which lies over the page. */
async function chooseLamp({page, press}: App, name: string) {
  await press('Single');
  await page.getByRole('button', {name, exact: true}).last().click();
  await press('Apply');
}

journey('a lamp on a wired bus is switched, and a group of them dimmed', halvane, async (app) => {
  const {press, see, shoot} = app;
  await chooseLamp(app, '1/0/Lobby');
  await see('Device: 1/0/Lobby');
  await press('ON');
  await untilLevels(app, [0, 254, 0, 0], [0, 0]);
  await press('Table');
  await press('Dim');
  await untilLevels(app, [251, 254, 251, 0], [0, 0]);
  await press('Scene 2');
  await untilLevels(app, [127, 254, 127, 0], [0, 0]);
  await shoot('halvane-home');
  await app.restart();
  await see('Group: Table');
});

journey('lamps are drawn as they were told last, or offline out of reach', halvane, async (app) => {
  const {page, press, see} = app;
  const drawn = (lamp: string, state: string) => page.getByLabel(`${lamp}, ${state}`, {exact: true}).waitFor();
  await drawn('0/0/Attic', 'Offline');
  await press('OFF');
  await drawn('0/0/Lobby', 'OFF');
  await press('Scene 2');
  await drawn('0/0/Lobby', '50%');
  await press('ON');
  await drawn('0/0/Lobby', '100%');
  await press('Dim');
  await drawn('0/0/Lobby', '99%');
  await chooseLamp(app, '0/0/Annex');
  await press('ON');
  await see(/^Gateway Annex /);
  await drawn('0/0/Annex', 'Offline');
});

journey('a gateway with lamps that was switched off is switched on again', halvane, async (app) => {
  const {page, press} = app;
  await press('Setting');
  await press('Gateways');
  await press('Attic, OFF');
  await press('Attic', 'switch');
  await page.getByRole('switch', {name: 'Attic', checked: true}).waitFor();
  await press('Back');
  await press('Attic, Disconnected');
});

for (const edition of ['halvane', 'dravel'])
  journey(`who has no lamps yet is led to the gateways of ${edition} by a press`, {edition}, async ({press, see}) => {
    for (const control of ['ON', 'Scene 1', 'Single']) {
      await press(control);
      await see('Please add devices first');
      await press('Cancel');
    }
    await press('OFF');
    await press('Gateway');
    await see('Gateways: 0');
  });

const radio = {edition: 'dravel', scenario: 'lora'};

journey('a lamp on a radio bus is switched', radio, async (app) => {
  const {press} = app;
  await chooseLamp(app, '1/1/Lobby');
  await press('ON');
  await untilLevels(app, [0, 0, 0, 0], [0, 100]);
});

journey('a group that is made for radio lamps switches them, and no longer those that left it', radio, async (app) => {
  const {page, press, see, shoot} = app;
  await press('Setting');
  await press('Groups');
  await press('Add');
  await press('1/Lobby', 'menuitem');
  await press('Add devices');
  await press(/^0\/1\/Lobby/, 'checkbox');
  await press('Add');
  await see('Add successfully');
  await shoot('dravel-group');
  for (let back = 0; back < 3; back++) await press('Back');
  await press('G0/1/Lobby');
  await press('ON');
  await untilLevels(app, [0, 0, 0, 0], [100, 0]);
  await press('Setting');
  await press('Groups');
  await press('Table');
  await press('0/0/Lobby, Remove');
  await press('Confirm');
  await see('Uninstall successfully');
  for (let back = 0; back < 3; back++) await press('Back');
  await press('Table');
  await press('ON');
  await untilLevels(app, [0, 0, 100, 0], [100, 0]);
  await press('Setting');
  await press('Groups');
  await press('G0/1/Lobby');
  await press('Delete group');
  await press('Confirm');
  // The list of groups is back.
  await page.getByRole('button', {name: 'Table', exact: true}).waitFor();
  await page.getByRole('button', {name: 'G0/1/Lobby'}).waitFor({state: 'detached'});
  for (let back = 0; back < 2; back++) await press('Back');
  await see('Group: Table');
});

/** The pages behind the side panel, with the panel open. */
async function openDrawer({page}: App) {
  const url = new URL(page.url());
  url.searchParams.set('gallery', 'drawer');
  await page.goto(url.href);
  await page.waitForFunction(() => globalThis.simulator);
}

const technician = {...halvane, stored: {localPersistence: {serverAddrChangeable: true}}};

journey('a page behind the side panel leads to others', technician, async (app) => {
  await openDrawer(app);
  const {page, press, shoot} = app;
  await press('About');
  await press('Factory mode');
  await page.getByRole('button', {name: 'Factory mode'}).waitFor({state: 'hidden'});
  await shoot('halvane-factory');
});

const packageOf = (packageId: string) => ({
  name: 'new.apk',
  mimeType: 'application/vnd.android.package-archive',
  buffer: Buffer.from(JSON.stringify({packageId, certificate: 'aa', version: '1.2.0'})),
});

const brokenUpload = {...halvane, expectedErrors: /ERR_EMPTY_RESPONSE/};

journey('a gateway takes a new version of the app, and no other package', brokenUpload, async (app) => {
  await openDrawer(app);
  const {page, press, see, shoot} = app;
  await press('Device claim');
  await press(/^Lobby, \/ip4/);
  const upgrade = async (packageId: string) => {
    const chooser = page.waitForEvent('filechooser');
    await press('Upgrade');
    await (await chooser).setFiles(packageOf(packageId));
  };
  const setFault = (fault?: 'refused' | 'broken') =>
    page.evaluate((uploadFault) => {
      Object.assign(globalThis.simulator?.house?.gateways[0] ?? {}, {uploadFault});
    }, fault);

  await upgrade('org.other');
  await see('Not our .apk');
  for (const fault of ['refused', 'broken'] as const) {
    await setFault(fault);
    await upgrade('org.sample.house');
    await see('Upload failed');
    await page.getByText('Upload failed').waitFor({state: 'hidden'});
  }
  await setFault();
  await upgrade('org.sample.house');
  await see('Upgrading auto, will complete in 2m');
  await see('Lobby11: Received OTA request, will upgrade in 2 minutes');
  await shoot('halvane-gateway');
  await press('Back');
  await press(/^Lobby, \/ip4/);
  await see('Upgrading auto, will complete in 2m');
  await press('Back');
  await press('Refresh');
  await see('v1.2.0');
});

journey('a bus is made, gets its lamps and a group, and goes again', halvane, async (app) => {
  await openDrawer(app);
  const {page, press, see} = app;
  await press('Device claim');
  await press(/^Lobby, /);
  await press('Add bus');
  await press('3', 'menuitem');
  await press('Set amount of devices on bus');
  await page.getByRole('textbox', {name: 'Amount of devices'}).fill('2');
  await press('Save');
  await see('1/3/Lobby');
  await press('Delete bus');
  await press('Confirm');
  await press('dali(1)');
  await press('1/1/Lobby, ON');
  await untilLevels(app, [0, 0, 0, 0], [0, 254]);
});

/** Runs in the page: somebody else has given the groups another name, or taken all buses away from the first gateway. */
async function editElsewhere(edit: 'names' | 'buses') {
  const {network, peers, gateways: [lobby] = []} = globalThis.simulator?.house ?? {};
  const newest = network?.files.findLast(({content}) => atob(content).includes('"p":"tf"'));
  if (!newest || !lobby) throw new Error('There is no configuration.');
  const {device} = JSON.parse(new TextDecoder().decode(Uint8Array.from(atob(newest.content), (c) => c.charCodeAt(0))));
  const [mesh] = device.ndata;
  if (edit === 'names') {
    for (const group of mesh.b_screen_groups) if (group.name === 'Table') group.name = 'Counter';
  } else {
    for (const gateway of mesh.gateways) if (gateway.peer === lobby.peer) gateway.buses = [];
    mesh.b_virtual_screens = mesh.b_virtual_screens.filter(({n}: {n: string}) => !n.endsWith('Lobby'));
  }
  const text = JSON.stringify({ipfsPeer: lobby.peer, p: 'tf', device});
  const base64 = btoa(String.fromCharCode(...new TextEncoder().encode(text)));
  await peers?.nodeOf(lobby.peer, true).addFile(btoa(base64), newest.thread, 't');
}

journey('a bus that somebody else has removed gets no lamps', halvane, async ({page, press, see}) => {
  await see('@Gateway2/3');
  await press('Setting');
  await press('Gateways');
  await press(/^Lobby, /);
  await press('dali(1)');
  await page.evaluate(editElsewhere, 'buses' as const);
  await see('Devices on bus: 0');
  await press('Set amount of devices on bus');
  await press('Save');
  await see('This bus is no longer in the mesh');
});

journey(
  'what is chosen stays chosen under another name, and nothing takes its place when it has gone',
  halvane,
  async (app) => {
    const {page, press, see, shoot} = app;
    await press('Table');
    await page.evaluate(editElsewhere, 'names' as const);
    await see('Group: Counter');
    await press('ON');
    await untilLevels(app, [254, 0, 254, 0], [0, 0]);
    await chooseLamp(app, '1/0/Lobby');
    await page.evaluate(editElsewhere, 'buses' as const);
    await see('Please choose a group first');
    await press('OFF');
    await shoot('halvane-gone');
    await untilLevels(app, [254, 0, 254, 0], [0, 0]);
  },
);

journey('a group is made from the home, and switched there', halvane, async (app) => {
  const {press, shoot} = app;
  await press('Setting');
  await shoot('halvane-setting');
  await press('Groups');
  await press('Add');
  await press('1/Lobby', 'menuitem');
  for (let page = 0; page < 3; page++) await press('Back');
  await press('G0/1/Lobby');
  await press('ON');
  await untilLevels(app, [0, 0, 0, 0], [254, 0]);
});

journey('a gateway elsewhere is found over a relay that the user enters', halvane, async (app) => {
  await openDrawer(app);
  const {page, press, see, shoot} = app;
  const relay = await page.evaluate(
    () => globalThis.simulator?.house?.network.nodes.find(({kind}) => kind === 'relay')?.id ?? '',
  );
  await press('IPFS setting');
  const field = page.getByRole('textbox', {name: 'Hash of peer'}).first();
  await field.fill(relay.slice(1));
  await press('Save');
  await see('Invalid address');
  await field.fill(` ${relay} `);
  await press('Save');
  await see(/^Saved$/);
  await press('Back');
  await press('Device claim');
  await see(/p2p-circuit/);
  await shoot('halvane-gateways');
});

const newcomer = {edition: 'halvane', scenario: 'newcomer'};

journey('a phone without an account gets one by hand, and waits for its lamps', newcomer, async (app) => {
  const {page, press, see, shoot} = app;
  await see('Waiting data synced from gateway');
  await page.evaluate(() => {
    const {own = '', peers} = globalThis.simulator?.house ?? {};
    Object.assign(peers?.find(own) ?? {}, {seed: undefined});
    peers?.change(own, {});
  });
  await page.reload();
  const field = page.getByRole('textbox', {name: 'Input account by hand'});
  await field.waitFor();
  const upright = page.viewportSize() ?? {width: 412, height: 915};
  await page.setViewportSize({width: upright.height, height: upright.width});
  expect(await typeEverywhere(app, 'halvane-account')).toBe(1);
  await page.setViewportSize(upright);
  await field.fill('lamp'.repeat(12));
  await shoot('halvane-account');
  await press('Enter account');
  await see('Waiting data synced from gateway');
  await shoot('halvane-waiting');
  await press('Setting');
  await press('Gateways');
  await press(/^Phone/);
  // Nobody shares a thread with this phone yet, over which a gateway could be told what to do.
  await press('Upgrade');
  await see(/^Not yet connected/);
});

journey(
  'phones get the lamps of the panel computer from it, and switch them',
  {edition: 'halvane', scenario: 'panel', isAmongPeers: true},
  async (panel) => {
    await openDrawer(panel);
    await panel.press('Device claim');
    await panel.press(/^Lobby, /);
    await panel.press('dali(1)');
    await panel.press('Set amount of devices on bus');
    await panel.page.getByRole('textbox', {name: 'Amount of devices'}).fill('1');
    await panel.press('Save');
    // It is the first one of the account to share anything.
    await panel.see('Create new config!');
    await panel.press('Confirm');

    const phones: App[] = [];
    for (const [port, ...levels] of [
      [1, [0, 0, 0, 0], [254, 0]],
      [0, [254, 0, 0, 0], [254, 0]],
    ] as const) {
      const phone = await openApp({...newcomer, isAmongPeers: true, cloud: panel.cloud});
      phones.push(phone);
      await phone.see('0/0/Annex');
      await chooseLamp(phone, `0/${port}/Lobby`);
      await phone.press('ON');
      await untilLevels(panel, ...levels.map((each) => [...each]));
      await phone.shoot('halvane-phone');
    }
    for (const phone of phones) await phone.close();
  },
);
