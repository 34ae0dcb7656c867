/*
 * Checks key derivation, sealing, beacons, the cutting of PDUs and message parsing against worked
 * samples, mostly compared as hex text. Sealing is compared with the expected octets and opening
 * with the original fields, so a mistake made alike in both directions still shows. Input that is
 * damaged, or opened in the wrong way, must give undefined instead of throwing.
 */
import {bytesToHex, hexToBytes} from '@noble/ciphers/utils.js';
import {expect, test, vi} from 'vitest';
import {openAccess, readMessage, sealAccess} from './access';
import {isNode, isOfNetwork, readBeacon} from './beacon';
import {applicationKey, k1, k2, k3, k4, networkKeys, s1} from './derive';
import {type Bearer, openNetwork, sealNetwork} from './network';
import {createJoiner, cut} from './proxyPdu';
import samples from './samples.json';

const bytes = hexToBytes;
const number = (hex: string) => Number.parseInt(hex, 16);
/**
 * Flips the lowest bit of the last octet, so 5f becomes 5e. `map` makes a new array, which leaves
 * the sample intact for further checks.
 */
const damaged = (data: Uint8Array) => data.map((byte, i) => (i === data.length - 1 ? byte ^ 1 : byte));

test('keys follow from keys as in the worked examples', () => {
  for (const {input, output} of samples.s1) expect(bytesToHex(s1(bytes(input)))).toBe(output);
  for (const {n, salt, p, output} of samples.k1) expect(bytesToHex(k1(bytes(n), bytes(salt), bytes(p)))).toBe(output);
  for (const {n, p, nid, encryptionKey, privacyKey} of samples.k2) {
    const keys = k2(bytes(n), bytes(p));
    expect([keys.nid, bytesToHex(keys.encryptionKey), bytesToHex(keys.privacyKey)]).toEqual([
      number(nid),
      encryptionKey,
      privacyKey,
    ]);
  }
  for (const {n, output} of samples.k3) expect(bytesToHex(k3(bytes(n)))).toBe(output);
  for (const {n, output} of samples.k4) expect(k4(bytes(n))).toBe(number(output));

  const {netKey, applicationKey: appKey, aid, networkId, identityKey, beaconKey} = samples.keys;
  // The other three fields come straight from `k2`, which is checked above, so only those derived
  // with `k1` and `k3` are compared.
  const keys = networkKeys(bytes(netKey));
  expect([keys.networkId, keys.identityKey, keys.beaconKey].map(bytesToHex)).toEqual([
    networkId,
    identityKey,
    beaconKey,
  ]);
  expect(applicationKey(bytes(appKey)).aid).toBe(number(aid));
});

/**
 * `networkKeys` derives with the single octet 0 as `p`, which yields the flooding credentials
 * only; samples under other credentials would not match.
 */
const open = samples.messages.filter(({credentials}) => credentials === 'flooding');
/**
 * In the samples `ttl` is a number already, while addresses and the IV index are hex text.
 */
const headOf = ({ctl, ttl, src, dst, ivIndex}: (typeof open)[number]) => ({
  isControl: ctl === 1,
  ttl,
  src: number(src),
  dst: number(dst),
  ivIndex: number(ivIndex),
});

test.each(open)('the network seals and opens $name', (message) => {
  const head = headOf(message);
  const keys = networkKeys(bytes(message.netKey));
  // The packets of one message share its head and differ in sequence number and transport part.
  for (const {seq, lowerTransportPdu, networkPdu} of message.packets) {
    const pdu = {...head, seq: number(seq), transport: bytes(lowerTransportPdu)};
    expect(bytesToHex(sealNetwork(pdu, keys))).toBe(networkPdu);
    expect(openNetwork(bytes(networkPdu), keys, head.ivIndex)).toEqual(pdu);
    // Members that have gone on to the next index still hear those that have not.
    expect(openNetwork(bytes(networkPdu), keys, head.ivIndex + 1)).toEqual(pdu);
    expect(openNetwork(damaged(bytes(networkPdu)), keys, head.ivIndex)).toBeUndefined();
  }
});

