// The link to one node, through which the phone reaches all others.

import type {Peripheral} from '../../platform/bleCentral/types';
import {LOG} from '../../utils/log';
import {isNode, isOfNetwork, readBeacon} from './beacon';
import {type Bearer, meshServices, openBearer, services} from './bearer';
import {openNetwork, sealNetwork} from './network';
import {proxyTypes} from './proxyPdu';
import type {Session} from './session';

const log = LOG.extend('MESH');

const SCAN_MS = 12_000;
/** Nodes that are heard this long after the first one are compared with it. */
const COMPARE_MS = 600;
const BEACON_MS = 3000;
const STATUS_MS = 1500;
/** A node that took no connection, or kept silent on it, is the last choice for so long. */
const PASS_OVER_MS = 60_000;
/** more than any difference in signal strength */
const LAST = 1000;
const FAILURES_TOLD = 3;

const SET_FILTER = 0;
const ADD_ADDRESSES = 1;
const FILTER_STATUS = 3;
const ACCEPT_LIST = 0;
const REJECT_LIST = 1;
const EVERYBODY = 0xffff;

const serviceDataOf = ({serviceData = {}}: Peripheral) =>
  Object.entries(serviceData).find(([uuid]) => uuid.toLowerCase() === services.proxy.service)?.[1];
const octets = (address: number) => [address >> 8, address & 0xff];

