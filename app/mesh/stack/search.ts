// Which node the phone may link itself to.

import type {Listener, Peripheral} from '../../platform/bleCentral/types';
import {uptime} from '../../platform/uptime';
import {meshServices} from '../nearby';
import {EVERYBODY} from '../wakingBeacon';
import {isNode, isOfNetwork, readBeacon} from './beacon';
import {services} from './bearer';
import {openNetwork} from './network';
import type {Session} from './session';

/** Whoever takes connections is heard by then. After that the phone also listens to those who do not. */
const WIDER_MS = 4000;
/** Nodes that are heard this long after the first one are compared with it. */
const COMPARE_MS = 600;
/** Nodes show themselves once a second: one that is known is heard by then, or is not there. */
const SHOWN_MS = 1300;
/** A node that took no connection, or kept silent on it, is the last choice for so long. */
const PASS_OVER_MS = 60_000;
/** Whoever takes connections is heard, and chosen, so soon after the others. */
const PROVED_MS = 2500;
/** Another phone may have gone by then, or this one. */
const TAKEN_MS = 60_000;
/** more than any difference in signal strength */
const LAST = 1000;

/** What a member tells of its network or of itself. */
export const serviceDataOf = ({serviceData = {}}: Peripheral) =>
  Object.entries(serviceData).find(([uuid]) => uuid.toLowerCase() === services.proxy.service)?.[1];

export type Search = ReturnType<typeof createSearch>;

/** Members may sleep until they are called, by their MAC or all at once. Gives how to end that. */
export type Wake = (name: string) => Promise<() => Promise<void>>;

