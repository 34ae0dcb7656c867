// The link that the phone speaks over: what becomes of it, and what the app hears of that.

import {uptime} from '../../platform/uptime';
import {sleepMs} from '../../utils/timing';
import type {Bearer} from './bearer';
import {openProxyLink, type ProxyLink} from './opening';
import type {Search} from './search';
import type {Session} from './session';

/** A single lamp may be without power; so many messages without any answer mean that the link is dead. */
const SILENT_AFTER = 3;
/** By then the phone itself has missed a node that is out of reach. */
const MISSED_MS = 10_000;
/** Who was heard so lately is there. */
const FRESH_MS = 1000;
/** A message has left the phone by then, or never will. */
const WRITTEN_MS = 600;
/** Lamps answer by then, as far as a message has an answer. */
const ECHO_MS = 200;
/** The node at the other end answers the phone within a moment. */
const ANSWER_MS = 300;

/** `silent` hears of a link whose node does not answer, long before the phone itself misses it. */
export function createHeldLink(session: Session, search: Search, silent: () => void) {
  const {central, events} = session;
  let link: ProxyLink | undefined;
  /** node that the link leads to, or has led to until the phone itself ended it: it is still near */
  let nearNode: string | undefined;
  /** messages since anything was heard */
  let unanswered = 0;
  /** The link is that of the app, not one for a claim. */
  let isTold = false;
  let isChecking = false;
  /** address of the node that has ended the last link, where the phone has not */
  let endedBy: number | undefined;
  /** nodes that connections are under way to */
  const targets = new Set<string>();
  /** Dead links, which the phone still holds: while it waits for a node to confirm the end, it does nothing else. */
  const dead = new Map<string, Bearer>();

  function tellEnd(): void {
    link = undefined;
    session.setLink(undefined);
    // The app may be in the middle of a change of its store when it ends the link, and take in no other.
    if (isTold) session.after(0, () => events.emit('deviceStatusLogout'));
    isTold = false;
  }

  function lost(): void {
    endedBy = link?.address;
    nearNode = undefined;
    if (isTold) events.emit('meshOffline');
    tellEnd();
  }

  async function endDead(id: string): Promise<void> {
    const bearer = dead.get(id);
    dead.delete(id);
    await bearer?.close().catch(() => undefined);
  }

  /** The node is out of reach. The phone may find another one before it misses this one. */
  function abandon(): void {
    const {bearer} = link ?? {};
    const id = nearNode;
    if (!bearer || id === undefined) return;
    search.passOver(id);
    nearNode = undefined;
    tellEnd();
    dead.set(id, bearer);
    session.after(MISSED_MS, () => dead.get(id) === bearer && void endDead(id));
  }

  /** Every message should have an echo. Without one the node itself is asked. */
  async function check(checked: ProxyLink): Promise<void> {
    const since = uptime();
    if (isChecking || !isTold || since < checked.heardAt() + FRESH_MS) return;
    isChecking = true;
    await Promise.race([checked.bearer.written(), sleepMs(WRITTEN_MS)]);
    await sleepMs(ECHO_MS);
    const isThere = checked.heardAt() >= since || (await checked.answers(ANSWER_MS));
    isChecking = false;
    if (!isThere && link === checked) silent();
  }

  session.listen(() => {
    unanswered = 0;
  });

  /** From now on the phone speaks through this node. */
  function take(id: string, opened: ProxyLink): void {
    link = opened;
    endedBy = undefined;
    nearNode = id;
    unanswered = 0;
    session.setLink((pdu) => {
      unanswered++;
      const sent = opened.bearer.send('network', pdu);
      void check(opened);
      return sent;
    });
  }

  return {
    current: () => link,
    isTold: () => isTold,
    /** the node at the other end */
    node: () => link && nearNode,
    endedBy: () => endedBy,
    abandon,

    /** Opens a link, which nothing goes over yet. */
    async open(id: string, isWanted: () => boolean): Promise<ProxyLink> {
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
    },
    cancelOpening(): void {
      for (const id of targets) central.disconnect(id).catch(() => undefined);
    },

    take,
    /** For the app the link ends, while it stays for a claim. */
    withhold(): void {
      const [opened, id] = [link, nearNode];
      if (!opened || id === undefined || !isTold) return;
      tellEnd();
      take(id, opened);
    },
    /** The app may use it. */
    tell(): void {
      isTold = true;
      events.emit('deviceStatusLogin', {connectMeshAddress: link?.address});
    },

    /** `isNextSoon`: the phone is to find another node at once. */
    async drop(isNextSoon = false): Promise<void> {
      if (!link) return;
      const {bearer} = link;
      const isDead = unanswered >= SILENT_AFTER;
      if (isDead && isNextSoon) return abandon();
      if (isDead && nearNode !== undefined) {
        search.passOver(nearNode);
        nearNode = undefined;
      }
      tellEnd();
      await bearer.close().catch(() => undefined);
    },
    /** The node that the phone was linked to until it ended that itself, once. */
    takeNearNode(): string | undefined {
      const id = nearNode;
      nearNode = undefined;
      return id;
    },
    endAll(): void {
      for (const id of dead.keys()) void endDead(id);
    },
  };
}
