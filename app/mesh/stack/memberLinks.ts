// Links to members that the phone has something to do with, in place of the one that serves the app.

import type {Peripheral} from '../../platform/bleCentral/types';
import {LOG} from '../../utils/log';
import {sleepMs} from '../../utils/timing';
import {NotHeard} from '../driverFailure';
import {EVERYBODY} from '../wakingBeacon';
import {isNode, isOfNetwork} from './beacon';
import type {ProxyHolder} from './proxy';
import type {createScan} from './scan';
import type {Search} from './search';
import type {Session} from './session';
import type {Limit} from './turns';

const log = LOG.extend('MESH');

const FIND_MS = 8000;
const CONNECT_TRIES = 5;
export const BETWEEN_TRIES_MS = 1000;
/** Members show their network once a second. */
const SHOWN_MS = 3000;
const OTHERS = 3;

export interface LinkParts {
  proxy: ProxyHolder;
  search: Search;
  scan: ReturnType<typeof createScan>;
  /** Members may sleep until they are called, by the name of one or of all. Gives how to end that. */
  wake?(name: string): Promise<() => Promise<void>>;
}

export function createMemberLinks(session: Session, {proxy, search, scan, wake}: LinkParts) {
  async function awake<T>(name: string, work: () => Promise<T>): Promise<T> {
    const call = name ? wake?.(name) : undefined;
    const endCall = await call?.catch((error) => log.warn('Members cannot be called:', error));
    try {
      return await work();
    } finally {
      await endCall?.().catch(() => undefined);
    }
  }

  /** It shows its address for a while after it has joined, and its network later. */
  function isMember(mac: string, address: number) {
    const {network} = session.needMesh();
    const known = scan.idOf(mac);
    return (data: Uint8Array, {id}: Peripheral) =>
      isNode(data, address, network) || (id === known && isOfNetwork(data, network));
  }

  async function tryLinks(mac: string, address: number, limit: Limit, mustShow?: boolean): Promise<void> {
    const known = scan.idOf(mac);
    const isIt = isMember(mac, address);
    await proxy.drop();
    for (let attempt = 1; ; attempt++) {
      try {
        if (!limit.has()) throw new Error('There is no time left for a link.');
        // Most keep their MAC, and phones connect at once to those that they have heard. Else its advertisement tells.
        const isDirect = !mustShow && scan.hasHeard(mac) && attempt % 2 === 1;
        const id = isDirect ? known : (await search.find(isIt, mustShow === undefined ? FIND_MS : SHOWN_MS, known))[0];
        // The search may have been broken off.
        if (!limit.has()) throw new Error('There is no time left for a link.');
        if (id === undefined) throw new NotHeard();
        const speaker = await proxy.linkTo(id);
        if (speaker === address) return;
        await proxy.drop();
        throw new Error('Another member has answered.');
      } catch (error) {
        // The first link after joining often fails, or ends at once.
        if (error instanceof NotHeard || attempt === CONNECT_TRIES || !limit.has(BETWEEN_TRIES_MS)) throw error;
        await sleepMs(BETWEEN_TRIES_MS);
      }
    }
  }

  return {
    /** Whether this member shows itself when it is called. The link that there is stays. */
    isNear: (mac: string, address: number): Promise<boolean> =>
      awake(mac, async () => (await search.find(isMember(mac, address), SHOWN_MS)).length > 0),

    /**
     * Connects to this member itself. `mustShow` is given for one that is awake: whether it has to be heard before, as it may
     * have lost its power.
     */
    toItself: (mac: string, address: number, limit: Limit, mustShow?: boolean) =>
      awake(mac, () => tryLinks(mac, address, limit, mustShow)),

    /** Connects to any member but this one. Gives whether there is one. */
    toAnother: (mac: string, address: number, limit: Limit) =>
      awake(EVERYBODY, async (): Promise<boolean> => {
        const {network} = session.needMesh();
        const own = scan.idOf(mac);
        await proxy.drop();
        const isOther = (data: Uint8Array, {id}: Peripheral) => id !== own && isOfNetwork(data, network);
        for (const id of (await search.find(isOther, SHOWN_MS)).slice(0, OTHERS)) {
          if (!limit.has()) return false;
          const speaker = await proxy.linkTo(id).catch(() => undefined);
          if (speaker !== undefined && speaker !== address) return true;
          await proxy.drop();
        }
        return false;
      }),
  };
}
