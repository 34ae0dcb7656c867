// What the settings page of a gateway does over the link that the page beneath it holds: it alone reads what the gateway
// says, and hands it on to the pages above it.

import {type NetAccess, type NetInfoEntry, type Uplink, uplinks, type WifiCfg} from '../../../common/gatewayRecords';
import {sendMessage} from '../../../mesh/deviceLink/conversation';
import type {LinkRequest, LinkRequests} from '../../../mesh/deviceLink/messages';
import {toasts} from '../../../platform/toasts';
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

const wifiTexts: Record<string, string> = {
  OK: 'WifiConnectSuccess',
  NOTFOUND: 'WifiNotFound',
  PASSWDERR: 'WifiPasswordError',
  TIMEOUT: 'WifiTimeout',
  UNKNOW: 'WifiUnknownError',
  UNKNOWN: 'WifiUnknownError',
};

/** What was changed last; only that is tested next. The pages of the uplinks write it. */
export interface NetSwitch {
  iface: '' | Uplink;
  onOff: boolean;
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

const isOk = ({StatusDesc}: {StatusDesc?: unknown}) => StatusDesc === 'OK';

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
    change({uplinks: {...state.uplinks, [uplink]: entry}, isRead: true, isSilent: false});
  }

  const readers: Record<string, (message: Record<string, unknown>) => void> = {
    GetNetInfoAck({NetInfo}) {
      const entries: (NetInfoEntry | null)[] = Array.isArray(NetInfo) ? NetInfo : [];
      for (const uplink of uplinks) takeNetInfo(uplink, entries.find((entry) => entry?.Iface === uplink) ?? undefined);
      varSetNetSwitch.iface = '';
    },
    GetNetAccessAck: takeAccess,
    SetNetSwitchAck: () => (varSetNetSwitch.onOff ? getNetInfoIn(SWITCHED_ON_MS) : getNetInfo()),
    GetWifiScanAck: ({WifiScanInfo}) =>
      eventEmitter.emit('GetWifiScanAck', Array.isArray(WifiScanInfo) ? WifiScanInfo : undefined),
    SetWifiCfgAck(answer) {
      const StatusDesc = String(answer.StatusDesc);
      const wifiCfg = {StatusDesc, StatusDescFull: wifiTexts[StatusDesc]};
      change({wifiCfg});
      if (isOk(answer)) {
        varSetNetSwitch.iface = 'WIFI';
        getNetInfoIn(WIFI_SET_MS);
      } else {
        eventEmitter.emit('SetWifiCfgAck', wifiCfg);
        failAccess('WIFI');
      }
    },
    SetEthCfgAck(answer) {
      if (!isOk(answer)) return failAccess('ETH');
      varSetNetSwitch.iface = 'ETH';
      getNetInfoIn(ETHERNET_SET_MS);
    },
    SetLteCfgAck: (answer) =>
      isOk(answer) ? say('ReopenLteWithNewApnPin', {ms: 3500}) : say('SaveApnPinFail', {isError: true}),
    GetServerDomainAck({URL}) {
      const url = typeof URL === 'string' ? URL : '';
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
    if (!state.isRead) getNetInfo();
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
    if (isSet) say(isInit ? 'Success' : 'ServerDomainSetted', {isModal: true});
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
