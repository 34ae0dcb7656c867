// What the settings page of a gateway does over the link that the page beneath it holds: it alone reads what the gateway
// says, and notes it for the pages above it.

import {type NetAccess, type NetInfoEntry, type Uplink, uplinks} from '../../../common/gatewayRecords';
import {t} from '../../../configs/t';
import {sendMessage} from '../../../mesh/deviceLink/conversation';
import {isRefusal, type LinkMessage, type LinkRequest, type LinkRequests} from '../../../mesh/deviceLink/messages';
import {toasts} from '../../../platform/toasts';
import {uptime} from '../../../platform/uptime';
import {type AppEvents, eventEmitter} from '../../../utils/eventEmitter';
import {LOG} from '../../../utils/log';
import {say} from '../../../utils/say';
import {isDomain} from '../../../utils/validators';
import {
  forgetGateway,
  type GatewayState,
  gatewayOf,
  type NetSwitch,
  noteAccess,
  type SentSettings,
  settingOf,
  unread,
} from './gatewayState';
import {getServerDomain, writeServerDomain} from './serverDomain';

const log = LOG.extend('GATEWAY');

/** until a gateway has taken up new settings, and its state is worth reading */
export const SWITCHED_ON_MS = 3100;
const ETHERNET_SET_MS = 4100;
const WIFI_SET_MS = 5100;
const DOMAIN_SET_MS = 6000;
/** for changes that the gateway does not confirm */
const UNCONFIRMED_MS = 8000;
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

interface Options {
  id: string;
  /** host of the app's own server, for a gateway without one */
  appDomain: string;
}

/** Without an address or a mobile link there is nothing to test. */
const hasFailed: Record<Uplink, (entry: NetInfoEntry) => boolean> = {
  WIFI: ({IP}) => !IP,
  ETH: ({DHCP, IP}) => DHCP !== 'enable' && !IP,
  LTE: ({DialState}) => DialState !== 'success',
};

/** by which a gateway shows that it has taken settings; nothing tells of passwords */
const signs = ['SSID', 'DHCP', 'IP', 'APN'] as const;
const isTakenBy = ({fields}: SentSettings, entry: NetInfoEntry = {}) =>
  signs.every((sign) => fields[sign] === undefined || fields[sign] === entry[sign]);

const isOk = ({StatusDesc}: LinkMessage) => StatusDesc === 'OK';

