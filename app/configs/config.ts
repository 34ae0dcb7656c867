// The one configuration object. It is built once; other rooms then read its keys and write the run-time values.

import {localeGet, localeOfPhone} from '../i18n';
import {device} from '../platform/device';
import {files} from '../platform/files';
import {api} from './api';
import {edition, packageId} from './editions';
import {settings} from './settings';

export {appIdentity} from './appIdentity';

/** The Bluetooth peripheral that a maintenance or gateway screen holds connected. */
export interface ConnectedPeripheral {
  routeName: string;
  id: string;
  name: string;
  rssi?: number;
  VerInfo?: unknown[];
}

type Timer = ReturnType<typeof setTimeout>;

const {displayName: _, ...editionKeys} = edition;

const looks = {
  launchScreen: 'launch_screen.png',
  /** screens add 25 px at the top when the status bar is drawn over them */
  statusBarTranslucent: true,
  backgroundImageLogin: 'login-bg.png',
  backgroundColor: '#05050d',
  toastTopOffset: 40,
  customPickerTopOffset: 0,
  customPickerTopOffsetV2: 0,
  customPickerTopOffsetV3: 0,
  tabBarStyle: {
    position: 'absolute' as const,
    backgroundColor: '#212121',
    height: device.facts.hasNotch ? 99 : 70,
    borderColor: '#212121',
    borderTopLeftRadius: 15,
    borderTopRightRadius: 15,
  },
  isOffscreenCanvasEnabled: false,
};

const nodesAndClaiming = {
  /** names provisioned nodes "#" and their address in hex */
  shortAddressHexAsName: false,
  /** lists every device found, not only those with firmware of this edition */
  alwaysAllowScan4Marketing: false,
  /** ms after the start of auto-connect */
  autoConnectTimeout: 5000,
  maxGatewaysPerMesh: 1,
  /** meshes made offline are listed only under local control, the others only under a login */
  displayMeshMutexByCreateType: true,
  ossBackend: true,
  ossBackendLogin: false,
  /** identify command: ms, percent, times */
  blinkPeriod: 500,
  blinkDutyCycle: 50,
  blinkCount: 3,
  /** most mesh networks of a user */
  getPerPage: 30,
  defaultChnSumLimit: 250,
};

const addresses = {
  /** own addresses of phones; nodes lie below */
  meshAddressMinApp: 0x7f00,
  meshAddressMaxApp: 0x7f0f,
  /** of a gateway while it is being configured */
  meshAddressOfGateway: 0x7ffd,
  /** groups made on the phone lie below */
  groupAddressMinCloud: 0xd000,
  /** stands for the address that the server has yet to assign */
  groupAddress2GenLater: 0xc000,
  /** a node belongs to one group at most */
  mutexGroup: true,
};

const bluetooth = {
  bluetoothScanServiceUuids: ['0000cdab-0000-1000-8000-00805f9b34fb'],
  /** maintenance link: frames are written and notified on the same characteristic */
  bluetoothServiceUuid: '0000fff0-0000-1000-8000-00805f9b34fb',
  bluetoothReadWriteUuid: '0000fff1-0000-1000-8000-00805f9b34fb',
  blueToothNotificationUuid: '0000fff1-0000-1000-8000-00805f9b34fb',
};

const firmware = {
  /** "app": the built-in images; "fs": an image picked on the phone */
  otaFileFrom: 'app' as 'app' | 'fs',
  otaFileSelectedIndex: 0,
  /** AES-128-CBC with PKCS#7 padding, hex */
  key: settings.firmwareKey,
  iv: settings.firmwareIv,
  tap7ToShowUpgradeFw: false,
  tap7ToShowUpgradeAnyVersion: false,
  defaultDeviceKey: settings.defaultDeviceKey,
};

