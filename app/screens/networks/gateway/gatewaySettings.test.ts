/*
 * Runs the settings logic of the gateway page against a simulated building and checks what the
 * user is told and what state is kept. Each test opens a page over a held link, orders faults or
 * changes the simulated gateway, and lets time go by with pass. Changes of the shared gateway
 * state are written down as short texts in events, toasts in said. The waits are chosen around the
 * delays in gatewaySettings.ts, so a changed delay there can break a test here. Whatever a test
 * starts is put into ends and undone after it.
 */
import {afterEach, expect, test, vi} from 'vitest';
import type {Fault} from '../../../../simulator/building/building';
import {uplinksOf} from '../../../../simulator/building/uplinks';
import {uplinks} from '../../../common/gatewayRecords';
import {sendMessage} from '../../../mesh/deviceLink/conversation';
import {createHeldGateway} from '../../../mesh/deviceLink/heldGateway';
import {openBuilding, pass, speaker} from '../../../mesh/deviceLink/testBuilding';
import {linkUses} from '../../../mesh/deviceLink/uses';
import {bleCentral} from '../../../platform/bleCentral';
import {toasts} from '../../../platform/toasts';
import {uptime} from '../../../platform/uptime';
import {eventEmitter} from '../../../utils/eventEmitter';
import {createGatewaySettings} from './gatewaySettings';
import {gatewayOf, noteAccess, noteChange, type SentSettings} from './gatewayState';

const GATEWAY = 'A4:C1:38:00:20:0A';
const APP = 'cloud.vorenta.example';

const ends: (() => void)[] = [];
// splice empties the list while it hands it out, so an end that a test has already run by itself
// is not run again here.
afterEach(() => {
  for (const end of ends.splice(0)) end();
});

/** The settings page of a gateway that the page beneath it is connected to. */
async function open({server = `https://${APP}`, faults = []}: {server?: string; faults?: Fault[]} = {}) {
  const {building} = openBuilding('fresh');
  building.change(GATEWAY, {server: server || undefined});
  // Ordered before the link is made, so that even the first exchange meets them.
  for (const fault of faults) building.order(fault);
  const said: string[] = [];
  ends.push(toasts.host({overlay: (toast) => toast && said.push(toast.text1 ?? '')}));
  const gateway = gatewayOf(GATEWAY);
  const events: string[] = [];
  // Parts of the state are compared by identity: an uplink that is read again with the same values
  // counts as a new event. That is how the tests count readings.
  let before = gateway.get();
  const note = () => {
    const now = gateway.get();
    for (const uplink of uplinks) {
      const [{Iface, State}, {Local}] = [now.uplinks[uplink], now.access[uplink]];
      // An uplink that is emptied has no Iface and is passed over, as is an access without Local
      // in the next line.
      if (before.uplinks[uplink] !== now.uplinks[uplink] && Iface) events.push(`${uplink} is ${State}`);
      if (before.access[uplink] !== now.access[uplink] && Local) events.push(`${uplink} is linked: ${Local}`);
    }
    if (before.wifiCfg !== now.wifiCfg && now.wifiCfg.StatusDescFull) events.push(now.wifiCfg.StatusDescFull);
    before = now;
  };
  ends.push(gateway.subscribe(note));
  let isOpen = false;
  // This stands in for the page beneath. It connects as soon as the gateway is found, but only
  // until the settings page is open.
  const held = createHeldGateway({
    ...speaker,
    use: linkUses.gatewaySettings,
    mac: GATEWAY,
    open: () => !isOpen,
    changed({peripherals: [found], connectedId}) {
      if (found && !connectedId && !isOpen) void held.connect(found.id);
    },
  });
  await pass(8000);
  isOpen = true;
  // Made only after the link had its time to come up: settings that hear of a connection before
  // anything was read call start themselves, and it would run twice.
  const settings = createGatewaySettings({id: GATEWAY, appDomain: APP});
  void settings.start();
  ends.push(held.close, settings.close);
  // Hands a message straight to the listeners, as if the gateway had sent it. The list it returns
  // is the live one: it is emptied by each call, and goes on growing after it.
  const say = async (message: Record<string, unknown>) => {
    events.length = 0;
    eventEmitter.emit('GatewayMessage', {id: GATEWAY, message: {MsgType: '', ...message}});
    await pass(1000);
    return events;
  };
  return {
    building,
    settings,
    events,
    said,
    say,
    state: gateway.get,
    change: gateway.set,
    gateway: () => building.device(GATEWAY),
  };
}