export function createProxy(session: Session) {
  const {central, events} = session;
  const passedOver = new Map<string, number>();
  let bearer: Bearer | undefined;
  /** grows with each change of mind, so that late answers find nobody */
  let wish = 0;
  let isTrying = false;
  let failures = 0;
  /** The link is that of the app, not one for a claim. */
  let isTold = false;
  let endSearch: (() => void) | undefined;
  /** node that a connection is under way to */
  let target: string | undefined;

  const known = (data: Uint8Array) => {
    const {network} = session.needMesh();
    // New members show their address only, and the app may not have told of them yet.
    const addresses = new Set([...session.devices.keys(), ...session.deviceKeys.keys()]);
    return isOfNetwork(data, network) || [...addresses].some((address) => isNode(data, address, network));
  };

  /** Nodes that failed come after all others. */
  const strength = ({id, rssi}: Peripheral) => ((passedOver.get(id) ?? 0) > Date.now() ? rssi - LAST : rssi);

  /** The strongest node that `fits`; nothing when none shows up in time, or the search is given up. */
  function find(fits: (data: Uint8Array, found: Peripheral) => boolean, waitMs: number): Promise<string | undefined> {
    return new Promise((resolve, reject) => {
      let best: Peripheral | undefined;
      let timer: ReturnType<typeof setTimeout> | undefined;
      const end = () => {
        clearTimeout(timer);
        if (endSearch === end) endSearch = undefined;
        endScan();
        resolve(best?.id);
      };
      endSearch = end;
      const endScan = central.scan({
        services: meshServices,
        began() {
          timer = setTimeout(end, waitMs);
        },
        found(found) {
          const data = serviceDataOf(found);
          if (!data || (best && strength(best) >= strength(found)) || !fits(data, found)) return;
          if (!best) {
            clearTimeout(timer);
            timer = setTimeout(end, COMPARE_MS);
          }
          best = found;
        },
        failed(error) {
          clearTimeout(timer);
          if (endSearch === end) endSearch = undefined;
          reject(error);
        },
      });
    });
  }

  /** Connects to a node, learns the IV index, and has everything for the phone passed on. Gives the node's address. */
  async function open(id: string, lost: () => void): Promise<{bearer: Bearer; address: number}> {
    const {network, address: own} = session.needMesh();
    let heardBeacon = () => {};
    const beacon = new Promise<void>((resolve) => {
      heardBeacon = resolve;
    });
    let status: ((from: number) => void) | undefined;

    const received = (type: number, pdu: Uint8Array) => {
      if (type === proxyTypes.network) session.receive(pdu);
      if (type === proxyTypes.beacon) {
        const told = readBeacon(pdu, network);
        if (!told) return;
        session.numbers.rise(told);
        heardBeacon();
      }
      if (type === proxyTypes.configuration) {
        const answer = openNetwork(pdu, network, session.numbers.iv().ivIndex, 'proxy');
        if (answer?.transport[0] === FILTER_STATUS) status?.(answer.src);
      }
    };
    const opened = await openBearer(central, id, 'proxy', {received, lost});

    const configure = (message: number[]) =>
      new Promise<number | undefined>((resolve) => {
        const timer = setTimeout(() => resolve(undefined), STATUS_MS);
        status = (from) => {
          clearTimeout(timer);
          resolve(from);
        };
        const pdu = {
          ...session.numbers.next(),
          isControl: true,
          ttl: 0,
          src: own,
          dst: 0,
          transport: Uint8Array.from(message),
        };
        opened.send('configuration', sealNetwork(pdu, network, 'proxy')).catch(() => undefined);
      });

    try {
      await Promise.race([beacon, new Promise<void>((resolve) => setTimeout(resolve, BEACON_MS))]);
      // Some nodes hold a single address, so each travels alone, the phone's own first.
      let address = await configure([SET_FILTER, ACCEPT_LIST]);
      for (const each of [own, EVERYBODY]) address = (await configure([ADD_ADDRESSES, ...octets(each)])) ?? address;
      // An empty list of what is refused lets everything through.
      address ??= await configure([SET_FILTER, REJECT_LIST]);
      if (address === undefined) throw new Error('The node passes nothing on.');
      return {bearer: opened, address};
    } catch (error) {
      await opened.close().catch(() => undefined);
      throw error;
    }
  }

  function tellEnd() {
    session.setLink(undefined);
    // The app may be in the middle of a change of its store when it ends the link, and take in no other.
    if (isTold) session.after(0, () => events.emit('deviceStatusLogout'));
    isTold = false;
  }

  function lost() {
    if (!bearer) return;
    bearer = undefined;
    if (isTold) events.emit('meshOffline');
    tellEnd();
  }

  async function drop(): Promise<void> {
    const {close} = bearer ?? {};
    if (!bearer) return;
    bearer = undefined;
    tellEnd();
    await close?.().catch(() => undefined);
  }

  /** Links the phone to the node `id`; the link that there was has ended before. */
  async function linkTo(id: string, isWanted: () => boolean): Promise<number> {
    let opened: Bearer | undefined;
    const result = await open(id, () => {
      if (opened && bearer === opened) lost();
    });
    opened = result.bearer;
    if (!isWanted()) {
      await opened.close().catch(() => undefined);
      throw new Error('The connection is no longer wanted.');
    }
    bearer = opened;
    session.setLink((pdu) => result.bearer.send('network', pdu));
    return result.address;
  }

  async function attempt(own: number, searchMs: number): Promise<void> {
    const isWanted = () => wish === own;
    let id: string | undefined;
    try {
      id = await find(known, searchMs);
      if (id === undefined || !isWanted()) return;
      target = id;
      const connectMeshAddress = await linkTo(id, isWanted);
      failures = 0;
      isTold = true;
      events.emit('deviceStatusLogin', {connectMeshAddress});
    } catch (error) {
      if (!isWanted()) return;
      log.warn('No link to the mesh:', error instanceof Error ? error.message : error);
      if (id) passedOver.set(id, Date.now() + PASS_OVER_MS);
      failures++;
      if (failures % FAILURES_TOLD === 0) events.emit('deviceStatusErrorAndroidN');
    } finally {
      target = undefined;
    }
  }

  return {
    find,
    linkTo,
    drop,

    /** The members know the IV index; one in reach is enough. */
    async learnIndex(): Promise<void> {
      try {
        const id = await find(known, SCAN_MS / 2);
        if (id !== undefined) await linkTo(id, () => true);
      } catch (error) {
        log.warn('No member told the IV index:', error instanceof Error ? error.message : error);
      }
    },

    /** Called again and again while there is no link; an attempt under way goes on. */
    connect(searchMs = SCAN_MS): void {
      if (isTrying || bearer || !session.mesh()) return;
      isTrying = true;
      attempt(++wish, searchMs).finally(() => {
        isTrying = false;
      });
    },
    giveUp(): void {
      wish++;
      endSearch?.();
      if (target) central.disconnect(target).catch(() => undefined);
    },
  };
}
