// What it takes before the phone can speak through a node: it tells the IV index, and agrees to pass on what is for the
// phone.

import {uptime} from '../../platform/uptime';
import {readBeacon} from './beacon';
import {type Bearer, openBearer} from './bearer';
import {askingOthers, findHearing, freeAddressIn} from './ignored';
import {openNetwork, sealNetwork} from './network';
import {proxyTypes} from './proxyPdu';
import type {Session} from './session';

/** from the connection to the phone being served */
const LIMIT_MS = 10_000;
const BEACON_MS = 2000;
/** Where the phone knows the index, it need not wait for a node that may never say anything. */
const KNOWN_BEACON_MS = 600;
/** Some tell theirs later, and may hear nothing before that is sent with the index in it. */
const LATE_BEACON_MS = 1000;
const STATUS_MS = 600;

/** At the edge of reach a message takes its time to leave the phone; once the link is dead, for ever. */
const WRITTEN_MS = 1000;

const REPEATS = 2;
/** The app keeps its address during a claim. */
const MOVE_AGAIN_MS = 10_000;

const SET_FILTER = 0;
const REMOVE_ADDRESSES = 2;
const FILTER_STATUS = 3;
const REJECT_LIST = 1;
/** all relays: in no list of this phone, whatever its kind */
const NEVER_LISTED = 0xfffe;
const octets = (address: number) => [address >> 8, address & 0xff];
/** It changes nothing, and has an answer. */
const HARMLESS = [REMOVE_ADDRESSES, ...octets(NEVER_LISTED)];

interface FilterStatus {
  /** address of the node */
  from: number;
}

export interface ProxyLink {
  bearer: Bearer;
  /** of the node */
  address: number;
  /** when each sender was last heard over this link, by the clock of waits */
  heard: ReadonlyMap<number, number>;
  /** when anything was */
  heardAt(): number;
  /** Whether the node itself answers within this time. Nobody else hears the question. */
  answers(ms: number): Promise<boolean>;
}

/** Rejects when the node does not serve the phone, within a few seconds. */
export async function openProxyLink(session: Session, id: string, lost: () => void): Promise<ProxyLink> {
  const {numbers, receive, needMesh, ignoredBy, events, after, isLinked} = session;
  const {network, address: own} = needMesh();
  const heard = new Map<number, number>();
  let heardAt = 0;
  let heardBeacon = () => {};
  const beacon = new Promise<true>((resolve) => {
    heardBeacon = () => resolve(true);
  });
  let heardStatus = (_: FilterStatus) => {};
  /** The network uses it by now, and it is too far ahead to be followed unasked. */
  let farIndex: number | undefined;
  /** to go on at, as another phone has the address of this one */
  let freeAddress: number | undefined;
  let isMoving = false;

  function received(type: number, pdu: Uint8Array): void {
    heardAt = uptime();
    if (type === proxyTypes.network) {
      const said = receive(pdu);
      if (said) heard.set(said.src, uptime());
      if (said?.src === own && !numbers.isUsed(said)) void moveAway();
    }
    if (type === proxyTypes.beacon) {
      const told = readBeacon(pdu, network);
      if (!told) return;
      numbers.rise(told);
      // A new member that was given an old index understands nothing before it has heard the others, and tells so then.
      if (told.ivIndex >= numbers.iv().ivIndex) heardBeacon();
      if (told.ivIndex > numbers.iv().ivIndex) farIndex = told.isIvUpdate ? told.ivIndex - 1 : told.ivIndex;
    }
    if (type === proxyTypes.configuration) {
      const {transport, src: from} = openNetwork(pdu, network, numbers.iv().ivIndex, 'proxy') ?? {};
      if (transport?.[0] === FILTER_STATUS) heardStatus({from: from ?? 0});
    }
  }

  const bearer = await openBearer(session, id, 'proxy', {received, lost});
  const within = <T>(ms: number, work: Promise<T>): Promise<T | undefined> =>
    bearer.whileOpen(Promise.race([work, new Promise<undefined>((resolve) => setTimeout(resolve, ms, undefined))]));

  function configure(message: number[], {number = numbers.next(), address = own, waitMs = STATUS_MS} = {}) {
    const status = new Promise<FilterStatus>((resolve) => {
      heardStatus = resolve;
    });
    const head = {...number, isControl: true, ttl: 0, src: address, dst: 0};
    const pdu = sealNetwork({...head, transport: Uint8Array.from(message)}, network, 'proxy');
    bearer.send('configuration', pdu).catch(() => undefined);
    return within(waitMs, status);
  }

  /**
   * Another phone speaks from the address of this one. Nodes hear the phone whose numbers are higher, so this one needs another
   * address, if they have room for that.
   */
  async function moveAway(): Promise<void> {
    if (isMoving) return;
    isMoving = true;
    freeAddress ??= freeAddressIn(session);
    const isFree = await configure(HARMLESS, {address: freeAddress}).catch(() => undefined);
    if (isFree) events.emit('deviceStatusErrorAndroidN', {freeAddress});
    after(MOVE_AGAIN_MS, () => {
      isMoving = false;
    });
  }

  async function agree(): Promise<number> {
    await within(numbers.isHeard() ? KNOWN_BEACON_MS : BEACON_MS, beacon);
    if (farIndex !== undefined) {
      const ivIndex = farIndex;
      after(0, () => events.emit('deviceStatusErrorAndroidN', {ivIndex}));
      throw new Error(`The phone was away for long: the network has come to the IV index ${ivIndex}.`);
    }
    // An empty list of what is refused lets everything through, also what other phones and switches tell lamps.
    const everything = [SET_FILTER, REJECT_LIST];
    let status = await configure(everything);
    if (!status && !(await within(LATE_BEACON_MS, beacon))) throw new Error('The node says nothing.');
    // Messages may be lost.
    async function repeat() {
      for (let again = 0; !status && again < REPEATS; again++) status = await configure(everything);
    }
    if (!status) await (isLinked() ? repeat() : askingOthers(session, bearer, repeat));
    status ??= await findHearing(session, id, heard.size > 0, (sender) => configure(everything, sender));
    numbers.prove();
    ignoredBy.clear();
    return status.from;
  }

  const limit = setTimeout(() => void bearer.close().catch(() => undefined), LIMIT_MS);
  try {
    return {
      bearer,
      address: await bearer.whileOpen(agree()),
      heard,
      heardAt: () => heardAt,
      async answers(ms) {
        const status = configure(HARMLESS, {waitMs: WRITTEN_MS + ms}).catch(() => undefined);
        await within(WRITTEN_MS, bearer.written()).catch(() => undefined);
        return (await within(ms, status).catch(() => undefined)) !== undefined;
      },
    };
  } catch (error) {
    await bearer.close().catch(() => undefined);
    throw error;
  } finally {
    clearTimeout(limit);
  }
}