test('its uplinks are read and tested, those without an address fail at once, whatever the pieces', async () => {
  const page = await open({faults: [{kind: 'split', bytes: 7}]});
  await pass(1000);
  // Wi-Fi has no address, so its failure is noted while the answer is still being read, before ETH
  // is even taken. The OK of ETH needs a question and an answer of its own, and so comes last.
  expect(page.events).toEqual(['WIFI is on', 'WIFI is linked: FAIL', 'ETH is on', 'LTE is off', 'ETH is linked: OK']);
  expect(page.state()).toMatchObject({url: APP, isRead: true, access: {ETH: {Local: 'OK', Server: 'OK'}}});
  expect(page.said).toEqual([]);
});

test('a gateway without a server is told that of the app, and read once when it is back', async () => {
  const page = await open({server: ''});
  await pass(5000);
  expect(page.gateway().server).toBe(`https://${APP}`);
  // The connection that comes while the domain is still being set does the reading and clears
  // needGetNetInfoOnce, so that start does not read a second time.
  expect(page.events.filter((event) => event === 'ETH is on')).toHaveLength(1);
  expect(page.said).not.toContain('Success');
  await pass(3000);
  expect(page.said.at(-1)).toBe('Success');
  expect(page.events.filter((event) => event === 'ETH is on')).toHaveLength(1);
});

test.each<[string, string, Fault[], string, string]>([
  ['is told as set when the gateway has it', 'eu.vorenta.example', [], 'Server domain setted', 'eu.vorenta.example'],
  [
    'is not when the gateway kept the old one',
    'eu.vorenta.example',
    [{kind: 'lost', of: 'SetServerDomain'}],
    'Fail',
    APP,
  ],
  [
    'is not when the gateway falls silent',
    'eu.vorenta.example',
    [{kind: 'unanswered', of: 'GetServerDomain'}],
    'Timeout, please try again',
    APP,
  ],
  ['is refused when it is none', 'localhost', [], 'Invalid domain', APP],
])('a new server domain %s', async (_, url, faults, said, kept) => {
  const page = await open();
  await pass(1000);
  // Ordered only now, as the page must first have learned the old domain: that is what it goes
  // back to when the new one is not confirmed.
  for (const fault of faults) page.building.order(fault);
  void page.settings.setServerDomain({url});
  await pass(15_000);
  expect([page.said.at(-1), page.state().url]).toEqual([said, kept]);
});

test('a refused Wi-Fi password says why, and after the right one Wi-Fi alone is tested', async () => {
  const page = await open();
  await pass(1000);
  expect(await page.say({MsgType: 'SetWifiCfgAck', StatusDesc: 'PASSWDERR'})).toEqual([
    'WifiPasswordError',
    'WIFI is linked: FAIL',
  ]);
  // The answers in this test are made up and no settings are sent, so the simulated gateway has to
  // be given its address by hand before it is read.
  page.building.change(GATEWAY, {
    uplinks: {
      WIFI: {Iface: 'WIFI', State: 'on', IP: '10.0.0.2', SSID: 'Office', Passwd: 'lighthouse'},
      ETH: {Iface: 'ETH', State: 'on', DHCP: 'enable'},
      LTE: {},
    },
  });
  expect(await page.say({MsgType: 'SetWifiCfgAck', StatusDesc: 'OK'})).toEqual(['WifiConnectSuccess']);
  await pass(5000);
  // The reading comes 5100 ms after the OK, within the 6000 that have passed. ETH is read too but
  // not tested, since the page follows Wi-Fi and ETH still has its earlier result.
  expect(page.events).toEqual(['WifiConnectSuccess', 'WIFI is on', 'ETH is on', 'WIFI is linked: OK']);
  expect(JSON.stringify(page.state())).not.toContain('lighthouse');
});