export function createGatewaySettings({id, appDomain}: Options) {
  const gateway = gatewayOf(id);
  /** A gateway without a server is told one before; it drops the link then, and is read when it is back. */
  let needGetNetInfoOnce = false;
  let readTimer: ReturnType<typeof setTimeout> | undefined;
  /** when the gateway will have taken up each change, by what it was sent */
  const settling = new Map<LinkRequest, number>();
  let askAgainTimer: ReturnType<typeof setTimeout> | undefined;
  let silenceTimer: ReturnType<typeof setTimeout> | undefined;
  let isClosed = false;
  let isBlocking = false;
  let latestDomain = 0;
  let toldDomain = '';
  /** was sent, and the gateway has not told whether it has it */
  let doubtfulDomain = '';
  let seenChanges = gateway.get().changes;
  let seenSent: SentSettings | undefined;

  const change = (changes: Partial<GatewayState>) => {
    if (!isClosed) gateway.set(changes);
  };
  const send = <R extends LinkRequest>(type: R, fields: LinkRequests[R]) =>
    sendMessage(id, type, fields).catch((error) => log.debug(`${type} could not be written:`, error));

  function getNetInfo() {
    needGetNetInfoOnce = false;
    clearTimeout(askAgainTimer);
    clearTimeout(silenceTimer);
    if (!gateway.get().isRead) {
      change({isSilent: false});
      silenceTimer = setTimeout(() => change({isSilent: !gateway.get().isRead}), ANSWER_MS);
    } else silenceTimer = setTimeout(tellSilence, ANSWER_MS);
    void send('GetNetInfo', {});
  }
  /** After the last change everything is read once more: until all have settled, a gateway may tell anything. */
  function readLater(): void {
    clearTimeout(readTimer);
    readTimer = undefined;
    if (!settling.size) return;
    const read = () => {
      readTimer = undefined;
      settling.clear();
      getNetInfo();
      void send('GetServerDomain', {});
    };
    readTimer = setTimeout(read, Math.max(...settling.values()) - uptime());
  }
  const readIn = (ms: number, change: LinkRequest) => {
    settling.set(change, uptime() + ms);
    readLater();
  };
  const followChanges = () => {
    const {changes, sent} = gateway.get();
    if (changes !== seenChanges) readIn(UNCONFIRMED_MS, sent && sent !== seenSent ? sent.type : 'SetNetSwitch');
    seenChanges = changes;
    seenSent = sent;
  };

  function takeAccess(answer: NetAccess) {
    const uplink = uplinks.find((each) => each === answer.Iface);
    if (uplink) noteAccess(id, uplink, answer);
  }
  const failAccess = (Iface: Uplink) => takeAccess({Iface, Local: 'FAIL', Server: 'FAIL'});
  function tellSilence(): void {
    const {sent, link} = gateway.get();
    // Without a link the page says so, and it is read when that is back.
    if (isClosed || !sent || link !== 'linked') return;
    failAccess(sent.iface);
    say('TimeoutPleaseTryAgain', {isError: true});
  }

  function takeNetInfo(uplink: Uplink, told?: NetInfoEntry, isTested = true) {
    // No page needs more of a password than whether there is one.
    const entry = {...told, ...(told?.Passwd && {Passwd: '*'})};
    const {uplinks: all, access} = gateway.get();
    change({
      uplinks: {...all, [uplink]: entry},
      // How far it came before it was switched off says nothing of the next time.
      access: entry.State === 'on' ? access : {...access, [uplink]: {}},
      isRead: true,
      isSilent: false,
    });
    if (entry.State !== 'on' || !isTested) return;
    if (hasFailed[uplink](entry)) failAccess(uplink);
    else if (['', uplink].includes(gateway.get().netSwitch.iface) || !access[uplink].Local)
      void send('GetNetAccess', {Iface: uplink});
  }

  const changeSwitch = (changes: Partial<NetSwitch>) => change({netSwitch: {...gateway.get().netSwitch, ...changes}});
  /** Only this uplink is tested next. */
  const follow = (iface: Uplink, ms: number) => {
    changeSwitch({iface, until: 0});
    readIn(ms, settingOf[iface]);
  };
  /** Nothing has changed. */
  const refuse = (iface: Uplink) => {
    settling.delete(settingOf[iface]);
    readLater();
    change({untaken: iface});
    failAccess(iface);
  };

  const readers: Record<string, (message: LinkMessage) => void> = {
    GetNetInfoAck({NetInfo = []}) {
      clearTimeout(silenceTimer);
      const {iface, onOff, until} = gateway.get().netSwitch;
      const switched = NetInfo.find(({Iface}) => Iface === iface);
      if (switched && (switched.State === 'on') !== onOff && uptime() < until) {
        clearTimeout(askAgainTimer);
        askAgainTimer = setTimeout(getNetInfo, ASK_AGAIN_MS);
        return;
      }
      const entryOf = (uplink: Uplink) => NetInfo.find(({Iface}) => Iface === uplink);
      const sent = readTimer ? undefined : gateway.get().sent;
      const isTaken = !sent || isTakenBy(sent, entryOf(sent.iface));
      if (sent && !isTaken) change({untaken: sent.iface});
      for (const uplink of uplinks) {
        const isSettled = !settling.has(settingOf[uplink]);
        takeNetInfo(uplink, entryOf(uplink), isSettled && (isTaken || uplink !== sent.iface));
      }
      if (!readTimer) changeSwitch({iface: '', until: 0});
      // The answer was lost, or the settings were.
      if (sent) readers[`${sent.type}Ack`]({MsgType: '', StatusDesc: isTaken ? 'OK' : 'TIMEOUT'});
    },
    GetNetAccessAck: takeAccess,
    SetNetSwitchAck(answer) {
      if (isRefusal(answer)) changeSwitch({until: 0});
      if (!gateway.get().netSwitch.onOff || isRefusal(answer)) getNetInfo();
      readIn(SWITCHED_ON_MS, 'SetNetSwitch');
    },
    GetWifiScanAck: ({WifiScanInfo = []}) => change({networks: WifiScanInfo}),
    SetWifiCfgAck(answer) {
      const {StatusDesc = ''} = answer;
      change({sent: undefined, wifiCfg: {StatusDesc, StatusDescFull: wifiTexts.get(StatusDesc)}});
      if (isOk(answer)) follow('WIFI', WIFI_SET_MS);
      else refuse('WIFI');
    },
    SetEthCfgAck(answer) {
      change({sent: undefined});
      if (isOk(answer)) follow('ETH', ETHERNET_SET_MS);
      else refuse('ETH');
    },
    SetLteCfgAck(answer) {
      change({sent: undefined});
      if (isOk(answer)) say('ReopenLteWithNewApnPin', {ms: 3500});
      else say('SaveApnPinFail', {isError: true});
      readIn(SWITCHED_ON_MS, 'SetLteCfg');
    },
    GetServerDomainAck({URL: url = ''}) {
      toldDomain = url;
      if (isBlocking) return;
      change({url});
      if (doubtfulDomain) tellDomain(url === doubtfulDomain);
    },
  };

  function tellDomain(isSet: boolean): void {
    doubtfulDomain = '';
    if (isSet) say('ServerDomainSetted');
    else say('Fail', {isError: true, more: `${t('ServerDomain')}: ${toldDomain}`});
  }

  const take = ({id: from, message}: AppEvents['GatewayMessage']) => {
    if (from === id && Object.hasOwn(readers, message.MsgType)) readers[message.MsgType](message);
  };
  const handleConnected = (found: {id: string}) => {
    if (found.id !== id) return;
    change({link: 'linked'});
    // What it said meanwhile is lost, and so is what it was asked.
    if (gateway.get().isRead) readIn(SWITCHED_ON_MS, 'GetNetInfo');
    else if (isBlocking) getNetInfo();
    else void start();
  };
  const handleDisconnected = (lost: AppEvents['DisconnectedPeripheral']) => {
    if (lost?.id !== id) return;
    // It may have no power any more: how far it came is known again when it has told so.
    change({link: lost.hasFailed ? 'failed' : 'lost', access: unread().access});
  };

  /** False when nothing was sent. */
  async function setServerDomain({url, isInit = false}: {url?: string; isInit?: boolean}): Promise<boolean> {
    if (!url || !isDomain(url)) {
      say(url ? 'InvalidDomain' : 'PleaseSelectServerDomain');
      return false;
    }
    const turn = ++latestDomain;
    isBlocking = true;
    doubtfulDomain = '';
    say(isInit ? 'InitializingGatewayConfigure' : 'SettingServerDomain', {ms: DOMAIN_SET_MS, isModal: true});
    change({url});
    const isSet = await writeServerDomain(id, url, DOMAIN_SET_MS).catch((error) => {
      log.debug('The server domain was not confirmed:', error);
      return undefined;
    });
    if (isClosed || turn !== latestDomain) return true;
    isBlocking = false;
    change({url: toldDomain});
    // Whether it reaches the new one is another question.
    if (!isInit) readIn(SWITCHED_ON_MS, 'SetServerDomain');
    if (isSet && isInit) say('Success');
    else if (isSet !== undefined) tellDomain(isSet);
    else {
      if (!isInit) doubtfulDomain = url;
      // Without a link the page says so. It asks again when that is back.
      if (gateway.get().link === 'linked') say('TimeoutPleaseTryAgain', {isError: true});
    }
    return true;
  }

  async function start(): Promise<void> {
    needGetNetInfoOnce = true;
    try {
      const url = await getServerDomain(id);
      if (!url && !isClosed) await setServerDomain({url: appDomain, isInit: true});
    } catch (error) {
      log.debug('The server domain could not be read:', error);
    }
    // It may have kept the link, or have been sent nothing.
    if (!isClosed && needGetNetInfoOnce) getNetInfo();
  }

  const endFollowing = gateway.subscribe(followChanges);
  eventEmitter.on('GatewayMessage', take);
  eventEmitter.on('ConnectedPeripheral', handleConnected);
  eventEmitter.on('DisconnectedPeripheral', handleDisconnected);

  return {
    start,
    getNetInfo,
    setServerDomain,
    close(): void {
      isClosed = true;
      endFollowing();
      clearTimeout(readTimer);
      clearTimeout(askAgainTimer);
      clearTimeout(silenceTimer);
      if (isBlocking) toasts.hide();
      eventEmitter.off('GatewayMessage', take);
      eventEmitter.off('ConnectedPeripheral', handleConnected);
      eventEmitter.off('DisconnectedPeripheral', handleDisconnected);
      forgetGateway(id);
    },
  };
}
