// What one phone hands to another so that both work in the same mesh: a file with the keys and the lamps, and a QR code
// that says where it lies.

import {config} from '../configs/config';
import {type Check, code, type Fields, isRecord, text, within} from '../utils/checks';
import {isValid, nodesOf} from './nodeStatus';
import {OWN_ADDRESSES, ownAddressAmong} from './ownAddress';
import {devAttrParams} from './products';
import type {MeshConfig, MeshNode} from './records';

/** The file, whose order of keys is part of the format. Absent is what the sharing phone does not know. */
export interface MeshShareRecord {
  /** product id */
  agent?: string;
  /** application key and network key, 16 characters each */
  meshName: string;
  meshPwd: string;
  nodes: MeshNode[];
  /** address of every cascaded group, "all" for the All group */
  casG?: (number | 'all')[];
  /** address and sequence number with which the other phone begins */
  appAddr?: number;
  sno?: number;
  /** IV index of the mesh */
  ivi?: number;
}

/** The other phone must not speak with the address and the numbers of this one: lamps would take it for a replay. */
export function shareOf(mesh: MeshConfig): MeshShareRecord {
  const {c_client_attribute, c_client_config: keys, b_screen_groups, meshAddressOfApp, ivIndex} = mesh;
  const nodes = nodesOf(mesh).filter(isValid);
  return {
    agent: c_client_attribute.fpga_id,
    meshName: keys.user_mesh_name,
    meshPwd: keys.user_mesh_pwd,
    nodes,
    casG: b_screen_groups
      .filter((group) => group.is_cascaded)
      .map((group) => (group.is_all_group ? 'all' : group.group_address)),
    appAddr: ownAddressAmong({nodes}, meshAddressOfApp),
    sno: 0,
    ivi: ivIndex,
  };
}

export const shareCode = (link: string) => JSON.stringify({ipfsLink: link});

const UNICAST_MAX = 0x7fff;
/** of the 404 bytes that node info has at most */
const INFO_MAX = 808;
const KEY_LENGTH = 16;

/** One character a byte. */
const key: Check = (value) =>
  typeof value === 'string' && value.length === KEY_LENGTH && [...value].every((letter) => letter.charCodeAt(0) < 256)
    ? value
    : undefined;

/** Addresses and counts, which never come as texts here. */
const whole =
  (least: number, most: number): Check =>
  (value) =>
    Number.isInteger(value) ? within(least, most)(value) : undefined;

const maybe =
  (check: Check): Check =>
  (value) =>
    value === undefined ? true : check(value);

const nodeFields = {
  a: whole(1, UNICAST_MAX),
  m: code(/^(?:[\dA-F]{2}:){5}[\dA-F]{2}$/),
  k: code(/^[\dA-F]{32}$/i),
  e: whole(1, 0xff),
  i: code(/^(?:[\dA-F]{2})*$/i, INFO_MAX),
  n: text(),
  t: whole(0, 0xffff),
} satisfies Checks<MeshNode>;

const shareFields = {
  agent: maybe((value) => (Object.hasOwn(devAttrParams.qrCodes, String(value)) ? value : undefined)),
  meshName: key,
  meshPwd: key,
  nodes: (value) =>
    Array.isArray(value) && value.length <= UNICAST_MAX && value.every(isSoundNode) && areApart(value)
      ? value
      : undefined,
  casG: maybe((value) => (Array.isArray(value) ? value : undefined)),
  appAddr: maybe(whole(0, UNICAST_MAX)),
  sno: maybe(whole(0, 0xffffff)),
  ivi: maybe(whole(0, 0xffffffff)),
} satisfies Checks<MeshShareRecord>;

type Checks<T> = {[K in keyof T]?: Check};

/** Here a field that cannot be used is not mended: it costs the whole record. */
const passes = (value: unknown, fields: Fields): boolean =>
  isRecord(value) && Object.entries(fields).every(([name, check]) => check?.(value[name]) !== undefined);

const isSoundNode = (value: unknown): value is MeshNode => passes(value, nodeFields);

/** No two have the same MAC or an address in common, and there is one left for this phone. */
function areApart(nodes: readonly MeshNode[]): boolean {
  const byAddress = [...nodes].sort((one, other) => one.a - other.a);
  const taken = nodes.reduce((sum, {e}) => sum + e, 0);
  return (
    taken < OWN_ADDRESSES - 1 &&
    new Set(nodes.map(({m}) => m)).size === nodes.length &&
    byAddress.every(
      ({a, e}, i) => a + e - 1 <= UNICAST_MAX && a + e <= (byAddress[i + 1]?.a ?? Number.POSITIVE_INFINITY),
    )
  );
}

/** Whether a phone can work in the mesh after it has taken the record over: one unsound node is enough to refuse it. */
export const isSoundShare = (value: unknown): value is MeshShareRecord => passes(value, shareFields);

/** The address and numbers of this phone in the shared mesh. Those that it has there already stay. */
export function ownPlaceIn(
  share: MeshShareRecord,
  before: Pick<MeshConfig, 'c_client_config' | 'meshAddressOfApp' | 'meshSnoOfApp' | 'ivIndex'>,
): Required<Pick<MeshShareRecord, 'appAddr' | 'sno'>> & Pick<MeshShareRecord, 'ivi'> {
  const {c_client_config, meshAddressOfApp: own = 0, meshSnoOfApp = 0, ivIndex = 0} = before;
  const isMember = c_client_config.user_mesh_pwd === share.meshPwd;
  const isFree = !share.nodes.some(({a, e}) => own >= a && own < a + e);
  if (isMember && own > 0 && own < config.meshAddressMinApp && own !== share.appAddr && isFree) {
    return {appAddr: own, sno: meshSnoOfApp, ivi: Math.max(share.ivi ?? 0, ivIndex)};
  }
  return {appAddr: ownAddressAmong(share, share.appAddr), sno: 0, ivi: share.ivi};
}