test('of several changes only the last one has the state read again, after its own time', async () => {
  const page = await open();
  await pass(1000);
  // With onOff true the answer to the switch only plans a reading; with false it would ask at once
  // and spoil the count.
  page.change({netSwitch: {iface: 'WIFI', onOff: true, until: 0}});
  await page.say({MsgType: 'SetNetSwitchAck'});
  await page.say({MsgType: 'SetEthCfgAck', StatusDesc: 'OK'});
  // The switch alone would be read at 3100 ms. The Ethernet answer comes at 1000 and needs 4100,
  // so the reading moves to 5100: nothing at 4900, and one reading of three uplinks by 5900.
  await pass(2900);
  expect(page.events).toEqual([]);
  await pass(1000);
  expect(page.events.filter((event) => / is (on|off)/.test(event))).toHaveLength(3);
});

test('a Wi-Fi that is still joining is not called failed because another uplink is switched off meanwhile', async () => {
  const page = await open();
  await pass(1000);
  noteAccess(GATEWAY, 'WIFI', {});
  noteChange(GATEWAY, {type: 'SetWifiCfg', iface: 'WIFI', fields: office});
  void sendMessage(GATEWAY, 'SetWifiCfg', office);
  await pass(1000);
  page.events.length = 0;
  page.change({netSwitch: {iface: 'ETH', onOff: false, until: uptime() + 10_000}});
  // Switching off has everything read at once, while Wi-Fi may have no address yet. Its settings
  // are still settling then, so it is taken without a test and not noted as failed.
  noteChange(GATEWAY);
  void sendMessage(GATEWAY, 'SetNetSwitch', {ETH: 'off'});
  await pass(15_000);
  expect(page.events.filter((event) => event.startsWith('WIFI is linked'))).toEqual(['WIFI is linked: OK']);
  expect(page.state().uplinks.ETH.State).toBe('off');
});

test.each<[string, boolean, Fault[], string[]]>([
  ['is told off when it is', false, [], ['ETH is off']],
  ['is told on when it is', true, [], ['ETH is on']],
  [
    'that the gateway refuses is told as it was, at once',
    false,
    [{kind: 'refused', of: 'SetNetSwitch'}],
    ['ETH is on'],
  ],
])('an uplink whose state changes late %s', async (_, onOff, faults, told) => {
  const page = await open();
  await pass(1000);
  if (onOff)
    page.building.change(GATEWAY, {
      uplinks: {...uplinksOf(page.gateway()), ETH: {Iface: 'ETH', State: 'off', IP: '10.0.0.2'}},
    });
  for (const fault of faults) page.building.order(fault);
  page.events.length = 0;
  page.change({netSwitch: {iface: 'ETH', onOff, until: Date.now() + 10_000}});
  // A refusal ends the waiting for the new state and is read at once, so half a second is enough.
  // Otherwise readings that still show the old state are dropped and asked for again after a
  // second.
  await Promise.all([
    sendMessage(GATEWAY, 'SetNetSwitch', {ETH: onOff ? 'on' : 'off'}),
    pass(faults.length ? 500 : 6000),
  ]);
  expect(page.events.filter((event) => /ETH is o/.test(event))).toEqual(told);
  expect(page.state().access.ETH).toEqual(told[0] === 'ETH is on' ? expect.objectContaining({Local: 'OK'}) : {});
});

test.each([
  ['on and off', [true, false], 'off'],
  ['off and on', [false, true], 'on'],
  ['on, off and on', [true, false, true], 'on'],
])(
  'an uplink that is switched %s within a second is told as the gateway has it in the end',
  async (_, presses, end) => {
    const page = await open();
    await pass(1000);
    // The opposite of the first press, so that this press has something to change.
    const State = presses[0] ? 'off' : 'on';
    page.building.change(GATEWAY, {
      uplinks: {...uplinksOf(page.gateway()), ETH: {Iface: 'ETH', State, IP: '10.0.0.2'}},
    });
    for (const onOff of presses) {
      page.change({netSwitch: {iface: 'ETH', onOff, until: uptime() + 10_000}});
      void sendMessage(GATEWAY, 'SetNetSwitch', {ETH: onOff ? 'on' : 'off'});
      // Shorter than the second after which a stale answer is asked for again, so the next press
      // falls into the waiting for the one before.
      await pass(800);
    }
    await pass(10_000);
    expect([uplinksOf(page.gateway()).ETH.State, page.state().uplinks.ETH.State]).toEqual([end, end]);
  },
);

