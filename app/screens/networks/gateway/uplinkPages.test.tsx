/*
 * Opens the Ethernet, LTE and WiFi pages on one pretended gateway, 'G', and checks what they show
 * and what they write to it. `open` seeds the gateway's shared state, draws the page and hands
 * back helpers: presses and typing go in through the page, messages come out in `written`, and
 * `tell` plays the part of the gateway's reports by changing the state directly. No answer comes
 * by itself, so a test either tells one or lets the time run out. That state outlives a page, so
 * each test ends with `close`.
 */
import {act, type ComponentType} from 'react';
import {Provider} from 'react-redux';
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import type {NetInfoEntry} from '../../../common/gatewayRecords';
import {provide} from '../../../platform/backing';
import {ToastHost} from '../../../shell/toasts/ToastHost';
import {configureStore} from '../../../store/configureStore';
import {LayoutComponent as ConfigEth} from '../ConfigEth';
import {LayoutComponent as ConfigLte} from '../ConfigLte';
import {LayoutComponent as ConfigWifi} from '../ConfigWifi';
import {forgetGateway, type GatewayState, gatewayOf} from './gatewayState';
import type {UplinkPageProps} from './useUplink';

// Waits such as the 12 s for a switch pass at once, when a test calls `pass`.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A page of an uplink as the settings page opens it, and what it writes to the gateway. */
async function open(Page: ComponentType<UplinkPageProps>, uplink: NetInfoEntry) {
  const written: Record<string, unknown>[] = [];
  // An object, since the write below looks at it on each call: a test can lose the link while the
  // page is open.
  const link = {isLost: false};
  provide({
    bleCentral: {
      async write(_id: string, _service: string, _characteristic: string, data: Uint8Array) {
        if (link.isLost) throw new Error('lost');
        // The UUID is left out, so that tests compare only the message type and its fields.
        const {UUID, ...message} = JSON.parse(new TextDecoder().decode(data));
        written.push(message);
      },
    } as never,
  });
  const navigation = {goBack: vi.fn()};
  const page = await drawing();
  const store = configureStore();
  const gateway = gatewayOf('G');
  // Inside `act`, so that the effects through which a page takes its news have run before the next
  // expectation.
  const tell = (changes: Partial<GatewayState>) => act(async () => gateway.set(changes));
  // Replaces the one uplink that the entry names and keeps the other two. An entry without `Iface`
  // would land under an empty key, where no page looks.
  const ofUplink = (entry: NetInfoEntry) => ({uplinks: {...gateway.get().uplinks, [entry.Iface ?? '']: entry}});
  // Set before the page is drawn: `useUplink` starts from the entry it finds, and `useNews` does
  // not call for that one.
  gateway.set(ofUplink(uplink));
  await page.draw(
    <Provider store={store}>
      <Page navigation={navigation} route={{params: {peripheralData: {id: 'G'}}}} />
      <ToastHost />
    </Provider>,
  );
  // The row of a switch has its name too.
  const switchOf = (label: string) => document.querySelector<HTMLElement>(`[role=switch][aria-label="${label}"]`);
  return {
    ...page,
    written,
    link,
    navigation,
    // The text 'true' or 'false', or undefined when no such switch is drawn.
    switchOf: (label: string) => switchOf(label)?.getAttribute('aria-checked'),
    // Does nothing when the switch is not there, so a wrong label shows only in the expectations
    // that follow.
    toggle: (label: string) => act(async () => switchOf(label)?.click()),
    pass: (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms)),
    tell,
    tellUplink: (entry: NetInfoEntry) => tell(ofUplink(entry)),
    // The page goes first, so that it does not take the reset for news. Without the reset the next
    // test would start with the uplinks, access and networks of this one.
    async close() {
      await page.draw();
      forgetGateway('G');
    },
  };
}

test('a switch shows what the gateway has, not what was asked for', async () => {
  const page = await open(ConfigLte, {Iface: 'LTE', State: 'off'});
  await page.toggle('Config LTE');
  expect(page.written).toEqual([{MsgType: 'SetNetSwitch', LTE: 'on'}]);
  // The wanted position shows while the answer is awaited, as `asked` goes before `isOn`.
  expect(page.switchOf('Config LTE')).toBe('true');
  // The entry says 'on', yet without a card the switch falls back to off.
  await page.tellUplink({Iface: 'LTE', State: 'on', SimPlug: 'removed'});
  expect(page.text()).toContain('SIM card is not inserted');
  expect(page.switchOf('Config LTE')).toBe('false');
  await page.toggle('Config LTE');
  // One second more than the 12 s that a switch is waited for. Nothing was told, so the wait ends
  // with the position known before.
  await page.pass(13_000);
  expect(page.text()).toContain('Timeout, please try again');
  expect(page.switchOf('Config LTE')).toBe('false');
  // Now the write itself fails. The switch is released at once, without the 12 s, and the toast's
  // title and its detail read as one word here.
  page.link.isLost = true;
  await page.toggle('Config LTE');
  expect(page.text()).toContain('FailDisconnected');
  expect(page.switchOf('Config LTE')).toBe('false');
  await page.close();
});

