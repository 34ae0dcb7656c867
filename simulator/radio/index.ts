// The devices of the building as nodes of a Bluetooth mesh, octet by octet after the public standard: Mesh Profile and
// Mesh Model 1.0.1. A phone reaches them over GATT, as it does real ones.

import {uptime} from '../../app/platform/uptime';
import type {Building, Fault} from '../building/building';
import {type Device, isNear, isThere, kindOf, type Membership} from '../building/device';
import type {Advertisement, GattConnection, GattServer} from '../building/doors/gatt';
import {TICK_MS} from '../building/doors/scanRadio';
import {maintenanceNameOf, scanNameOf} from '../building/identity';
import {passOn, spread} from './air';
import {join, toText} from './bytes';
import {elementsOf} from './elements';
import {
  beaconOf,
  indexOf,
  type NetworkMessage,
  offerOfNetwork,
  offerOfNewcomer,
  offerOfNode,
  openNetwork,
  sealNetwork,
} from './networkLayer';
import {createNode, keysOf, type MeshNode} from './node';
import {type Admission, createNewcomer} from './provisioning';
import {createProxyFilter} from './proxyFilter';
import {createJoiner, cut, kinds} from './proxyPdu';
import {indexIn, isFresh, placeOf} from './transport';

const uuid = (short: string) => `0000${short}-0000-1000-8000-00805f9b34fb`;
const provisioning = {service: uuid('1827'), written: uuid('2adb'), told: uuid('2adc')};
const proxy = {service: uuid('1828'), written: uuid('2add'), told: uuid('2ade')};

const MTU = 247;
const BEACON_MS = 50;
const OFFER_MS = 1000;
/** for which a new member names itself */
const IDENTITY_MS = 60_000;
const SAME_IDENTITY_MS = 10_000;
/** between the last word of a claim and the end of its link */
const FAREWELL_MS = 200;
/** A device lets go of a phone that does not go on with its claim. */
const SILENCE_MS = 60_000;
const LATE_MS = 1500;
const DELAYED_BEACON_MS = 2000;
/** Nodes send a beacon to each other that often. */
const OTHERS_HEARD_MS = 10_000;
const FILTER_ROOM = 16;

const macOctets = ({mac}: Device) => mac.split(':').map((pair) => Number.parseInt(pair, 16));

/** 0 when it is the turn of this one among so many. */
const turnOf = ({address}: Membership, count: number) => (Math.floor(uptime() / OTHERS_HEARD_MS) + address) % count;

/** What a phone has begun over one link. */
interface Link {
  connection: GattConnection;
  filter: ReturnType<typeof createProxyFilter>;
  take(packet: Uint8Array): void;
  /** Absent until somebody takes it in; nobody: it says nothing to that. */
  newcomer?: ReturnType<typeof createNewcomer> | 'nobody';
  silence?: ReturnType<typeof setTimeout>;
}

interface Member {
  node: MeshNode;
  server: GattServer;
  link?: Link;
  /** its last message to the others */
  said?: {at: number; pdu: Uint8Array};
  /** time until which it names itself, and what it does so with */
  named?: {until: number; random: Uint8Array; randomUntil: number};
}

