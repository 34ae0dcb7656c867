// What the settings page of a gateway does over the link that the page beneath it holds: it alone reads what the gateway
// says, and hands it on to the pages above it.

import {type NetAccess, type NetInfoEntry, type Uplink, uplinks, type WifiCfg} from '../../../common/gatewayRecords';
import {sendMessage} from '../../../mesh/deviceLink/conversation';
import {isRefusal, type LinkMessage, type LinkRequest, type LinkRequests} from '../../../mesh/deviceLink/messages';
import {toasts} from '../../../platform/toasts';
import {uptime} from '../../../platform/uptime';
import {type AppEvents, eventEmitter} from '../../../utils/eventEmitter';
import {LOG} from '../../../utils/log';
import {say} from '../../../utils/say';
import {isDomain} from '../../../utils/validators';
import {getServerDomain, writeServerDomain} from './serverDomain';

const log = LOG.extend('GATEWAY');

/** until a gateway has taken up new settings, and its state is worth reading */
export const SWITCHED_ON_MS = 3100;
const ETHERNET_SET_MS = 4100;
const WIFI_SET_MS = 5100;
const DOMAIN_SET_MS = 6000;
const ANSWER_MS = 7000;
const ASK_AGAIN_MS = 1000;

const wifiTexts = new Map([
  ['OK', 'WifiConnectSuccess'],
  ['NOTFOUND', 'WifiNotFound'],
  ['PASSWDERR', 'WifiPasswordError'],
  ['TIMEOUT', 'WifiTimeout'],
  ['UNKNOW', 'WifiUnknownError'],
  ['UNKNOWN', 'WifiUnknownError'],
]);

/** What was changed last; only that is tested next. The pages of the uplinks write it. */
export interface NetSwitch {
  iface: '' | Uplink;
  onOff: boolean;
  /** ms; until then the gateway may still tell the old position */
  until?: number;
}

export interface GatewayState {
  isConnected: boolean;
  /** host of its server as last told */
  url: string;
  uplinks: Record<Uplink, NetInfoEntry>;
  access: Record<Uplink, NetAccess>;
  wifiCfg: WifiCfg;
  /** The gateway has told of its uplinks. */
  isRead: boolean;
  /** It was asked, and has not. */
  isSilent: boolean;
}

interface Options {
  id: string;
  /** host of the app's own server, for a gateway without one */
  appDomain: string;
  changed(state: GatewayState): void;
}

const nothing = () => ({WIFI: {}, ETH: {}, LTE: {}});

/** Without an address or a mobile link there is nothing to test. */
const hasFailed: Record<Uplink, (entry: NetInfoEntry) => boolean> = {
  WIFI: ({IP}) => !IP,
  ETH: ({DHCP, IP}) => DHCP !== 'enable' && !IP,
  LTE: ({DialState}) => DialState !== 'success',
};

const isOk = ({StatusDesc}: LinkMessage) => StatusDesc === 'OK';