export function createSearch(session: Session, wake?: Wake) {
  const {central, devices, deviceKeys, ignoredBy, hearers, inReach, needMesh, isLinked, numbers} = session;
  const passedOver = new Map<string, number>();
  /** when a member was heard that takes no connection: the more of them there are, the more seldom each says so */
  let takenAt = Number.NEGATIVE_INFINITY;
  let hearTaken = () => {};
  let hasFound = true;
  /** who was heard over the newest link, with the time, and over the last one before it that heard most members */
  let latest: ReadonlyMap<number, number> = new Map();
  let company = latest;
  /** ends of the searches under way */
  const ends = new Set<() => void>();

  /** Nodes that failed come after all others, and so do those that have no room for this phone, however long ago they said so. */
  const leftToWait = (id: string) => Math.max(0, (passedOver.get(id) ?? 0) - uptime());
  const isLast = (id: string) => ignoredBy.has(id) || leftToWait(id) > 0;
  /** Where some have no room for this phone, those come first that have. */
  const isChoosy = () => ignoredBy.size > 0 && hearers.size > 0;
  const isFirst = (id: string) => isChoosy() && hearers.has(id.toUpperCase());
  /** Among those that failed the next one is that which did so longest ago: the strongest would be tried again and again. */
  const strength = ({id, rssi}: Peripheral) => (isLast(id) ? -LAST - leftToWait(id) : isFirst(id) ? rssi + LAST : rssi);
  const isMost = (heard: typeof latest) => heard.size > devices.size / 2;
  /** MACs of those that the members do not hear which the phone could speak to until now. */
  function apart(): Set<string> {
    const heard = isMost(latest) ? latest : company;
    const unheard = heard.size ? [...devices].filter(([address]) => !heard.has(address)) : [];
    return new Set(unheard.map(([, {macAddress}]) => macAddress.toUpperCase()));
  }
  /** ms that others have to show themselves after this one, all of them where it may be of no use */
  const patienceFor = (id: string) => (isLast(id) || isFirst(id) !== isChoosy() ? SHOWN_MS : COMPARE_MS);

  /**
   * Nodes that `fit`, the best first; none when none shows up in time, or the search is given up. `known` has its time to
   * show itself, and ends the search when it does.
   */
  function find(
    fits: (data: Uint8Array, found: Peripheral) => boolean,
    waitMs: number,
    known?: string,
  ): Promise<string[]> {
    return new Promise((resolve, reject) => {
      const found = new Map<string, Peripheral>();
      const knownUntil = known === undefined ? 0 : uptime() + SHOWN_MS;
      let endAt = Number.POSITIVE_INFINITY;
      let timer: ReturnType<typeof setTimeout> | undefined;
      const stop = () => {
        clearTimeout(timer);
        ends.delete(end);
      };
      const end = () => {
        stop();
        endScan();
        const byStrength = [...found.values()].sort((one, other) => strength(other) - strength(one));
        resolve(byStrength.map(({id}) => id));
      };
      ends.add(end);
      const endScan = central.scan({
        services: meshServices,
        forMs: waitMs,
        over: () => found.size || end(),
        found(peripheral) {
          const data = serviceDataOf(peripheral);
          if (!data || (!found.has(peripheral.id) && !fits(data, peripheral))) return;
          found.set(peripheral.id, peripheral);
          const soonest = Math.max(uptime() + patienceFor(peripheral.id), knownUntil);
          if (soonest < endAt) {
            endAt = soonest;
            clearTimeout(timer);
            timer = setTimeout(end, endAt - uptime());
          }
          if (peripheral.id === known) end();
        },
        failed(error) {
          stop();
          reject(error);
        },
      });
    });
  }

  /** Any member of the mesh. With the `known` one in reach it need not be all. `noticed` hears of each at once. */
  async function findMembers(waitMs: number, known?: string, noticed?: (id: string) => void): Promise<string[]> {
    const {network} = needMesh();
    // New members show their address only, and the app may not have told of them yet.
    const addresses = new Set([...devices.keys(), ...deviceKeys.keys()]);
    const isMember = (data: Uint8Array) =>
      isOfNetwork(data, network) || [...addresses].some((address) => isNode(data, address, network));
    const since = uptime();
    let telling: ReturnType<typeof setTimeout> | undefined;
    const found = ({meshBeacon, meshMessage}: Peripheral) => {
      const isOurs =
        (meshBeacon && readBeacon(meshBeacon, network)) ||
        (meshMessage && openNetwork(meshMessage, network, numbers.iv().ivIndex));
      if (!isOurs) return;
      takenAt = uptime();
      telling ??= setTimeout(hearTaken, Math.max(PROVED_MS, since + WIDER_MS - takenAt));
    };
    const listen = (narrower?: Partial<Listener>) => central.scan({found, failed: () => undefined, ...narrower});
    const widen = () => {
      endListening();
      endListening = listen();
    };
    // After a search in vain the next one begins wide: phones allow few scans.
    let endListening = hasFound ? listen({services: meshServices, forMs: WIDER_MS, over: widen}) : listen();
    try {
      const fits = (data: Uint8Array, {id}: Peripheral) => {
        if (!isMember(data)) return false;
        noticed?.(id);
        return true;
      };
      const nodes = await find(fits, waitMs, known);
      hasFound = nodes.length > 0;
      inReach.clear();
      for (const id of nodes) inReach.add(id.toUpperCase());
      if (hasFound) takenAt = Number.NEGATIVE_INFINITY;
      return nodes;
    } finally {
      clearTimeout(telling);
      endListening();
    }
  }

  return {
    find,
    findMembers,
    isChoosy,
    /** While the phone is linked nobody calls the members, and they sleep. */
    async callMembers(waitMs: number, noticed?: (id: string) => void): Promise<string[]> {
      // Phones take their time until they call. Who is awake is heard before that.
      const calling = wake?.(EVERYBODY).catch(() => undefined);
      const endCall = async () => (await calling)?.().catch(() => undefined);
      // Without a link the app itself calls them, and goes on.
      return findMembers(waitMs, undefined, noticed).finally(() => void (isLinked() && endCall()));
    },
    /** Members were heard lately, though none that takes a connection: another phone has them. */
    isAnyTaken: () => takenAt > uptime() - TAKEN_MS,
    /** The same at the very moment. */
    onTaken(tell: () => void): void {
      hearTaken = tell;
    },
    /** `heard` grows with whoever is heard over the link that there is now. */
    linked(heard: typeof latest): void {
      if (isMost(latest)) company = latest;
      latest = heard;
    },
    /** Another mesh has other members. */
    forget(): void {
      latest = new Map();
      company = latest;
    },
    /** Those first that the others hear: a lamp in the garden may be the nearest, and hear none in the house. */
    withOthersFirst(nodes: readonly string[]): string[] {
      const last = apart();
      const rank = (id: string) => (isLast(id) ? 2 : Number(last.has(id.toUpperCase())));
      return [...nodes].sort((one, other) => rank(one) - rank(other));
    },
    passOver: (id: string) => void passedOver.set(id, uptime() + PASS_OVER_MS),
    giveUp(): void {
      for (const end of [...ends]) end();
    },
  };
}