test('bars stop when the gateway is lost for good, and move on when it is back', async () => {
  const page = await open(ConfigWifi, {Iface: 'WIFI', State: 'on'});
  await page.tell({networks: [{SSID: 'Open', RSSI: -70, Encryption: 'no'}]});
  await page.press('Open, -70 dBm');
  // Counts the bars that still move; full, empty and failed ones do not have this role. With
  // nothing told of `Local` and `Server`, `linkBars` gives 'moving' twice.
  const bars = () =>
    document.querySelectorAll('[role=progressbar]:is([aria-label=Router], [aria-label=Server])').length;
  expect(bars()).toBe(2);
  // A link that is lost may yet be found again, so both bars go on until it has 'failed'.
  await page.tell({link: 'lost'});
  expect(bars()).toBe(2);
  await page.tell({link: 'failed'});
  expect([bars(), page.text().includes('Disconnected')]).toEqual([0, true]);
  // `Local` is 'OK', which fills the router's bar; `Server` is still untold, so one bar moves.
  await page.tell({link: 'linked', access: {WIFI: {Local: 'OK'}, ETH: {}, LTE: {}}});
  expect(bars()).toBe(1);
  await page.close();
});

test('a gateway counts as connected when it has reached the router, not when it has taken the password', async () => {
  const page = await open(ConfigWifi, {Iface: 'WIFI', State: 'on'});
  await page.tell({networks: [{SSID: 'Open', RSSI: -70, Encryption: 'no'}]});
  await page.press('Open, -70 dBm');
  // 'OK' here only keeps `linkBars` from giving 'failed'. Success waits for `Local`, which comes
  // with the access below.
  await page.tell({wifiCfg: {StatusDesc: 'OK', StatusDescFull: 'WifiConnectSuccess'}});
  expect(page.text()).not.toContain('WIFI connect success');
  await page.tell({access: {WIFI: {Local: 'OK'}, ETH: {}, LTE: {}}});
  expect(page.text()).toContain('WIFI connect success');
  await page.close();
});

test('an address that is taken from the router is asked for at once, one of its own when it is whole', async () => {
  const page = await open(ConfigEth, {Iface: 'ETH', State: 'on', DHCP: 'enable', IP: '10.0.0.2', Netmask: '255.0.0.0'});
  // Turning the automatic address off sends nothing yet: the gateway's address is still missing,
  // and Save names it instead of writing.
  await page.toggle('Automatic IP assignment');
  await page.press('Save');
  expect(page.text()).toContain('Enter gateway');
  expect(page.written).toEqual([]);
  // The report brings the missing `Gateway`. The empty `DNS` does not hold Save back and is sent
  // as it is.
  await page.tellUplink({
    ...{Iface: 'ETH', State: 'on', DHCP: 'disable'},
    ...{IP: '10.0.0.2', Netmask: '255.0.0.0', Gateway: '10.0.0.1', DNS: ''},
  });
  await page.press('Save');
  // Turning it on needs no Save and sends no address fields.
  await page.toggle('Automatic IP assignment');
  expect(page.written).toEqual([
    {MsgType: 'SetEthCfg', DHCP: 'disable', IP: '10.0.0.2', Netmask: '255.0.0.0', Gateway: '10.0.0.1', DNS: ''},
    {MsgType: 'SetEthCfg', DHCP: 'enable'},
  ]);
  await page.close();
});

test('what is typed stays while the gateway tells of its uplinks, until it was sent and is told back', async () => {
  const told = {Iface: 'ETH', State: 'on', DHCP: 'disable', IP: '10.0.0.2', Netmask: '255.0.0.0', Gateway: '10.0.0.1'};
  const page = await open(ConfigEth, told);
  const address = () => (page.find('IP') as HTMLInputElement).value;
  await page.type('IP', '10.0.0.7');
  // A copy, because `useNews` compares by identity: the same object again would not count as a
  // report, and the test would prove nothing.
  await page.tellUplink({...told});
  expect(address()).toBe('10.0.0.7');
  await page.press('Save');
  await page.tellUplink({...told, IP: '10.0.0.8'});
  expect(address()).toBe('10.0.0.8');
  await page.toggle('Automatic IP assignment');
  expect(page.switchOf('Automatic IP assignment')).toBe('true');
  // The router was not reached, so the switch goes back to the 'disable' of the last report.
  await page.tell({access: {WIFI: {}, ETH: {Local: 'FAIL'}, LTE: {}}});
  expect(page.switchOf('Automatic IP assignment')).toBe('false');
  await page.close();
});