export function createGatewaySettings({id, appDomain, changed}: Options) {
  const varSetNetSwitch: NetSwitch = {iface: '', onOff: false};
  let state: GatewayState = {
    isConnected: true,
    url: '',
    uplinks: nothing(),
    access: nothing(),
    wifiCfg: {},
    isRead: false,
    isSilent: false,
  };
  /** A gateway without a server is told one before; it drops the link then, and is read when it is back. */
  let needGetNetInfoOnce = true;
  let getNetInfoTimer: ReturnType<typeof setTimeout> | undefined;
  let silenceTimer: ReturnType<typeof setTimeout> | undefined;
  let isClosed = false;
  let isBlocking = false;
  let latestDomain = 0;

  const change = (changes: Partial<GatewayState>) => {
    state = {...state, ...changes};
    if (!isClosed) changed(state);
  };
  const send = <R extends LinkRequest>(type: R, fields: LinkRequests[R]) =>
    sendMessage(id, type, fields).catch((error) => log.debug(`${type} could not be written:`, error));

  function getNetInfo() {
    needGetNetInfoOnce = false;
    clearTimeout(silenceTimer);
    if (!state.isRead) {
      change({isSilent: false});
      silenceTimer = setTimeout(() => change({isSilent: !state.isRead}), ANSWER_MS);
    }
    void send('GetNetInfo', {});
  }
  const getNetInfoIn = (ms: number) => {
    clearTimeout(getNetInfoTimer);
    getNetInfoTimer = setTimeout(getNetInfo, ms);
  };

  function takeAccess(answer: NetAccess) {
    const uplink = uplinks.find((each) => each === answer.Iface);
    if (uplink) change({access: {...state.access, [uplink]: answer}});
    eventEmitter.emit('GetNetAccessAck', answer);
  }
  const failAccess = (Iface: Uplink) => takeAccess({Iface, Local: 'FAIL', Server: 'FAIL'});

  function takeNetInfo(uplink: Uplink, told?: NetInfoEntry) {
    // No page needs more of a password than whether there is one.
    const entry = {...told, ...(told?.Passwd && {Passwd: '*'})};
    if (told) {
      eventEmitter.emit('GetNetInfoAck', entry);
      if (entry.State === 'on') {
        if (hasFailed[uplink](entry)) failAccess(uplink);
        else if (['', uplink].includes(varSetNetSwitch.iface)) void send('GetNetAccess', {Iface: uplink});
      }
    }
    change({
      uplinks: {...state.uplinks, [uplink]: entry},
      // How far it came before it was switched off says nothing of the next time.
      access: entry.State === 'on' ? state.access : {...state.access, [uplink]: {}},
      isRead: true,
      isSilent: false,
    });
  }

  /** Only this uplink is tested next. */
  const follow = (iface: Uplink, ms: number) => {
    Object.assign(varSetNetSwitch, {iface, until: 0});
    getNetInfoIn(ms);
  };

  const readers: Record<string, (message: LinkMessage) => void> = {
    GetNetInfoAck({NetInfo = []}) {
      const {iface, onOff, until = 0} = varSetNetSwitch;
      const switched = NetInfo.find(({Iface}) => Iface === iface);
      if (switched && (switched.State === 'on') !== onOff && uptime() < until) return getNetInfoIn(ASK_AGAIN_MS);
      const entryOf = (uplink: Uplink) => NetInfo.find(({Iface}) => Iface === uplink);
      for (const uplink of uplinks) takeNetInfo(uplink, entryOf(uplink));
      Object.assign(varSetNetSwitch, {iface: '', until: 0});
    },
    GetNetAccessAck: takeAccess,
    SetNetSwitchAck(answer) {
      if (isRefusal(answer)) varSetNetSwitch.until = 0;
      if (varSetNetSwitch.onOff && !isRefusal(answer)) getNetInfoIn(SWITCHED_ON_MS);
      else getNetInfo();
    },
    GetWifiScanAck: ({WifiScanInfo}) => eventEmitter.emit('GetWifiScanAck', WifiScanInfo),
    SetWifiCfgAck(answer) {
      const {StatusDesc = ''} = answer;
      const wifiCfg = {StatusDesc, StatusDescFull: wifiTexts.get(StatusDesc)};
      change({wifiCfg});
      if (isOk(answer)) follow('WIFI', WIFI_SET_MS);
      else {
        eventEmitter.emit('SetWifiCfgAck', wifiCfg);
        failAccess('WIFI');
      }
    },
    SetEthCfgAck(answer) {
      if (isOk(answer)) follow('ETH', ETHERNET_SET_MS);
      else failAccess('ETH');
    },
    SetLteCfgAck: (answer) =>
      isOk(answer) ? say('ReopenLteWithNewApnPin', {ms: 3500}) : say('SaveApnPinFail', {isError: true}),
    GetServerDomainAck({URL: url = ''}) {
      change({url});
      eventEmitter.emit('GetServerDomainAck', url);
    },
  };

  const take = ({id: from, message}: AppEvents['GatewayMessage']) => {
    if (from === id && Object.hasOwn(readers, message.MsgType)) readers[message.MsgType](message);
  };
  const handleConnected = (gateway: {id: string}) => {
    if (gateway.id !== id) return;
    change({isConnected: true});
    // What it said meanwhile is lost, and so is what it was asked.
    if (state.isRead) getNetInfoIn(SWITCHED_ON_MS);
    else getNetInfo();
  };
  const handleDisconnected = (gateway?: {id: string}) => {
    if (gateway?.id === id) change({isConnected: false});
  };

  /** False when nothing was sent. */
  async function setServerDomain({url, isInit = false}: {url?: string; isInit?: boolean}): Promise<boolean> {
    if (!url || !isDomain(url)) {
      say(url ? 'InvalidDomain' : 'PleaseSelectServerDomain');
      return false;
    }
    const before = state.url;
    const turn = ++latestDomain;
    isBlocking = true;
    say(isInit ? 'InitializingGatewayConfigure' : 'SettingServerDomain', {ms: DOMAIN_SET_MS, isModal: true});
    change({url});
    const isSet = await writeServerDomain(id, url, DOMAIN_SET_MS).catch((error) => {
      log.debug('The server domain was not confirmed:', error);
      if (turn === latestDomain) change({url: before});
      return undefined;
    });
    if (isClosed || turn !== latestDomain) return true;
    isBlocking = false;
    if (isSet) say(isInit ? 'Success' : 'ServerDomainSetted');
    else say(isSet === undefined ? 'TimeoutPleaseTryAgain' : 'Fail', {isError: true});
    return true;
  }

  async function start(): Promise<void> {
    try {
      const url = await getServerDomain(id);
      if (!url && !isClosed) await setServerDomain({url: appDomain, isInit: true});
    } catch (error) {
      log.debug('The server domain could not be read:', error);
    }
    // It may have kept the link, or have been sent nothing.
    if (!isClosed && needGetNetInfoOnce) getNetInfo();
  }

  eventEmitter.on('GatewayMessage', take);
  eventEmitter.on('ConnectedPeripheral', handleConnected);
  eventEmitter.on('DisconnectedPeripheral', handleDisconnected);

  return {
    varSetNetSwitch,
    start,
    getNetInfo,
    setServerDomain,
    close(): void {
      isClosed = true;
      clearTimeout(getNetInfoTimer);
      clearTimeout(silenceTimer);
      if (isBlocking) toasts.hide();
      eventEmitter.off('GatewayMessage', take);
      eventEmitter.off('ConnectedPeripheral', handleConnected);
      eventEmitter.off('DisconnectedPeripheral', handleDisconnected);
    },
  };
}