test('a change that the gateway does not confirm is read all the same', async () => {
  const page = await open({faults: [{kind: 'unanswered', of: 'SetEthCfg'}]});
  await pass(1000);
  // Raises the counter without noting what was sent. The page then reads after the 8000 ms for
  // unconfirmed changes, and has nothing to compare the answer with.
  page.change({changes: 1});
  void sendMessage(GATEWAY, 'SetEthCfg', {DHCP: 'disable', IP: '10.0.0.9', Netmask: '255.0.0.0', Gateway: '10.0.0.1'});
  await pass(10_000);
  expect(page.state().uplinks.ETH).toMatchObject({DHCP: 'disable', IP: '10.0.0.9'});
});

const office = {SSID: 'Vorenta Office', Passwd: 'lighthouse'};
const fixed = {DHCP: 'disable', IP: '10.0.0.9', Netmask: '255.0.0.0', Gateway: '10.0.0.1', DNS: ''};
const settings: SentSettings[] = [
  {type: 'SetWifiCfg', iface: 'WIFI', fields: office},
  {type: 'SetEthCfg', iface: 'ETH', fields: fixed},
  {type: 'SetLteCfg', iface: 'LTE', fields: {APN: 'net', PIN: '1234'}},
];
/** what befalls the settings on their way, and whether the gateway has them in the end */
const troubles = {
  'whose answer is lost': true,
  'that are lost': false,
  'as the link ends': false,
  'right before the link ends': true,
  'to a silent gateway': undefined,
};
type Trouble = keyof typeof troubles;
// Three settings with five troubles each make 15 tests.
test.each(
  settings.flatMap((sent) => Object.keys(troubles).map((trouble) => [sent.type, trouble as Trouble, sent] as const)),
)('%s %s: the user learns what has become of it', async (type, trouble, sent) => {
  const page = await open();
  await pass(1000);
  // Undefined stands for a gateway that tells nothing at all: whether it has the settings cannot
  // be known, and the page can only report the timeout.
  const isTaken = troubles[trouble];
  if (isTaken === undefined) page.building.order({kind: 'lost'});
  if (trouble === 'that are lost') page.building.order({kind: 'lost', of: type});
  if (trouble === 'whose answer is lost') page.building.order({kind: 'unanswered', of: type});
  // Noted before it is sent: if no answer comes, the page compares the noted fields with what it
  // reads later, and acts as if the gateway had answered OK or TIMEOUT.
  noteChange(GATEWAY, sent);
  sendMessage(GATEWAY, type, sent.fields as never).catch(() => undefined);
  // Time for the settings to arrive, so that only the answer is lost with the link.
  if (trouble === 'right before the link ends') await pass(50);
  if (trouble.includes('link')) await bleCentral.disconnect(GATEWAY);
  await pass(30_000);
  // For LTE the outcome is told in a toast, for the other two by how far the uplink came.
  if (isTaken === undefined) expect(page.said.at(-1)).toBe('Timeout, please try again');
  else if (type === 'SetLteCfg') expect(page.said.at(-1)).toMatch(isTaken ? /^Reopen LTE/ : /^Save APN PIN fail/);
  else expect(page.state().access[sent.iface].Local).toBe(isTaken ? 'OK' : 'FAIL');
});

test('a new server domain that the gateway has taken is told though the link was lost meanwhile', async () => {
  const page = await open();
  await pass(1000);
  void page.settings.setServerDomain({url: 'eu.vorenta.example'});
  await pass(1000);
  page.building.change(GATEWAY, {isInReach: false});
  await pass(40_000);
  // The gateway has the new domain, but the page shows the last one it was told. It remembers the
  // new one as doubtful and settles that at the first answer after the link is back.
  expect([page.gateway().server, page.state().url]).toEqual(['https://eu.vorenta.example', APP]);
  page.building.change(GATEWAY, {isInReach: true});
  eventEmitter.emit('ReconnectPeripheral', GATEWAY);
  await pass(20_000);
  expect(page.state().url).toBe('eu.vorenta.example');
});

