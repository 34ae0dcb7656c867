/*
 * Builds the record of a newly claimed node, and lifts stored records to the present shape. The
 * answer to a claim is laid over the scanned data first; the name is made last, from the merged
 * result, because it depends on the final address and type. Migration changes the node it is given
 * and reports whether it did, so a node that already has a plain type and its `p.x` comes back
 * untouched.
 */
import {config} from '../configs/config';
import {padHexString4} from '../utils/hex';
import {is2dProduct} from './lightStringCategories';
import {
  bulbColorBitsLength2ColorType,
  calcUsPerBulb,
  productId2BulbAddrBitsLength,
  productId2BulbColorBitsLength,
  productId2BulbsNumber,
} from './lightStrings';
import type {ClaimPayload} from './meshModule';
import {checkNodeIsLaserLight, cpsDataPid2Type, getModelIdStringType} from './nodeKinds';
import type {MeshNode, NodeParticular, UnclaimedNode} from './records';

function nameOfNewNode(node: Pick<MeshNode, 'a' | 'm' | 't'>, shortAddressHexAsName: boolean | undefined): string {
  const address = padHexString4((node.a & 0xffff).toString(16).toUpperCase());
  const kind = getModelIdStringType({node});
  // Gateways and sensors are settled before the flag is looked at, so it matters only for the
  // other kinds.
  if (kind === 'gateway') return 'Gateway';
  if (kind === 'sensor') return `〒${address}`;
  if (!shortAddressHexAsName) return node.m;
  return checkNodeIsLaserLight({node}) ? '✨' : `#${address}`;
}

/** A node from what its claim gave back; `data` is the device as it was scanned or prepared. */
export function payload2Node({
  shortAddressHexAsName,
  payload,
  data,
}: {
  shortAddressHexAsName?: boolean;
  payload: Partial<ClaimPayload>;
  data: UnclaimedNode & Partial<MeshNode>;
}): MeshNode {
  // With `||` a zero or empty answer counts as none: without a claimed address the scanned one
  // stays, and without either it is 0. Groups start empty whatever `data` held.
  const node = {
    ...data,
    sn: data.sn || data.m.replaceAll(':', ''),
    a: payload.meshAddress || (data.a ?? 0),
    k: payload.dhmKey || (data.k ?? ''),
    e: payload.elementCnt || (data.e ?? 1),
    i: payload.nodeInfo || (data.i ?? ''),
    t: cpsDataPid2Type({cpsDataPid: payload.type, typeWhenScan: data.t}),
    p: payload.particular ? {...data.p, ...payload.particular} : data.p,
    g: [],
  };
  return {...node, n: nameOfNewNode(node, shortAddressHexAsName)};
}

/** The oldest form of a light string: attributes as the type, with the product id and the bit lengths of a bulb. */
interface OldestType extends Omit<NodeParticular, 'p' | 'a' | 'c'> {
  p: number;
  a?: number;
  c?: number;
}

/** Brings a stored node to the present form, in place. Tells whether that changed it. */
export function migrateNode(node: MeshNode): boolean {
  const oldest = node.t as unknown;
  if (typeof oldest === 'object' && oldest !== null) {
    if (node.p) return false;
    const {p: productId, a: bulbAddrBitsLength, c: bulbColorBitsLength, ...particular} = oldest as OldestType;
    node.p = particular;
    if (bulbAddrBitsLength && bulbColorBitsLength) node.p.f = calcUsPerBulb({bulbAddrBitsLength, bulbColorBitsLength});
    if (bulbColorBitsLength) node.p.o = bulbColorBitsLength2ColorType(bulbColorBitsLength);
    node.t = productId;
    // Returns before x and y are filled in; where the build completes stored strings, a further
    // call does that.
    return true;
  }
  if (!config.strings.completesStored || (node.p && node.p.x !== undefined)) return false;

  if (!node.p) {
    const bulbColorBitsLength = productId2BulbColorBitsLength(node.t);
    node.p = {
      l: productId2BulbsNumber(node.t),
      f: calcUsPerBulb({bulbAddrBitsLength: productId2BulbAddrBitsLength(node.t), bulbColorBitsLength}),
      o: bulbColorBitsLength2ColorType(bulbColorBitsLength),
    };
  }
  const bulbs = node.p.l ?? 0;
  const is2d = is2dProduct(node);
  // A 2D product is taken as a square, rounded down: 410 bulbs become 20 by 20. Others are one
  // row, such as 200 by 1.
  node.p.x = is2d ? Math.floor(Math.sqrt(bulbs)) : bulbs;
  node.p.y = is2d ? node.p.x : 1;
  return true;
}
