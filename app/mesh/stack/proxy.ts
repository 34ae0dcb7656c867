// The link to one node, through which the phone reaches all others: how it comes about, and how it ends.

import {LOG} from '../../utils/log';
import {messageOf} from '../../utils/messageOf';
import type {Bearer} from './bearer';
import {createDetour, type Wake} from './detour';
import {openProxyLink, type ProxyLink} from './opening';
import type {Search} from './search';
import type {Session} from './session';

const log = LOG.extend('MESH');

const SCAN_MS = 12_000;
/** nodes that are tried before the next search */
const TRIES = 3;
/** attempts that fail before the user is told, once until a link comes about */
const FAILURES_TOLD = 3;
/** A single lamp may be without power; so many messages without any answer mean that the link is dead. */
const SILENT_AFTER = 3;
/** By then the phone itself has missed a node that is out of reach. */
const MISSED_MS = 10_000;

export type ProxyHolder = ReturnType<typeof createProxy>;

export function createProxy(session: Session, search: Search, wake?: Wake) {
  const {central, events} = session;
  let link: ProxyLink | undefined;
  /** node that the link leads to, or has led to until the phone itself ended it: it is still near */
  let nearNode: string | undefined;
  /** messages since anything was heard */
  let unanswered = 0;
  /** grows with each change of mind, so that late answers find nobody */
  let wish = 0;
  let isTrying = false;
  let failures = 0;
  let isTakenTold = false;
  /** The link is that of the app, not one for a claim. */
  let isTold = false;
  /** nodes that connections are under way to */
  const targets = new Set<string>();
  /** Dead links, which the phone still holds: while it waits for a node to confirm the end, it does nothing else. */
  const dead = new Map<string, Bearer>();
  const findWay = createDetour(session, search, wake);

  function tellEnd() {
    session.setLink(undefined);
    // The app may be in the middle of a change of its store when it ends the link, and take in no other.
    if (isTold) session.after(0, () => events.emit('deviceStatusLogout'));
    isTold = false;
  }

  function lost() {
    link = undefined;
    nearNode = undefined;
    if (isTold) events.emit('meshOffline');
    tellEnd();
  }

  async function endDead(id: string): Promise<void> {
    const bearer = dead.get(id);
    dead.delete(id);
    await bearer?.close().catch(() => undefined);
  }

  /** `isNextSoon`: the phone is to find another node at once. */
  async function drop(isNextSoon = false): Promise<void> {
    const {bearer} = link ?? {};
    if (!bearer) return;
    link = undefined;
    // A link is also ended because it is dead: out of reach, a node falls silent long before the phone misses it.
    const id = unanswered >= SILENT_AFTER ? nearNode : undefined;
    if (id !== undefined) {
      search.passOver(id);
      nearNode = undefined;
    }
    tellEnd();
    if (id === undefined || !isNextSoon) return bearer.close().catch(() => undefined);
    dead.set(id, bearer);
    session.after(MISSED_MS, () => dead.get(id) === bearer && void endDead(id));
  }

  /** Opens a link, which nothing goes over yet. */
  async function open(id: string, isWanted: () => boolean): Promise<ProxyLink> {
    let opened: ProxyLink | undefined;
    targets.add(id);
    try {
      await endDead(id);
      opened = await openProxyLink(session, id, () => opened && link === opened && lost());
      if (isWanted()) return opened;
      await opened.bearer.close().catch(() => undefined);
      throw new Error('The connection is no longer wanted.');
    } finally {
      targets.delete(id);
    }
  }

  /** From now on the phone speaks through this node. */
  function take(id: string, opened: ProxyLink): void {
    link = opened;
    nearNode = id;
    unanswered = 0;
    session.setLink((pdu) => {
      unanswered++;
      return opened.bearer.send('network', pdu);
    });
  }

  /** Links the phone to the node `id`, and gives its address; the link that there was has ended before. */
  async function linkTo(id: string, isWanted = () => true): Promise<number> {
    const opened = await open(id, isWanted);
    take(id, opened);
    return opened.address;
  }

  function tellLink(connectMeshAddress: number): void {
    failures = 0;
    isTakenTold = false;
    isTold = true;
    events.emit('deviceStatusLogin', {connectMeshAddress});
  }

  async function tryNode(id: string, isWanted: () => boolean): Promise<boolean> {
    try {
      tellLink(await linkTo(id, isWanted));
      return true;
    } catch (error) {
      if (isWanted()) log.warn('No link to the mesh:', messageOf(error));
      return false;
    }
  }

  /**
   * Looks for nodes, and tries the one before meanwhile: where it is still there, no search is needed. Gives the nodes in
   * reach, or nothing when there is a link.
   */
  async function approach(known: string, isWanted: () => boolean, searchMs: number) {
    let isGone = false;
    // Phones begin no scan while they connect, and go on with one that has begun.
    const searching = search.findMembers(searchMs, known);
    const linking = tryNode(known, () => !isGone && isWanted());
    void linking.then((isLinked) => isLinked && search.giveUp());
    const nodes = await searching;
    isGone = !nodes.includes(known) && !link && !(await central.isConnected(known));
    if (isGone) {
      central.disconnect(known).catch(() => undefined);
      return nodes;
    }
    if (await linking) return undefined;
    search.passOver(known);
    return isWanted() ? search.findMembers(searchMs) : [];
  }

  async function attempt(isWanted: () => boolean, searchMs: number): Promise<void> {
    const known = nearNode;
    nearNode = undefined;
    const nodes = await (known === undefined ? search.findMembers(searchMs) : approach(known, isWanted, searchMs));
    if (!nodes) return;
    for (const id of nodes.slice(0, TRIES)) {
      if (!isWanted() || (await tryNode(id, isWanted))) return;
      search.passOver(id);
    }
    if (!isWanted()) return;
    const isTaken = !nodes.length && search.isAnyTaken();
    if (isTaken && !isTakenTold) events.emit('deviceStatusErrorAndroidN', {isTaken});
    isTakenTold ||= isTaken;
    if (nodes.length && ++failures === FAILURES_TOLD) events.emit('deviceStatusErrorAndroidN');
  }

  function giveUp(): void {
    wish++;
    search.giveUp();
    for (const id of targets) central.disconnect(id).catch(() => undefined);
  }

  /** Another mesh has other nodes. */
  function leave(): void {
    giveUp();
    void drop(true);
    nearNode = undefined;
  }

  session.listen(() => {
    unanswered = 0;
  });

  return {
    linkTo,
    drop,
    /** Address of the node at the other end; nothing without a link. */
    speaker: () => link?.address,

    /** The members know the IV index; one in reach is enough. */
    async learnIndex(): Promise<void> {
      try {
        const [id] = await search.findMembers(SCAN_MS / 2);
        if (id !== undefined) await linkTo(id);
      } catch (error) {
        log.warn('No member told the IV index:', messageOf(error));
      }
    },

    /** Called again and again while there is no link; an attempt under way goes on. */
    connect(searchMs = SCAN_MS): void {
      if (isTrying || link || !session.mesh()) return;
      isTrying = true;
      const own = ++wish;
      attempt(() => wish === own, searchMs)
        .catch((error) => log.warn('No search for the mesh:', messageOf(error)))
        .finally(() => {
          isTrying = false;
        });
    },
    /**
     * These members do not answer over the link that there is. Where another node hears them, the phone changes over to it.
     * Gives whether one of them answers now.
     */
    async reach(silent: readonly number[]): Promise<boolean> {
      if (isTrying || !link) return false;
      isTrying = true;
      const own = ++wish;
      const isWanted = () => wish === own;
      try {
        return await findWay(silent, {
          current: () => link,
          open: (id) => open(id, isWanted),
          change(id, next) {
            const before = link;
            take(id, next);
            tellLink(next.address);
            before?.bearer.close().catch(() => undefined);
          },
          isWanted,
        });
      } catch (error) {
        log.warn('No search for silent members:', messageOf(error));
        return false;
      } finally {
        isTrying = false;
      }
    },
    giveUp,
    leave,
    /** Nothing is left open. */
    end(): void {
      leave();
      for (const id of dead.keys()) void endDead(id);
    },
  };
}