test('a typed address stays when the gateway has not taken it, and is not sent while Ethernet is off', async () => {
  const told = {Iface: 'ETH', State: 'on', DHCP: 'disable', IP: '10.0.0.2', Netmask: '255.0.0.0', Gateway: '10.0.0.1'};
  const page = await open(ConfigEth, told);
  await page.type('IP', '10.0.0.7');
  await page.press('Save');
  await page.tell({untaken: 'ETH'});
  await page.tellUplink({...told});
  expect((page.find('IP') as HTMLInputElement).value).toBe('10.0.0.7');
  await page.tellUplink({...told, State: 'off'});
  await page.press('Save');
  expect(page.text()).toContain('Ethernet is off');
  // The one message is from the first Save; the second was held back.
  expect(page.written).toHaveLength(1);
  await page.close();
});

test('a mobile uplink without its card leaves its access point as it was typed and sent', async () => {
  const page = await open(ConfigLte, {Iface: 'LTE', State: 'on', SimPlug: 'inserted', APN: 'net', PIN: '1'});
  const access = () => (page.find('APN') as HTMLInputElement).value;
  await page.type('APN', 'internet');
  await page.press('Save');
  // The empty `APN` of a gateway without its card must not wipe the field. The edits still count
  // as sent, so the next report with a card replaces them by 'other'.
  await page.tellUplink({Iface: 'LTE', State: 'on', SimPlug: 'removed', APN: '', PIN: ''});
  expect(access()).toBe('internet');
  await page.tellUplink({Iface: 'LTE', State: 'on', SimPlug: 'inserted', APN: 'other', PIN: '1'});
  expect(access()).toBe('other');
  await page.close();
});

test('a hidden network asks for its name, and for a password only where it has one', async () => {
  const page = await open(ConfigWifi, {Iface: 'WIFI', State: 'on'});
  // An empty name and a missing one both make a hidden network.
  await page.tell({
    networks: [
      {SSID: '', RSSI: -50, Encryption: 'no'},
      {RSSI: -60, Encryption: 'yes'},
    ],
  });
  await page.press('Hidden network, -50 dBm');
  await page.type('Ssid', 'Cellar');
  await page.press('Save');
  // The last message only, as the page has already written `GetWifiScan` on opening.
  expect(page.written.at(-1)).toEqual({MsgType: 'SetWifiCfg', SSID: 'Cellar', Passwd: ''});
  await page.press('Hidden network, Password, -60 dBm');
  await page.type('Ssid', 'Attic');
  await page.type('Password', 'secret');
  await page.press('Save');
  expect(page.written.at(-1)).toEqual({MsgType: 'SetWifiCfg', SSID: 'Attic', Passwd: 'secret'});
  await page.close();
});

test('a gateway that hears no network leads back, a silent one asks for the name', async () => {
  const page = await open(ConfigWifi, {Iface: 'WIFI', State: 'on'});
  expect(page.written).toEqual([{MsgType: 'GetWifiScan'}]);
  // With no list told by now, the page offers a field for the name instead.
  await page.pass(12_000);
  expect(page.find('Ssid')).toBeDefined();
  await page.press('Save');
  expect(page.text()).toContain("SSID can't be empty");
  // The state held an empty list from the start and the page stayed; only a list that is told
  // leads back.
  await page.tell({networks: []});
  expect(page.navigation.goBack).toHaveBeenCalledOnce();
  await page.close();
});

test('open networks are joined at once, and a password is kept for its own network', async () => {
  const page = await open(ConfigWifi, {Iface: 'WIFI', State: 'on', SSID: 'Mine', IP: '10.0.0.2', Passwd: '*'});
  await page.tell({
    networks: [
      {SSID: 'Open', RSSI: -70, Encryption: 'no'},
      {SSID: 'Mine', RSSI: -50, Encryption: 'yes'},
      {SSID: 'Closed', RSSI: -91, Encryption: 'yes'},
      {SSID: 'Other'},
    ],
  });
  // The network that the gateway is already on is not offered among the others.
  expect(page.find('Mine, Password, -50 dBm')).toBeUndefined();
  await page.press('Open, -70 dBm');
  // Written by the press alone, with an empty password.
  expect(page.written.at(-1)).toEqual({MsgType: 'SetWifiCfg', SSID: 'Open', Passwd: ''});
  const password = () => page.find('Password') as HTMLInputElement;
  await page.press('Closed, Password, -91 dBm');
  // The space at the end must stay while typing, or a password with a space inside could not be
  // entered. Only what is sent loses its outer spaces: ' se cret ' becomes 'se cret'.
  await page.type('Password', 'se ');
  expect(password().value).toBe('se ');
  await page.type('Password', ' se cret ');
  await page.press('Save');
  expect(page.written.at(-1)).toEqual({MsgType: 'SetWifiCfg', SSID: 'Closed', Passwd: 'se cret'});
  // Nothing is known of its strength or encryption, so a password is asked for, and the one typed
  // for 'Closed' must not turn up here.
  await page.press('Other, ? dBm');
  expect(password().value).toBe('');
  await page.close();
});