// After the title come the time from sending to the end of the link, the time out of reach, the
// last toast and the domain shown. 6050 lies just behind the 6000 that a gateway gets to take up a
// domain.
test.each<[string, number, number, string, string]>([
  ['as it is sent', 0, 0, 'Fail', APP],
  ['right after it was sent', 50, 0, 'Server domain setted', 'eu.vorenta.example'],
  ['as the gateway is asked for it', 6050, 0, 'Server domain setted', 'eu.vorenta.example'],
  ['as it is sent, for long,', 0, 40_000, 'Fail', APP],
])('of a new server domain the page tells what has become of it when the link ends %s', async (...given) => {
  const [, afterMs, awayMs, said, kept] = given;
  const page = await open();
  await pass(1000);
  void page.settings.setServerDomain({url: 'eu.vorenta.example'});
  await pass(afterMs);
  if (awayMs) page.building.change(GATEWAY, {isInReach: false});
  else await bleCentral.disconnect(GATEWAY);
  await pass(awayMs);
  page.building.change(GATEWAY, {isInReach: true});
  await pass(15_000);
  expect([page.said.at(-1), page.state().url, page.state().link]).toEqual([said, kept, 'linked']);
});

test('a gateway that loses its power while it gets its first server has it when it is back', async () => {
  // Lost only once: nothing has been read by then, so the next connection runs start again, and
  // the second try gets through.
  const page = await open({server: '', faults: [{kind: 'lost', of: 'SetServerDomain', times: 1}]});
  await pass(1000);
  page.building.change(GATEWAY, {isPowered: false});
  await pass(40_000);
  page.building.change(GATEWAY, {isPowered: true});
  eventEmitter.emit('ReconnectPeripheral', GATEWAY);
  await pass(40_000);
  expect([page.gateway().server, page.state().url, page.state().isRead]).toEqual([`https://${APP}`, APP, true]);
});

test('how far a gateway came is not known while it has no power, and told anew when it is back', async () => {
  const page = await open();
  await pass(1000);
  // With Wi-Fi as the followed uplink, ETH is tested on return only because its access was emptied
  // when the link was lost.
  page.change({netSwitch: {iface: 'WIFI', onOff: true, until: 0}});
  page.building.change(GATEWAY, {isPowered: false});
  for (const link of ['lost', 'failed']) {
    await pass(15_000);
    expect([page.state().link, page.state().access.ETH]).toEqual([link, {}]);
  }
  page.building.change(GATEWAY, {isPowered: true});
  await pass(40_000);
  expect(page.state()).toMatchObject({link: 'linked', access: {WIFI: {Local: 'FAIL'}, ETH: {Server: 'OK'}}});
});

test('one odd field in what a gateway tells costs only itself', async () => {
  const page = await open();
  await pass(1000);
  // Objects, lists and null are left out of the state, while the number 7 is kept as the text '7'.
  const odd = {IP: {}, DNS: ['1.1.1.1'], SSID: 7, Gateway: null};
  const uplinks = {
    WIFI: {...odd, Iface: 'WIFI', State: 'on'},
    ETH: null,
    LTE: {Iface: 'LTE', State: 'off', APN: 'net'},
  };
  page.building.change(GATEWAY, {uplinks: uplinks as never});
  page.settings.getNetInfo();
  await pass(1000);
  expect(page.state().uplinks).toEqual({
    WIFI: {Iface: 'WIFI', State: 'on', SSID: '7'},
    ETH: {},
    LTE: {Iface: 'LTE', State: 'off', APN: 'net'},
  });
});

test('a gateway that says nothing is told as such, and can be asked again', async () => {
  const page = await open({faults: [{kind: 'unanswered', of: 'GetNetInfo', times: 1}]});
  // Beyond the 7000 ms after which an unread gateway counts as silent.
  await pass(9000);
  expect(page.state()).toMatchObject({isRead: false, isSilent: true});
  page.settings.getNetInfo();
  await pass(1000);
  expect(page.state()).toMatchObject({isRead: true, isSilent: false});
  page.settings.close();
  // Run here and not after the test, as the timers are to be counted once all is closed. The
  // settings are thereby closed twice.
  ends.splice(0).forEach((end) => void end());
  await pass(10_000);
  expect(vi.getTimerCount()).toBe(0);
});