export function createRadio(building: Building) {
  const members = new Map<string, Member>();
  const newMembers = new Set<Device>();
  let packets = 0;
  const random = (count: number) => Uint8Array.from({length: count}, () => building.random() * 256);

  /** Lets a PDU between phone and device meet what was ordered for it. */
  function cross({connection}: Link, device: Device, of: Fault['of'], arrive: () => void) {
    const strike = (kind: Fault['kind']) => building.strike(kind, device, of);
    if (strike('dropped')) return connection.drop();
    if (strike('lost')) return;
    const late = strike('late');
    if (late) setTimeout(arrive, late.ms ?? LATE_MS);
    else arrive();
    if (strike('twice')) arrive();
  }

  function tell(device: Device, link: Link, kind: number, pdu: Uint8Array) {
    const isClaim = kind === kinds.provisioning;
    cross(link, device, isClaim ? 'claim' : 'pdu', () => {
      const characteristic = isClaim ? provisioning.told : proxy.told;
      for (const packet of cut(kind, pdu, link.connection.mtu)) link.connection.notify(characteristic, packet);
    });
  }

  /** What a node has heard from others it may hand to the phone that is linked to it. */
  function hear(device: Device, message: NetworkMessage, pdu: Uint8Array) {
    const {node, link} = memberOf(device);
    node.hear(message, pdu);
    if (!link?.filter.passes(message.dst) || !device.membership) return;
    const passed = passOn(device, message, indexOf(pdu, indexIn(device.membership)));
    if (passed) tell(device, link, kinds.network, passed);
  }

  function takeNetwork(device: Device, {filter}: Link, pdu: Uint8Array) {
    const {membership} = device;
    if (!membership) return;
    const message = openNetwork(keysOf(membership.netKey), indexIn(membership), pdu);
    if (!message) return;
    packets++;
    filter.heardFrom(message.src);
    const isForOthers = memberOf(device).node.hear(message, pdu);
    const passed = isForOthers && passOn(device, message, indexOf(pdu, indexIn(membership)));
    if (!passed) return;
    memberOf(device).said = {at: uptime(), pdu: passed};
    spread(building, device, {...message, ttl: message.ttl - 1}, passed, hear);
  }

  function takeConfiguration(device: Device, link: Link, pdu: Uint8Array) {
    const {membership} = device;
    if (!membership) return;
    const keys = keysOf(membership.netKey);
    const ivIndex = indexIn(membership);
    const message = openNetwork(keys, ivIndex, pdu, 'proxy');
    if (!message?.isControl || building.strike('refused', device, 'sender')) return;
    if (!isFresh(membership, message.src, placeOf(indexOf(pdu, ivIndex), message.seq))) return;
    const status = link.filter.configure(message.pdu);
    if (!status) return;
    const answer = {isControl: true, ttl: 0, seq: ++membership.sno, src: membership.address, dst: 0, pdu: status};
    tell(device, link, kinds.configuration, sealNetwork(keys, ivIndex, answer, 'proxy'));
  }

  const othersAround = (device: Device) =>
    building.state.devices.filter(
      (other) =>
        other !== device &&
        isThere(other) &&
        isNear(other, device) &&
        other.membership?.netKey === device.membership?.netKey,
    );

  /** Members tell each other the IV index; one that was given an old one takes it from them. */
  function learnIndex(device: Device) {
    const {membership} = device;
    if (!membership) return;
    const isMember = (other: Device) => isThere(other) && other.membership?.netKey === membership.netKey;
    const told = building.state.devices.filter(isMember).map(({membership: theirs}) => theirs?.ivIndex ?? 0);
    const ivIndex = Math.max(indexIn(membership), ...told);
    if (ivIndex === indexIn(membership)) return;
    membership.ivIndex = ivIndex;
    building.touch();
    const {link} = memberOf(device);
    if (link) sendBeacon(device, link, false);
  }

  function admit(device: Device, {netKey, ivIndex, address, deviceKey}: Admission) {
    device.membership = {
      netKey: toText(netKey),
      appKey: '',
      deviceKey: Array.from(deviceKey, (octet) => octet.toString(16).padStart(2, '0'))
        .join('')
        .toUpperCase(),
      address,
      elementCnt: elementsOf(device).length,
      groups: {},
      heard: {},
      sno: 0,
      ivIndex,
      bindings: {},
    };
    newMembers.add(device);
    setTimeout(() => learnIndex(device), OTHERS_HEARD_MS);
    memberOf(device).named = {until: uptime() + IDENTITY_MS, random: random(8), randomUntil: 0};
    building.touch();
  }

  function takeClaim(device: Device, link: Link, pdu: Uint8Array) {
    clearTimeout(link.silence);
    link.silence = setTimeout(link.connection.drop, SILENCE_MS);
    if (building.strike('refused', device, 'claim')) return tell(device, link, kinds.provisioning, Uint8Array.of(9, 7));
    if (!link.newcomer && device.wasAsked && building.strike('refused', device, 'secondClaim'))
      link.newcomer = 'nobody';
    device.wasAsked = true;
    if (link.newcomer === 'nobody') return;
    link.newcomer ??= createNewcomer({
      elementCnt: building.strike('lost', device, 'elements') ? 1 : elementsOf(device).length,
      random,
      send: (answer) => {
        const isLast = !!device.membership;
        if (isLast) setTimeout(link.connection.drop, FAREWELL_MS);
        if (!isLast || !building.strike('unanswered', device, 'claim')) tell(device, link, kinds.provisioning, answer);
      },
      joined: (admission) => admit(device, admission),
    });
    link.newcomer(pdu);
  }

  function openLink(device: Device, connection: GattConnection): Link {
    const takes: Record<number, typeof takeClaim | undefined> = {
      [kinds.network]: takeNetwork,
      [kinds.configuration]: takeConfiguration,
      [kinds.provisioning]: device.membership ? undefined : takeClaim,
    };
    const link: Link = {
      connection,
      filter: createProxyFilter(building.strike('refused', device, 'filter') ? 1 : FILTER_ROOM),
      take: createJoiner((kind, pdu) => {
        const of = kind === kinds.provisioning ? 'claim' : 'pdu';
        cross(link, device, of, () => takes[kind]?.(device, link, pdu));
      }),
    };
    return link;
  }

  /** Tells the IV index, at first perhaps an old one. */
  function sendBeacon(device: Device, link: Link, isFirst = true) {
    if (!device.membership || memberOf(device).link !== link) return;
    const ivIndex = indexIn(device.membership);
    const delay = isFirst && building.strike('delayed', device, 'beacon');
    if (delay) return void setTimeout(() => sendBeacon(device, link, false), delay.ms ?? DELAYED_BEACON_MS);
    const late = isFirst && building.strike('late', device, 'beacon');
    if (late) setTimeout(() => sendBeacon(device, link, false), late.ms ?? LATE_MS);
    tell(
      device,
      link,
      kinds.beacon,
      beaconOf(keysOf(device.membership.netKey), late ? Math.max(0, ivIndex - 1) : ivIndex),
    );
  }

  function advertisementOf(device: Device, {link, named}: Member): Advertisement | undefined {
    if (link) return undefined;
    const {membership} = device;
    if (!membership) {
      const deviceUuid = join(macOctets(device), new Uint8Array(10));
      return {name: scanNameOf(device), serviceData: {[provisioning.service]: offerOfNewcomer(deviceUuid)}};
    }
    const keys = keysOf(membership.netKey);
    if (kindOf(device) !== 'lightString' && !building.isAwake(device)) return undefined;
    const name = maintenanceNameOf(device);
    if (!named || named.until <= uptime())
      return {name, serviceData: {[proxy.service]: offerOfNetwork(keys)}, everyMs: OFFER_MS};
    if (named.randomUntil <= uptime())
      Object.assign(named, {random: random(8), randomUntil: uptime() + SAME_IDENTITY_MS});
    return {name, serviceData: {[proxy.service]: offerOfNode(keys, named.random, membership.address)}};
  }

  function createMember(device: Device): Member {
    const sent = (pdu: Uint8Array, message: NetworkMessage) => {
      packets++;
      const {link} = member;
      if (link?.filter.passes(message.dst)) tell(device, link, kinds.network, pdu);
      member.said = {at: uptime(), pdu};
      spread(building, device, message, pdu, hear);
    };
    const member: Member = {
      node: createNode(
        building,
        device,
        sent,
        () => {
          member.named = undefined;
        },
        (address) => !!member.link?.filter.passes(address),
      ),
      server: {
        mtu: MTU,
        get services() {
          const {service, written, told} = device.membership ? proxy : provisioning;
          return [{service, characteristics: [written, told]}];
        },
        advertisement: () => advertisementOf(device, member),
        // The more of them hear each other, the more seldom each says it.
        beacon() {
          const {membership} = device;
          if (!membership || turnOf(membership, othersAround(device).length + 1)) return undefined;
          return beaconOf(keysOf(membership.netKey), indexIn(membership));
        },
        message: () => (member.said && member.said.at > uptime() - TICK_MS ? member.said.pdu : undefined),
        // It takes one phone at a time, and offers itself to no other meanwhile.
        opened(connection) {
          // Whoever joined a while ago, or was without power, has heard the others since.
          if (!member.named || member.named.until - uptime() < IDENTITY_MS - OTHERS_HEARD_MS) learnIndex(device);
          member.link = openLink(device, connection);
        },
        monitored(characteristic) {
          const {link} = member;
          if (link && characteristic === proxy.told) setTimeout(() => sendBeacon(device, link), BEACON_MS);
        },
        write: (_, packet) => member.link?.take(packet),
        closed(connection) {
          if (member.link?.connection !== connection) return;
          clearTimeout(member.link.silence);
          member.link = undefined;
        },
      },
    };
    return member;
  }

  function memberOf(device: Device): Member {
    const member = members.get(device.mac) ?? createMember(device);
    members.set(device.mac, member);
    return member;
  }

  // After a power cut a member no longer names itself.
  building.listen(() => {
    for (const device of newMembers) {
      if (device.isPowered) continue;
      newMembers.delete(device);
      memberOf(device).named = undefined;
    }
  });

  return {
    /** What a device offers over a direct connection. */
    serverOf: (device: Device) => memberOf(device).server,
    /** how many the phones and the nodes of the building have sent; those that pass them on do not count */
    packets: () => packets,
  };
}
