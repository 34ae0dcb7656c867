/*
 * Holds the simulated radio against worked examples from samples.json, in which octets are written
 * as hex text. octets, hex and numberOf translate between that text and what the code takes and
 * gives. Each example message gets a suite of its own that goes through the layers in both
 * directions: network PDU, secured message, pieces. The remaining tests cover key derivation,
 * acknowledgements, beacons and offers, proxy packets, composition data and the joining of a
 * device.
 */
import {describe, expect, test} from 'vitest';
import samples from '../../app/mesh/stack/samples.json';
import {k1, k2, k3, k4, s1} from './ciphers';
import {readElements} from './elements';
import {
  beaconOf,
  networkKeys,
  offerOfNetwork,
  offerOfNewcomer,
  offerOfNode,
  openNetwork,
  sealNetwork,
} from './networkLayer';
import {type Admission, createNewcomer} from './provisioning';
import {createJoiner, cut} from './proxyPdu';
import {acknowledgement, firstNumber, piecesOf, readAcknowledgement, readHead} from './segments';
import {openAccess, sealAccess} from './upperTransport';

/**
 * Takes digits in pairs: "0aff" gives 10 and 255. Empty text gives no octets, and a single digit
 * left at the end is dropped.
 */
const octets = (hex: string) => Uint8Array.from(hex.match(/../g) ?? [], (pair) => Number.parseInt(pair, 16));
const hex = (bytes: ArrayLike<number>) => Array.from(bytes, (octet) => octet.toString(16).padStart(2, '0')).join('');
const numberOf = (text: string) => Number.parseInt(text, 16);

test('keys are derived as in the examples', () => {
  for (const {input, output} of samples.s1) expect(hex(s1(octets(input)))).toBe(output);
  for (const {n, salt, p, output} of samples.k1) expect(hex(k1(octets(n), octets(salt), octets(p)))).toBe(output);
  for (const {n, p, nid, encryptionKey, privacyKey} of samples.k2) {
    const keys = k2(octets(n), octets(p));
    // The nid is compared as a number, the two keys as text, because k2 gives them in these forms.
    expect([keys.nid, hex(keys.encryptionKey), hex(keys.privacyKey)]).toEqual([
      numberOf(nid),
      encryptionKey,
      privacyKey,
    ]);
  }
  for (const {n, output} of samples.k3) expect(hex(k3(octets(n)))).toBe(output);
  for (const {n, output} of samples.k4) expect(k4(octets(n))).toBe(numberOf(output));
});

type Example = (typeof samples.messages)[number];
/**
 * Flooding credentials depend on the network key alone. Those of a friendship also mix in both
 * addresses and both counters after a leading 01, and a different order would give different keys.
 */
function credentialsOf({netKey, credentials}: Example) {
  if (credentials === 'flooding') return networkKeys(octets(netKey));
  const {lowPowerAddress, friendAddress, lowPowerCounter, friendCounter} = samples.keys.friendship;
  return k2(octets(netKey), octets(`01${lowPowerAddress}${friendAddress}${lowPowerCounter}${friendCounter}`));
}