const effects = {
  /** subtitles go out as text instead of a picture */
  isAsciiSceneSubtitle: false,
  /** 0 linear, 1 nonlinear */
  nonlinearEffectSpeed: 0,
  cascadeNodes: false,
  /** sequence numbers count down from the first node */
  cascadeNodesVerticalUp: true,
  allowControlAllProductCategory: true,
  liveAudioStream: {sampleRate: 32000, channels: 1, bitsPerSample: 16, audioSource: 1, bufferSize: 4096},
  /** bytes */
  burnFileSizeThreshold: 8192,
  /** bulbs */
  shapeBulbsWidth: 20,
  shapeBulbsHeight: 20,
  /** burns generated data instead of the real file: bytes a chunk, chunks, and which chunks to drop */
  isTesting: false,
  debugChunkLength: 200,
  debugChunksLength: 30,
  debugIsFirstChunkToLost: false,
  debugChunkToLost: '',
  debugIsLastChunkToLost: false,
  /** laser lights want a start-up command and enciphered raw data */
  laserTT: false,
  lkb1: settings.laserKey1,
  lkb2: settings.laserKey2,
  /** heights last sent by the music effect */
  audioHistogramLastH: [] as number[],
};

const panelComputer = {
  /** set at start */
  isIotDevice: false,
  underclocking: false,
  adbTcpPort: settings.adbTcpPort || undefined,
  appBackupSh: 'halvane_backup.sh',
  appRestoreSh: 'halvane_restore.sh',
  appWatchdogdPath: `${files.folders.documents}/app_watchdogd.sh`,
  upgradeApkFolder: '/sdcard/FileServerUpload',
  upgradeApkName: 'upgrade.apk',
  upgradeApk: '/sdcard/FileServerUpload/upgrade.apk',
  upgradeApkLock: '/sdcard/FileServerUpload/upgrade.apk.lock',
  externalTcpDaliAllowedPeers: settings.externalTcpDaliAllowedPeers,
};

const peerToPeer = {
  gatewayBusesLength: 4,
  isCrenviaEnabled: undefined as boolean | undefined,
  ipfsPeers: [] as unknown[],
  textileAccount: {peers: []} as {peers: unknown[]},
  textileAccountSeed: undefined as string | null | undefined,
};

const login = {
  loginName: '',
  apiVersionDefault: '2.1.0',
  apiVersion: '',
  githubPatCfgRead: settings.githubPatCfgRead,
  giteePatCfgRead: settings.giteePatCfgRead,
  license: settings.licenseAddress,
};

const pendingControl = {
  /** ms before the result of a light or group control reaches the store */
  actionDelayMsInRedux: 3000,
  ctrlLightTimer: {} as Record<string, Timer | undefined>,
  ctrlGroupScreenTimer: {} as Record<string, Timer | undefined>,
};

/** Server addresses and what replaces them; the stored form is a list of one address. */
export type HostMap = Record<string, string | string[] | undefined>;

let domain = settings.serverAddress;
let token = '';
let issuer = '';

const throughHostMap = (address: string): string => {
  const entry = Object.hasOwn(config.dns, address) ? config.dns[address] : undefined;
  return (Array.isArray(entry) ? entry[0] : entry) || address;
};

const localeSystem = localeOfPhone(device.facts.localeTag);

export const config = {
  ...editionKeys,
  ...looks,
  ...nodesAndClaiming,
  ...addresses,
  ...bluetooth,
  ...firmware,
  ...effects,
  ...panelComputer,
  ...peerToPeer,
  ...login,
  ...pendingControl,
  dns: {} as HostMap,
  /** The host map counts when an address is set, not when it is read. */
  get domain(): string {
    return domain;
  },
  set domain(address: string) {
    domain = throughHostMap(address);
  },
  /** Bearer token of the login. It is for the server that issued it: with another address in use there is none. */
  get token(): string {
    return issuer === domain ? token : '';
  },
  set token(issued: string) {
    token = issued;
    issuer = domain;
  },
  localeSystem,
  locale: localeSystem as string,
  gattConnected: undefined as ConnectedPeripheral | undefined,
  package: {name: packageId, version: device.facts.appVersion, gitSha: settings.gitSha},
  localeGet,
  api,
};

export type Config = typeof config;
