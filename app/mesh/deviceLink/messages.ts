// What phone and device say to each other over the direct link: JSON objects. Whoever asks is answered under the same
// type with "Ack" behind it.

import type {Uplink} from '../../common/gatewayRecords';
import type {LinkMessage} from '../../common/linkMessage';
import {random} from '../../platform/random';
import {textUtf8ToByteArray} from '../../utils/textBytes';

export type {LinkMessage};

type NoFields = Record<never, never>;

interface FixedAddress {
  DHCP: 'disable';
  IP: string;
  Netmask: string;
  Gateway: string;
  DNS?: string;
}

/** Requests with their fields. Frames of firmware follow rules of their own. */
export interface LinkRequests {
  FactoryReset: NoFields;
  /** host of the cloud server */
  SetServerDomain: {URL: string};
  Version: NoFields;
  /** `MD5`: 32 hex digits; `MaxFrame`: number of frames that follow */
  ImageInfo: {
    ProtocolVer: 'V1' | 'V2';
    ImageType: string;
    DeltaOta: boolean;
    MD5: string;
    ImageSize: number;
    MaxFrame: number;
  };
  DebugSwitch: {Enable: boolean};
  MeshAddrGet: NoFields;

  // What gateways alone understand.
  GetServerDomain: NoFields;
  GetNetInfo: NoFields;
  GetNetAccess: {Iface: Uplink};
  /** one of them */
  SetNetSwitch: Partial<Record<Uplink, 'on' | 'off'>>;
  SetEthCfg: {DHCP: 'enable'} | FixedAddress;
  SetLteCfg: {APN: string; PIN: string};
  GetWifiScan: NoFields;
  /** `Passwd` is empty for an open network */
  SetWifiCfg: {SSID: string; Passwd: string};
}

export type LinkRequest = keyof LinkRequests;

/** What is said when no answer comes, for those that await one. */
export const timeoutTexts = {
  FactoryReset: 'resetDevice timeout',
  Version: 'getVersionFromPeripheral timeout',
  ImageInfo: 'imageInfo2Peripheral timeout',
  MeshAddrGet: 'getInfoFromPeripheral timeout',
} satisfies Partial<Record<LinkRequest, string>>;

export type LinkQuestion = keyof typeof timeoutTexts;

export const answerTo = (request: string) => `${request}Ack`;

/** Devices rely on the order of the keys. */
export const encodeMessage = <R extends LinkRequest>(MsgType: R, fields: LinkRequests[R]): Uint8Array =>
  Uint8Array.from(textUtf8ToByteArray(JSON.stringify({UUID: random.uuid(), MsgType, ...fields})));

/** An answer may be a refusal. */
export const isRefusal = ({StatusCode, StatusDesc}: LinkMessage) => Number(StatusCode) < 0 || StatusDesc === 'Failed';
