// The link to one node, through which the phone reaches all others: how it comes about, and how it ends.

import {LOG} from '../../utils/log';
import {messageOf} from '../../utils/messageOf';
import type {Bearer} from './bearer';
import {openProxyLink} from './opening';
import type {Search} from './search';
import type {Session} from './session';

const log = LOG.extend('MESH');

const SCAN_MS = 12_000;
/** The node before is there at once, or not at all. */
const KNOWN_MS = 3000;
/** nodes that are tried before the next search */
const TRIES = 3;
/** attempts that fail before the user is told, once until a link comes about */
const FAILURES_TOLD = 3;
/** A single lamp may be without power; so many messages without any answer mean that the link is dead. */
const SILENT_AFTER = 3;

export type ProxyHolder = ReturnType<typeof createProxy>;

export function createProxy(session: Session, search: Search) {
  const {central, events} = session;
  let bearer: Bearer | undefined;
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
  /** node that a connection is under way to */
  let target: string | undefined;

  function tellEnd() {
    session.setLink(undefined);
    // The app may be in the middle of a change of its store when it ends the link, and take in no other.
    if (isTold) session.after(0, () => events.emit('deviceStatusLogout'));
    isTold = false;
  }

  function lost() {
    bearer = undefined;
    nearNode = undefined;
    if (isTold) events.emit('meshOffline');
    tellEnd();
  }

  async function drop(): Promise<void> {
    const {close} = bearer ?? {};
    if (!bearer) return;
    bearer = undefined;
    // A link is also ended because it is dead: out of reach, a node falls silent long before the phone misses it.
    if (nearNode && unanswered >= SILENT_AFTER) {
      search.passOver(nearNode);
      nearNode = undefined;
    }
    tellEnd();
    await close?.().catch(() => undefined);
  }

  /** Links the phone to the node `id`, and gives its address; the link that there was has ended before. */
  async function linkTo(id: string, isWanted = () => true, connectMs?: number): Promise<number> {
    let opened: Bearer | undefined;
    target = id;
    try {
      const link = await openProxyLink(session, id, () => opened && bearer === opened && lost(), connectMs);
      opened = link.bearer;
      if (!isWanted()) {
        await opened.close().catch(() => undefined);
        throw new Error('The connection is no longer wanted.');
      }
      bearer = opened;
      nearNode = id;
      unanswered = 0;
      session.setLink((pdu) => {
        unanswered++;
        return link.bearer.send('network', pdu);
      });
      return link.address;
    } finally {
      target = undefined;
    }
  }

  async function attempt(isWanted: () => boolean, searchMs: number): Promise<void> {
    const tryNode = async (id: string, connectMs?: number): Promise<boolean> => {
      try {
        const connectMeshAddress = await linkTo(id, isWanted, connectMs);
        failures = 0;
        isTakenTold = false;
        isTold = true;
        events.emit('deviceStatusLogin', {connectMeshAddress});
        return true;
      } catch (error) {
        if (isWanted()) log.warn('No link to the mesh:', messageOf(error));
        return false;
      }
    };
    const known = nearNode;
    nearNode = undefined;
    if (known && (await tryNode(known, KNOWN_MS))) return;
    const nodes = isWanted() ? await search.findMembers(searchMs) : [];
    for (const id of nodes.slice(0, TRIES)) {
      if (!isWanted() || (await tryNode(id))) return;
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
    if (target) central.disconnect(target).catch(() => undefined);
  }

  session.listen(() => {
    unanswered = 0;
  });

  return {
    linkTo,
    drop,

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
      if (isTrying || bearer || !session.mesh()) return;
      isTrying = true;
      const own = ++wish;
      attempt(() => wish === own, searchMs)
        .catch((error) => log.warn('No search for the mesh:', messageOf(error)))
        .finally(() => {
          isTrying = false;
        });
    },
    giveUp,
    /** Another mesh has other nodes. */
    leave(): void {
      giveUp();
      void drop();
      nearNode = undefined;
    },
  };
}
