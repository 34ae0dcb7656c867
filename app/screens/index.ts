// The pages of the app by their routes.

import type {RouteName} from '../shell/routeNames';
import type {ScreenModule, ScreenSource} from '../shell/routeTable';
import * as VorentaLogin from './accounts/VorentaLogin';
import * as Vorenta from './home/Vorenta';

type AccountScreens = typeof import('./accountScreens');
type DeviceScreens = typeof import('./deviceScreens');

const ofAccounts = (name: keyof AccountScreens) => async () => (await import('./accountScreens'))[name];
/** Pages that handle firmware, tags or files need ciphers, which a browser loads with the controllers. */
const withCiphers = (load: () => Promise<ScreenModule>) => async () => {
  const [screen] = await Promise.all([load(), import('../shell/root/controllers')]);
  return screen;
};
const ofDevices = (name: keyof DeviceScreens) => withCiphers(async () => (await import('./deviceScreens'))[name]);

/** A module that is imported above comes with the first load; keep that to the pages that the app starts with. */
export const screens: Record<RouteName, ScreenSource> = {
  VorentaLogin,
  Vorenta,
  VorentaArea: () => import('./home/VorentaArea'),
  VorentaHome: ofDevices('VorentaHome'),

  About: ofAccounts('About'),
  BexaroLoginPlease: ofAccounts('BexaroLoginPlease'),
  ConnectDevice: ofAccounts('ConnectDevice'),
  DravelLoginPlease: ofAccounts('DravelLoginPlease'),
  DravelAbout: ofAccounts('PeerAbout'),
  HalvaneAbout: ofAccounts('PeerAbout'),
  HalvaneLoginPlease: ofAccounts('HalvaneLoginPlease'),
  Login: withCiphers(ofAccounts('Login')),
  LoginCode: ofAccounts('LoginCode'),
  LoginPage: ofAccounts('LoginPage'),
  LoginPlease: ofAccounts('LoginPlease'),
  LoginResetPasswd: ofAccounts('LoginResetPasswd'),
  OrvikLoginPlease: ofAccounts('OrvikLoginPlease'),
  Register: ofAccounts('Register'),
  Setting: ofAccounts('Setting'),
  User: ofAccounts('User'),
  UserSetting: ofAccounts('UserSetting'),
  UserSettingAddr: ofAccounts('UserSettingAddr'),
  UserSettingEmail: ofAccounts('UserSettingEmail'),
  UserSettingName: ofAccounts('UserSettingName'),
  UserSettingPasswd: ofAccounts('UserSettingPasswd'),
  VorentaAbout: ofAccounts('VorentaAbout'),
  VorentaDeveloperOptions: ofAccounts('VorentaDeveloperOptions'),
  VorentaManage: withCiphers(ofAccounts('VorentaManage')),
  VorentaMine: ofAccounts('VorentaMine'),
  WebViewLayout: ofAccounts('WebViewLayout'),

  ConfigEth: ofDevices('ConfigEth'),
  ConfigLte: ofDevices('ConfigLte'),
  ConfigServerDomain: ofDevices('ConfigServerDomain'),
  ConfigWifi: ofDevices('ConfigWifi'),
  CrenviaBus: ofDevices('CrenviaBus'),
  CrenviaGateway: ofDevices('CrenviaGateway'),
  CrenviaGroups: ofDevices('CrenviaGroups'),
  CrenviaGateways: ofDevices('CrenviaGateways'),
  DeviceScannedOta: ofDevices('DeviceScannedOta'),
  DebugFwPrintLogs: ofDevices('DebugFwPrintLogs'),
  DeveloperOptions: ofDevices('DeveloperOptions'),
  DeviceVersionUpdate: ofDevices('DeviceVersionUpdate'),
  FactoryMode: ofDevices('FactoryMode'),
  DravelHome: ofDevices('DravelHome'),
  HalvaneHome: ofDevices('HalvaneHome'),
  GatewayCfgModes: ofDevices('GatewayCfgModes'),
  GattLog: ofDevices('GattLog'),
  GatewayConfiguration: ofDevices('GatewayConfiguration'),
  GatewaySn: ofDevices('GatewaySn'),
  GatewaySnAndClaim: ofDevices('GatewaySnAndClaim'),
  GatewaySns: ofDevices('GatewaySns'),
  Device: ofDevices('Device'),
  DravelGateway: ofDevices('DravelGateway'),
  DravelNodes: ofDevices('DravelNodes'),
  IpfsRelaysManual: ofDevices('IpfsRelaysManual'),
  MeshNetworks: ofDevices('MeshNetworks'),
  MeshSetting: ofDevices('MeshSetting'),
  MeshTest: ofDevices('MeshTest'),
  MeshNodeGattReset: ofDevices('MeshNodeGattReset'),
  Nfc: ofDevices('Nfc'),
  Nodes: ofDevices('Nodes'),
  NodesClaim: ofDevices('NodesClaim'),
  NodesConfig: ofDevices('NodesConfig'),
  NodesConfigByUser: ofDevices('NodesConfigByUser'),
  QRCodes: ofDevices('QRCodes'),
  QrCodeUser: ofDevices('QrCodeUser'),
  TextileChat: ofDevices('TextileChat'),
  TextileThreads: ofDevices('TextileThreads'),
  VorentaGroup: ofDevices('VorentaGroup'),
  VorentaMap: ofDevices('VorentaMap'),
  VorentaDeviceInfo: ofDevices('VorentaDeviceInfo'),
  VorentaInquiryDevice: ofDevices('VorentaInquiryDevice'),
  VorentaFactoryTestDevice: ofDevices('VorentaFactoryTestDevice'),
  VorentaFactoryWriteNfc: ofDevices('VorentaFactoryWriteNfc'),
  VorentaNfcClaim: ofDevices('VorentaNfcClaim'),
  VorentaNodes: ofDevices('VorentaNodes'),
  VorentaNodesClaim: ofDevices('VorentaNodesClaim'),

  Group: ofDevices('Group'),
  Groups: ofDevices('Groups'),
  HalvaneScene: ofDevices('HalvaneScene'),
  Home: ofDevices('Home'),
  Timing: ofDevices('Timing'),
};