// The address of a label goes into the check value; this phone uses none.
test.each(open.filter(({access}) => access && !('labelUuid' in access)))('the receiver opens $name', (message) => {
  const {access, packets} = message;
  // The filter above keeps such messages out, but it does not narrow the type; this does.
  if (!access) throw new Error('There is nothing to open.');
  const key =
    access.key === 'device' ? {key: bytes(access.deviceKey ?? '')} : applicationKey(bytes(access.applicationKey ?? ''));
  // A message in several packets is sealed once as a whole, under the sequence number of its first
  // packet.
  const head = {...headOf(message), seq: number(packets[0].seq)};
  expect(bytesToHex(sealAccess(bytes(access.message), head, key))).toBe(access.upperTransportPdu);
  expect(openAccess(bytes(access.upperTransportPdu), head, key)).toEqual(bytes(access.message));
  expect(openAccess(damaged(bytes(access.upperTransportPdu)), head, key)).toBeUndefined();
});

test('messages between the phone and its proxy are sealed in a way of their own', () => {
  for (const {netKey, ivIndex, ttl, seq, src, dst, message, networkPdu} of samples.proxyConfiguration) {
    const keys = networkKeys(bytes(netKey));
    const pdu = {
      isControl: true,
      ttl,
      seq: number(seq),
      src: number(src),
      dst: number(dst),
      ivIndex: number(ivIndex),
      transport: bytes(message),
    };
    // The bearer goes into how a PDU is secured, so the same octets and keys open as 'proxy' and
    // give undefined as 'network'.
    const open = (bearer: Bearer) => openNetwork(bytes(networkPdu), keys, pdu.ivIndex, bearer);
    expect(bytesToHex(sealNetwork(pdu, keys, 'proxy'))).toBe(networkPdu);
    expect([open('proxy'), open('network')]).toEqual([pdu, undefined]);
  }
});

test('beacons and advertisers are known by the keys of their network', () => {
  const keys = networkKeys(bytes(samples.keys.netKey));
  const [steady, updating] = samples.secureNetworkBeacons.map(({beacon}) => bytes(beacon));
  expect(readBeacon(steady, keys)).toEqual({isKeyRefresh: false, isIvUpdate: false, ivIndex: 0x12345678});
  expect(readBeacon(updating, keys)).toEqual({isKeyRefresh: false, isIvUpdate: true, ivIndex: 0x12345679});
  expect(readBeacon(damaged(steady), keys)).toBeUndefined();

  const [, network, node] = samples.serviceData.map(({serviceData}) => bytes(serviceData));
  expect([network, node].map((data) => isOfNetwork(data, keys))).toEqual([true, false]);
  expect([network, node].map((data) => isNode(data, 0x1201, keys))).toEqual([false, true]);
  // The keys fit here and only the address differs, so a match must depend on both.
  expect(isNode(node, 0x1202, keys)).toBe(false);
});

test('a PDU is cut for the connection and joined again, whatever was lost before it', () => {
  const [{type, pdu, segments}] = samples.gattSegments;
  expect(cut(type, bytes(pdu), 23).map(bytesToHex)).toEqual(segments);
  const heard: string[] = [];
  const join = createJoiner((of, whole) => heard.push(`${of} ${bytesToHex(whole)}`));
  const [first, second, third, last] = segments.map(bytes);
  // Only the run first, second, third, last yields a PDU. Parts without a beginning are ignored, a
  // new first part discards the first and third gathered before it, and the surplus last one adds
  // nothing.
  for (const part of [second, last, first, third, first, second, third, last, last]) join(part);
  // The two top bits of the leading octet are 0, which marks a whole PDU in one piece: type 1 with
  // the content 05.
  join(Uint8Array.of(1, 5));
  // A first part and 999 continuations: the joiner must give up on a PDU that keeps growing, so
  // the last part that follows delivers nothing.
  for (let i = 0; i < 1000; i++) join(i ? second : first);
  join(last);
  // What is left of a message that was never finished is no part of a later one.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
  for (const part of [first, second, third]) join(part);
  clock.mockReturnValue(20_001);
  join(last);
  clock.mockRestore();
  // Two entries in all prove that every other sequence above stayed silent.
  expect(heard).toEqual([`${type} ${pdu}`, '1 05']);
});

// Opcodes take one, two or three octets, the lowest first: 80 03 reads as 0x0380 and e3 11 02 as
// 0x0211e3. 7f is reserved, and 80 alone lacks its second octet.
test.each([
  ['8003aabb', {opcode: 0x0380, params: [0xaa, 0xbb]}],
  ['5c', {opcode: 0x5c, params: []}],
  ['e3110201', {opcode: 0x0211e3, params: [1]}],
  ['7f01', undefined],
  ['80', undefined],
])('the message %s is read', (message, expected) => expect(readMessage(bytes(message))).toEqual(expected));
