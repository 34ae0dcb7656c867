// What the fields of stored and shared meshes, nodes and groups may hold. Whoever needs a field gets something to work
// with in place of a value that is none.

import {type Check, either, type Fields, flag, isRecord, list, or, orNull, record, text, within} from '../utils/checks';

const MOST_CHANNELS = 64;
const MOST_DEVICES = 32_768;

const id = within(1, Number.MAX_SAFE_INTEGER);
const count = within(0, 1_000_000);
const address = within(0, 0xffff);
const sequenceNumber = within(0, 0xffffff);
const ms = within(0, 86_400_000);
const levels = list(within(0, 0xffff), MOST_CHANNELS);
const name = or(text(), '');
/** Of nodes and groups on the bus of a gateway the address is a text, and the MAC of such a node the same. */
const place = either(within(0, 0xffff), text());

const particular = record({}, either(within(0, 0xffffffff), text(100)));

const nodeFields: Fields = {
  id,
  sn: text(100),
  n: name,
  m: name,
  a: or(place, 0),
  mid: id,
  mn: text(),
  s: within(0, 9),
  k: or(text(100), ''),
  e: or(within(1, 255), 1),
  i: or(text(20_000), ''),
  if: flag,
  // The oldest form of a light string has its attributes there.
  t: or(
    either(within(0, 0xffffff), (value) => (isRecord(value) ? value : undefined)),
    0,
  ),
  l: within(0, 0xffff),
  c: orNull(within(0, MOST_CHANNELS)),
  cl: levels,
  cm: levels,
  cs: within(0, 0xffffff),
  d: orNull(ms),
  tellsLevel: flag,
  wasOn: flag,
  p: particular,
  g: list(place, 1000),
  unsure: list(place, 1000),
};

/** A gateway of a peer-to-peer mesh, or a relay. */
const peer: Check = (value) => (typeof value === 'string' && value ? value : undefined);
const known = (check: Check): Check => {
  return (value) => (isRecord(value) && peer(value.peer) ? check(value) : undefined);
};
const bus: Check = (value) => {
  if (!isRecord(value) || !Number.isInteger(value.port)) return undefined;
  return record({length: or(count, 0), type: text(20), pan: address, chn: within(0, 255)})(value);
};
const peerFields: Fields = {name: text(), status: within(0, 9), buses: or(list(bus, 100), [])};

const chnCfg: Check = (value) => {
  const sound = record({chn: levels, chnMaxLimit: levels, chnSumLimit: within(0, 0xffffff)})(value);
  return isRecord(sound) && sound.chn && sound.chnMaxLimit ? sound : undefined;
};

const groupFields: Fields = {
  id,
  mark: text(400),
  name,
  is_all_group: flag,
  location_image: or(text(), ''),
  group_address: or(place, 0),
  is_cascaded: flag,
  is_on: flag,
  level: orNull(within(0, 0xffff)),
  maxChannel: within(0, MOST_CHANNELS),
  chnCfg,
  transitionTime: orNull(ms),
  totalCnt: count,
  onlineCnt: count,
  faultyCnt: count,
  gatewayOnlineCnt: count,
  gatewayOfflineCnt: count,
  joining: list(place, MOST_DEVICES),
  leaving: list(place, MOST_DEVICES),
  untold: list(place, MOST_DEVICES),
  uploadCreateAs: list(place, MOST_DEVICES),
  uploadDeleteIds: list(id, MOST_DEVICES),
  uploadSettings: flag,
  uploadName: flag,
};

const meshFields: Fields = {
  id: or(count, 1_000_000),
  cloudId: id,
  createType: text(40),
  noEditable: flag,
  isUnread: flag,
  pid: either(id, text(40)),
  sn: text(100),
  appServerAddr: text(),
  appLoginName: text(),
  c_client_attribute: record({}, text()),
  c_client_config: record({}, name),
  lightTotalCnt: count,
  lightOnlineCnt: count,
  lightFaultyCnt: count,
  maxAllocedAddr: address,
  meshAddressOfApp: address,
  meshSnoOfApp: sequenceNumber,
  ivIndex: within(0, 0xffffffff),
  snos: list(record({src: or(address, 0), sno: or(sequenceNumber, 0)}), MOST_DEVICES),
  uploadDeleteNodeIds: list(id, MOST_DEVICES),
  uploadDeleteGroupIds: list(id, MOST_DEVICES),
  uploadDeleteKinds: record({}, text(20)),
  uploadDeleteKeys: record({}, text(40)),
  uploadName: flag,
  uploadNames: list(text(40), MOST_DEVICES),
  uploadDeletion: flag,
  ipfsRelaysManual: list(known(record({})), 1000),
};

const shareFields: Fields = {
  agent: text(40),
  meshName: text(64),
  meshPwd: text(64),
  nodes: list((node) => (isRecord(node) ? node : undefined), MOST_DEVICES),
  casG: list(either(address, text(10)), 1000),
  appAddr: address,
  sno: sequenceNumber,
  ivi: within(0, 0xffffffff),
};

type Mend = <T extends object>(row: T) => T;
/** The same record when nothing is wrong with it. */
const mend = (fields: Fields) => record(fields) as Mend;

/** Nothing for one that cannot be told from others. */
export const mendPeer = known(record(peerFields));
export const mendNode = mend(nodeFields);
export const mendGroup = mend(groupFields);
export const mendMesh = mend(meshFields);
export const mendShare = mend(shareFields);
