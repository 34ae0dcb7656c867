// What devices say over a direct link: JSON, of any shape until it was looked through.

import {type Check, type Fields, flag, list, record, text, within} from '../utils/checks';
import type {NetAccess, NetInfoEntry, WifiScanEntry} from './gatewayRecords';

/** `MsgType` tells what it is; any other field may be missing. */
export interface LinkMessage extends NetAccess {
  MsgType: string;
  /** below 0: refused */
  StatusCode?: number | string;
  StatusDesc?: string;
  /** of the server */
  URL?: string;
  NetInfo?: NetInfoEntry[];
  WifiScanInfo?: WifiScanEntry[];
  /** images of its firmware */
  VerInfo?: {ImageType?: string; Version?: string; SecureBootEnable?: boolean; DeltaOtaSupport?: boolean}[];
  /** It wants new firmware enciphered. */
  TransEncryption?: boolean;
  /** what it prints */
  Data?: string;
  UnicastAddress?: number | string;
  GroupAddress?: (number | string)[];
}

const LONGEST_PRINT = 65_536;
const MOST_ROWS = 1000;

const address = within(0, 0xffff);
const rows = list((value) => row(value), MOST_ROWS);

/** A name means the same in every message; nobody reads the others. */
const fields: Fields = {
  MsgType: text(),
  StatusCode: within(-0x80000000, 0x7fffffff),
  StatusDesc: text(),
  URL: text(),
  NetInfo: rows,
  WifiScanInfo: rows,
  VerInfo: rows,
  TransEncryption: flag,
  Data: text(LONGEST_PRINT),
  UnicastAddress: address,
  GroupAddress: list(address, MOST_ROWS),
  ImageType: text(),
  Version: text(),
  SecureBootEnable: flag,
  DeltaOtaSupport: flag,
  RSSI: within(-1000, 1000),
  ...Object.fromEntries(
    [
      ...['Iface', 'State', 'IP', 'DHCP', 'Netmask', 'Gateway', 'DNS', 'SSID', 'Passwd', 'Encryption'],
      ...['DialState', 'SimPlug', 'APN', 'PIN', 'Local', 'Server'],
    ].map((name) => [name, text()]),
  ),
};

const row: Check = record(fields, () => undefined);

/** The message without what makes no sense in it; nothing for what is none. */
export function soundMessage(value: unknown): LinkMessage | undefined {
  const message = row(value) as Partial<LinkMessage> | undefined;
  return message?.MsgType === undefined ? undefined : (message as LinkMessage);
}