describe.each(samples.messages)('$name', (example) => {
  const ivIndex = numberOf(example.ivIndex);
  const src = numberOf(example.src);
  const dst = numberOf(example.dst);

  test('its network PDUs are built and read', () => {
    for (const {seq, lowerTransportPdu, networkPdu} of example.packets) {
      const message = {
        isControl: example.ctl === 1,
        ttl: example.ttl,
        seq: numberOf(seq),
        src,
        dst,
        pdu: octets(lowerTransportPdu),
      };
      expect(hex(sealNetwork(credentialsOf(example), ivIndex, message))).toBe(networkPdu);
      // A receiver whose index is already one ahead must still open a PDU sealed under the index
      // before.
      for (const own of [ivIndex, ivIndex + 1]) {
        expect(openNetwork(credentialsOf(example), own, octets(networkPdu))).toEqual(message);
      }
      const changed = octets(networkPdu);
      // One flipped bit in the last octet must make the PDU unreadable, not yield a changed
      // message.
      changed[changed.length - 1] ^= 1;
      expect(openNetwork(credentialsOf(example), ivIndex, changed)).toBeUndefined();
    }
  });

  // Examples without an access message end here, while the suite is being collected, so the second
  // test is not registered for them.
  const {access} = example;
  // No device of the building listens to an address with a label.
  if (!access || 'labelUuid' in access) return;
  test('its secured message is built and read, in pieces where it is long', () => {
    const isByDeviceKey = access.key === 'device';
    const keys = {appKey: octets(samples.keys.applicationKey), deviceKey: octets(samples.keys.deviceKey)};
    const seq = numberOf(example.packets[0].seq);
    // The check is written as hex, two digits to an octet: eight digits give a size of 4.
    const envelope = {seq, src, dst, ivIndex, checkSize: access.transMic.length / 2};
    // Drops the top bit, which marks a piece. What remains names the key, and piecesOf sets the
    // top bit again itself.
    const bits = octets(example.packets[0].lowerTransportPdu)[0] & 0x7f;
    const sealed = sealAccess(keys, isByDeviceKey, envelope, octets(access.message));
    expect(hex(sealed)).toBe(access.upperTransportPdu);
    // openAccess receives both keys and has to find out from these bits which one applies.
    expect(openAccess(keys, bits, envelope, sealed)).toEqual({message: octets(access.message), isByDeviceKey});
    if (example.packets.length > 1) {
      const pieces = example.packets.map(({lowerTransportPdu}) => lowerTransportPdu);
      expect(piecesOf(bits, seq, sealed, false).map(hex)).toEqual(pieces);
      // Reads the second piece, whose own number is higher than that of the first, and has to come
      // back to the number the message was sealed with.
      const {seqZero} = readHead(octets(pieces[1]));
      expect(firstNumber(numberOf(example.packets[1].seq), seqZero)).toBe(seq);
    }
  });
});

test('the first piece is found across a multiple of 8192, and pieces are acknowledged', () => {
  // 0x4003 - 0x1ffe is 0x2005, its lowest 13 bits are 5, and 0x4003 - 5 is 0x3ffe. Putting the 13
  // bits straight into 0x4003 would give 0x5ffe, a number not yet sent.
  expect(firstNumber(0x4003, 0x1ffe)).toBe(0x3ffe);
  const [{lowerTransportPdu}] = samples.messages.find(({name}) => name.startsWith('message 7'))?.packets ?? [];
  const {seqZero, pieces} = readAcknowledgement(octets(lowerTransportPdu));
  // The example comes from a friend, who says so in a bit of its own.
  const friend = octets(lowerTransportPdu);
  // acknowledgement shifts 13 bits up by two, which fills 15 bits and leaves this top one 0, so it
  // is cleared in the example before comparing.
  friend[1] &= 0x7f;
  expect(acknowledgement(seqZero, pieces)).toEqual(friend);
});

test('beacons and offers are those of the examples', () => {
  for (const {netKey, ivIndex, flags, beacon} of samples.secureNetworkBeacons) {
    expect(hex(beaconOf(networkKeys(octets(netKey)), numberOf(ivIndex), numberOf(flags)))).toBe(beacon);
  }
  // Taken by position: the entries of the sample have to stay in this order.
  const [newcomer, network, node] = samples.serviceData;
  expect(hex(offerOfNewcomer(octets(newcomer.deviceUuid ?? '')))).toBe(newcomer.serviceData);
  const keys = networkKeys(octets(network.netKey ?? ''));
  expect(hex(offerOfNetwork(keys))).toBe(network.serviceData);
  expect(hex(offerOfNode(keys, octets(node.random ?? ''), numberOf(node.address ?? '')))).toBe(node.serviceData);
});

