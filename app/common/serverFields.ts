// What the fields of the server mean, in its answers and in what it pushes. A name means the same in every record, so
// one table serves them all.

import {createBreath} from '../utils/breath';
import {
  type Check,
  code,
  either,
  type Fields,
  flag,
  isRecord,
  list,
  orNull,
  record,
  text,
  within,
} from '../utils/checks';
import {readingNames} from './readings';

const MOST_ROWS = 20_000;
const MOST_CHANNELS = 64;
const LONGEST_TEXT = 1_000_000;
const DAY_MS = 86_400_000;

const id = within(1, Number.MAX_SAFE_INTEGER);
const count = within(0, 1_000_000);
const percent = within(0, 100);
const address = within(0, 0xffff);
const name = text();
const shortText = text(100);
const word: Check = (value) => (typeof value === 'number' ? within(-1e12, 1e12) : either(flag, shortText))(value);
const hex = (most: number) => code(/^(?:[\da-f]{2})+$/i, most);
const channels = (check: Check) => list(orNull(check), MOST_CHANNELS);
const readings = either(word, list(orNull(word), MOST_CHANNELS));

/** Goes down into what has no check of its own. */
const anything: Check = (value) => {
  if (typeof value === 'string') return value.length > LONGEST_TEXT ? undefined : value;
  if (typeof value !== 'object' || value === null) return value;
  return Array.isArray(value) ? list(anything, MOST_ROWS)(value) : row(value);
};

/** A row that is none becomes an empty one: who reads the list must see that something is missing. */
const rows = list(
  (value) => (Array.isArray(value) ? undefined : (row(value) ?? undefined)),
  MOST_ROWS,
  () => ({}),
);
const inner: Check = (value) => row(value);

const fields: Fields = {
  // Those of users may be texts.
  id: either(id, code(/^[\w@.:-]+$/, 100)),
  networkId: id,
  groupId: id,
  areaId: id,
  lightId: id,
  pid: either(id, code(/^[\w-]+$/, 40)),
  sn: either(code(/^[\x20-\x7e]+$/, 64), id),
  macAddress: code(/^[\w:.-]+$/, 32),
  name,
  networkName: name,
  username: name,
  token: text(10_000),
  appKey: hex(64),
  netKey: hex(64),
  nodeInfo: hex(8192),
  createType: text(40),
  unicastAddress: address,
  nodeAddrOffset: address,
  groupAddress: either(address, list(address, 1000)),
  rows,
  networks: rows,
  gateways: rows,
  lights: rows,
  sensors: rows,
  flexModules: rows,
  mobiles: rows,
  nodes: rows,
  groups: rows,
  deviceList: rows,
  lightList: rows,
  snos: rows,
  network: inner,
  light: inner,
  device: inner,
  user: inner,
  profileCfg: inner,
  staticInfo: inner,
  dynamicInfo: orNull(inner),
  src: address,
  sno: within(0, 0xffffff),
  status: word,
  type: word,
  deviceType: word,
  isValid: flag,
  isAllGroup: flag,
  onOff: flag,
  level: orNull(percent),
  levels: channels(percent),
  maxChannel: within(0, MOST_CHANNELS),
  channel: either(within(0, MOST_CHANNELS), text(20)),
  chnCfg: record({chn: channels(percent), chnMaxLimit: channels(percent), chnSumLimit: within(0, 100 * MOST_CHANNELS)}),
  transitionTime: orNull(within(0, DAY_MS)),
  groupIntervalTime: orNull(within(0, DAY_MS)),
  lightTotalCnt: count,
  lightOnlineCnt: count,
  lightFaultyCnt: count,
  totalCnt: count,
  onlineCnt: count,
  offlineCnt: count,
  faultyCnt: count,
  gatewayOnlineCnt: count,
  gatewayOfflineCnt: count,
  sysName: name,
  sysVersion: name,
  allowUserRegister: flag,
  logo: text(LONGEST_TEXT),
  phone: name,
  email: name,
  addr: name,
  headimage: text(LONGEST_TEXT),
  error: text(1000),
  ...Object.fromEntries(readingNames.map((reading) => [reading, readings])),
};

const checkRow = record(fields, anything);
/** Rows of long answers that have been checked already. */
const soundRows = new WeakSet<object>();
const row: Check = (value) => (isRecord(value) && soundRows.has(value) ? value : checkRow(value));

/** An answer or a pushed message without the fields that make no sense. */
export function soundAnswer<T>(answer: T): T | undefined {
  try {
    return anything(answer) as T;
  } catch {
    // Records within records, without an end.
    return undefined;
  }
}

const listsIn = (value: unknown): unknown[][] =>
  Array.isArray(value) ? [value] : isRecord(value) ? Object.values(value).flatMap(listsIn) : [];

/** The same for a long answer that nobody else holds: the screen may draw between its rows. */
export async function soundLongAnswer<T>(answer: T): Promise<T | undefined> {
  const breath = createBreath();
  try {
    for (const rowsOf of listsIn(answer)) {
      for (const [i, each] of rowsOf.entries()) {
        if (!isRecord(each)) continue;
        const sound = row(each) as object;
        soundRows.add(sound);
        rowsOf[i] = sound;
        const pause = breath();
        if (pause) await pause;
      }
    }
  } catch {
    return undefined;
  }
  return soundAnswer(answer);
}
