// The one configuration object: what the build fixes, and a view of the server, login and language in use. Nobody writes to
// it; what changes while the app runs stands with its owner.

import {localeGet} from '../i18n';
import {device} from '../platform/device';
import {files} from '../platform/files';
import {peerNode} from '../platform/peerNode';
import {api} from './api';
import {edition, packageId} from './editions';
import {inUse, localeSystem} from './inUse';
import {settings} from './settings';

export {appIdentity} from './appIdentity';

/** The name of the one model of panel computer that the app also runs on. */
export const PANEL_COMPUTER = 'QUAD-CORE A40i OKA40i_C';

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
};

const panelComputer = {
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
};

const login = {
  apiVersionDefault: '2.1.0',
  githubPatCfgRead: settings.githubPatCfgRead,
  giteePatCfgRead: settings.giteePatCfgRead,
  license: settings.licenseAddress,
};

const build = {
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
  get isIotDevice(): boolean {
    return device.facts.name === PANEL_COMPUTER;
  },
  /** The service among peers runs where there is a node for it: on no phone yet. */
  get isCrenviaEnabled(): boolean {
    return peerNode.available;
  },
  get dns() {
    return inUse.dns;
  },
  get domain() {
    return inUse.domain;
  },
  get token() {
    return inUse.token;
  },
  get loginName() {
    return inUse.loginName;
  },
  get apiVersion() {
    return inUse.apiVersion;
  },
  get locale() {
    return inUse.locale;
  },
  localeSystem,
  package: {name: packageId, version: device.facts.appVersion, gitSha: settings.gitSha},
  localeGet,
  api,
};

/** Fixed to the last leaf. */
type Fixed<T> = T extends (...given: never[]) => unknown ? T : {readonly [K in keyof T]: Fixed<T[K]>};
export type Config = Fixed<typeof build>;

/** Only tests reach behind it, to see another edition: `testBuild.ts`. */
export const config: Config = Object.freeze(Object.create(build));