test('the proxy is configured with messages of a nonce of their own', () => {
  for (const {netKey, ivIndex, ttl, seq, src, dst, message, networkPdu} of samples.proxyConfiguration) {
    const whole = {
      isControl: true,
      ttl,
      seq: numberOf(seq),
      src: numberOf(src),
      dst: numberOf(dst),
      pdu: octets(message),
    };
    const keys = networkKeys(octets(netKey));
    expect(hex(sealNetwork(keys, numberOf(ivIndex), whole, 'proxy'))).toBe(networkPdu);
    expect(openNetwork(keys, numberOf(ivIndex), octets(networkPdu), 'proxy')).toEqual(whole);
    // The same keys without the proxy nonce must not open it, or the two sorts of message could be
    // confused.
    expect(openNetwork(keys, numberOf(ivIndex), octets(networkPdu))).toBeUndefined();
  }
});

test('PDUs are cut for the link and joined, and what was interrupted is dropped', () => {
  for (const {type, pdu, segments} of samples.gattSegments) {
    // An MTU of 23 leaves 19 octets of the PDU for each packet, after the 4 that cut sets aside.
    expect(cut(type, octets(pdu), 23).map(hex)).toEqual(segments);
    const received: string[] = [];
    const take = createJoiner((kind, whole) => received.push(`${kind} ${hex(whole)}`));
    // The stray second piece finds nothing begun and is dropped. The next two begin a message that
    // the full run then starts over, and the piece after its end finds nothing kept. One whole PDU
    // must come out of all this.
    for (const segment of [segments[1], ...segments.slice(0, 2), ...segments, segments[3]]) take(octets(segment));
    expect(received).toEqual([`${type} ${pdu}`]);
  }
});

test('composition data names the models of each element', () => {
  for (const {data, elements} of samples.compositionData) {
    // Vendor models are written company first.
    const ids = elements.map(({sigModels, vendorModels}) => [
      ...sigModels.map(numberOf),
      ...vendorModels.map((id) => numberOf(id.slice(4) + id.slice(0, 4))),
    ]);
    // A vendor model written 11112222 is expected as 0x22221111, with the company in the lower
    // half. Within an element these follow the models of the standard.
    expect(readElements(octets(data))).toEqual(ids);
  }
});

test('a device joins as in the example, says nothing else, and takes no wrong data', () => {
  const [example] = samples.provisioning;
  const {device, data, deviceKey, pdus} = example;
  // Plays the provisioner's half of the example. With spoil, the PDU of that name gets another
  // last octet: 00, or 01 where it was 00 already, so it differs in any case.
  const join = (spoil?: string) => {
    // Handed out in this order, so the device must draw its private key first and its random
    // number second; otherwise its PDUs would not match the example.
    const numbers = [device.privateKey, device.random].map(octets);
    const said: string[] = [];
    const joined: Admission[] = [];
    const take = createNewcomer({
      elementCnt: 1,
      random: () => numbers.shift() ?? new Uint8Array(),
      send: (pdu) => said.push(hex(pdu)),
      joined: (admission) => joined.push(admission),
    });
    for (const {from, name, pdu} of pdus) {
      if (from === 'provisioner')
        take(octets(name === spoil ? `${pdu.slice(0, -2)}${pdu.endsWith('00') ? '01' : '00'}` : pdu));
    }
    return {said, joined};
  };
  const {said, joined} = join();
  // Compares the whole list, so an additional PDU from the device fails as well as a wrong one.
  expect(said).toEqual(pdus.filter(({from}) => from === 'device').map(({pdu}) => pdu));
  expect(joined).toEqual([
    {
      netKey: octets(data.netKey),
      ivIndex: numberOf(data.ivIndex),
      address: numberOf(data.address),
      deviceKey: octets(deviceKey),
    },
  ]);
  // The expected refusal for each spoiled PDU: 09 heads the message, the second octet gives the
  // reason.
  const reasons = {start: '0902', 'public key': '0902', random: '0904', data: '0906'};
  for (const [name, reason] of Object.entries(reasons)) {
    const failed = join(name);
    expect(failed.joined).toEqual([]);
    // Contained, not equal, since the device has already said other things before a later PDU goes
    // wrong.
    expect(failed.said).toContain(reason);
  }
});
