// How a gateway reaches its server, and what it says of that over a direct connection.

import type {NetInfoEntry, Uplink} from '../../app/common/gatewayRecords';
import type {Device} from './device';
import type {Work} from './maintenance';

export type Uplinks = Record<Uplink, NetInfoEntry>;

export type UplinkWork =
  | 'GetServerDomain'
  | 'GetNetInfo'
  | 'GetNetAccess'
  | 'SetNetSwitch'
  | 'SetEthCfg'
  | 'SetLteCfg'
  | 'GetWifiScan'
  | 'SetWifiCfg';

/** what the building's router gives */
const leased = {IP: '192.168.7.31', Netmask: '255.255.255.0', Gateway: '192.168.7.1', DNS: '192.168.7.1'};
/** until an uplink has changed; before, the gateway tells of the old one */
const CHANGE_MS = 2500;
/** the same for one that has to join a network and get an address there */
const JOIN_MS = 4500;
const WIFI_IP = '192.168.7.57';
/** where a gateway finds one that it can report to */
const SERVERS = /\.vorenta\.example$/;

/** Ethernet is plugged in, Wi-Fi knows no network yet. */
const delivered = (): Uplinks => ({
  WIFI: {Iface: 'WIFI', State: 'on', IP: '', SSID: '', Passwd: ''},
  ETH: {Iface: 'ETH', State: 'on', DHCP: 'enable', ...leased},
  LTE: {Iface: 'LTE', State: 'off', DialState: 'idle', SimPlug: 'inserted', APN: '', PIN: ''},
});

interface AccessPoint {
  SSID: string;
  RSSI: number;
  password?: string;
  /** Whoever wants to join has to know its name. */
  isHidden?: boolean;
}

/** Networks around the building, with their passwords. */
const accessPoints: readonly AccessPoint[] = [
  {SSID: 'Vorenta Office', RSSI: -52, password: 'lighthouse'},
  {SSID: 'Café guests', RSSI: -74},
  {SSID: 'Workshop with a rather long name', RSSI: -83, password: 'workbench'},
  {SSID: 'Neighbour', RSSI: -93, password: 'secret'},
  {SSID: 'Cellar', RSSI: -61, password: 'potatoes', isHidden: true},
];

export const uplinksOf = (device: Device): Uplinks => device.uplinks ?? delivered();

function change(device: Device, uplink: Uplink, changes: NetInfoEntry) {
  const before = uplinksOf(device);
  device.uplinks = {...before, [uplink]: {...before[uplink], ...changes}};
}

function joining(SSID: unknown, password: unknown): string {
  const found = accessPoints.find((each) => each.SSID === SSID);
  if (!found) return 'NOTFOUND';
  return (found.password ?? '') === password ? 'OK' : 'PASSWDERR';
}

const isOn = ({State}: NetInfoEntry) => State === 'on';

export const uplinkWorks: Record<UplinkWork, Work> = {
  GetServerDomain: {answer: ({server = ''}) => ({URL: server.replace(/^https?:\/\//, '')})},
  GetNetInfo: {answer: (device) => ({NetInfo: Object.values(uplinksOf(device))})},
  GetNetAccess: {
    answer(device, {Iface}) {
      const entry = uplinksOf(device)[Iface as Uplink] ?? {};
      const isLinked = isOn(entry) && (Iface === 'LTE' ? entry.DialState === 'success' : !!entry.IP);
      return {
        Iface,
        Local: isLinked ? 'OK' : 'FAIL',
        Server: isLinked && SERVERS.test(device.server ?? '') ? 'OK' : 'FAIL',
      };
    },
  },
  SetNetSwitch: {
    answer: () => ({StatusDesc: 'OK'}),
    actMs: CHANGE_MS,
    act(device, message) {
      for (const [uplink, State] of Object.entries(message)) {
        if (!(uplink in delivered())) continue;
        const {APN} = uplinksOf(device).LTE;
        const DialState = State === 'on' && APN ? 'success' : 'idle';
        change(device, uplink as Uplink, {State: String(State), ...(uplink === 'LTE' && {DialState})});
      }
    },
  },
  SetEthCfg: {
    answer: () => ({StatusDesc: 'OK'}),
    actMs: CHANGE_MS,
    act: (device, {DHCP, IP, Netmask, Gateway, DNS}) =>
      change(
        device,
        'ETH',
        DHCP === 'enable' ? {DHCP, ...leased} : ({DHCP, IP, Netmask, Gateway, DNS} as NetInfoEntry),
      ),
  },
  SetLteCfg: {
    answer: () => ({StatusDesc: 'OK'}),
    act: (device, {APN, PIN}) => change(device, 'LTE', {APN: String(APN), PIN: String(PIN)}),
  },
  GetWifiScan: {
    answer: () => ({
      WifiScanInfo: accessPoints.map(({SSID, RSSI, password, isHidden}) => ({
        SSID: isHidden ? '' : SSID,
        RSSI,
        Encryption: password ? 'yes' : 'no',
      })),
    }),
  },
  SetWifiCfg: {
    answer: (_, {SSID, Passwd}) => ({StatusDesc: joining(SSID, Passwd)}),
    actMs: JOIN_MS,
    act(device, {SSID, Passwd}) {
      if (joining(SSID, Passwd) !== 'OK') return;
      change(device, 'WIFI', {SSID: String(SSID), Passwd: String(Passwd), IP: WIFI_IP});
    },
  },
};
