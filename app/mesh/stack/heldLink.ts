// The link that the phone speaks over: what becomes of it, and what the app hears of that.

import {uptime} from '../../platform/uptime';
import {sleepMs, sleepWhile} from '../../utils/timing';
import {openProxyLink, type ProxyLink} from './opening';
import type {Search} from './search';
import type {Session} from './session';

/** A single lamp may be without power; so many messages without any answer mean that the link is dead. */
const SILENT_AFTER = 3;
/** After a change of the link answers may come over the one before for so long. */
export const LATE_MS = 8000;
/** By then the phone itself has missed a node that is out of reach. */
const MISSED_MS = 10_000;
/** Who was heard so lately is there. */
const FRESH_MS = 1000;
/** A message has left the phone by then, or never will. */
const WRITTEN_MS = 600;
/** At the edge of reach it takes longer, and a question would keep what follows waiting: */
const QUICK_MS = 100;
/** there lamps may answer by themselves. */
const ECHO_MS = 200;
const BETWEEN_MS = 20;
/** The node at the other end answers the phone within a moment. */
const ANSWER_MS = 250;
/** Some take longer, which shows when they were taken for silent. */
const LONGEST_ANSWER_MS = 1000;

/** `silent` hears of a link whose node does not answer, long before the phone itself misses it. */
export function createHeldLink(session: Session, search: Search, silent: () => void) {
  const {central, events} = session;
  let link: ProxyLink | undefined;
  /** node that the link leads to, or has led to until the phone itself ended it: it is still near */
  let nearNode: string | undefined;
  /** messages since anything was heard */
  let unanswered = 0;
  /** until the node at the other end is taken for silent */
  let patienceMs = ANSWER_MS;
  /** The link is that of the app, not one for a claim. */
  let isTold = false;
  let isChecking = false;
  /** address of the node that has ended the last link, where the phone has not */
  let endedBy: number | undefined;
  /** nodes that connections are under way to */
  const targets = new Set<string>();
  /** Links that were given up, which the phone still holds: while it waits for a node to confirm the end, it does nothing else. */
  const dead = new Map<string, ProxyLink>();

  function tellEnd(): void {
    link = undefined;
    session.setLink(undefined);
    // The app may be in the middle of a change of its store when it ends the link, and take in no other. It may have heard of
    // the next link before.
    if (isTold) session.after(0, () => isTold || events.emit('deviceStatusLogout'));
    isTold = false;
  }

  function lost(): void {
    endedBy = link?.address;
    nearNode = undefined;
    if (isTold) events.emit('meshOffline');
    tellEnd();
  }

  async function endDead(id: string): Promise<void> {
    const ended = dead.get(id);
    dead.delete(id);
    await ended?.bearer.close().catch(() => undefined);
  }

  /** The node is out of reach. The phone may find another one before it misses this one. */
  function abandon(): void {
    const silent = link;
    const id = nearNode;
    if (!silent || id === undefined) return;
    search.passOver(id);
    nearNode = undefined;
    tellEnd();
    dead.set(id, silent);
    session.after(MISSED_MS, () => dead.get(id) === silent && void endDead(id));
  }

  /** Lamps may take their time, or have no answer to what they are told: the node itself is asked along with them. */
  async function check(checked: ProxyLink): Promise<void> {
    const since = uptime();
    if (isChecking || !isTold || since < checked.heardAt() + FRESH_MS) return;
    isChecking = true;
    await Promise.race([checked.bearer.written(), sleepMs(WRITTEN_MS)]);
    if (uptime() > since + QUICK_MS) await sleepMs(ECHO_MS);
    await sleepWhile(session.isBegun, WRITTEN_MS, BETWEEN_MS);
    const isThere = checked.heardAt() >= since || (await checked.answers(patienceMs));
    isChecking = false;
    if (!isThere && link === checked) silent();
  }

  session.listen(() => {
    unanswered = 0;
  });

  /** From now on the phone speaks through this node. */
  function take(id: string, opened: ProxyLink): void {
    link = opened;
    search.linked(opened.heard);
    endedBy = undefined;
    nearNode = id;
    unanswered = 0;
    patienceMs = ANSWER_MS;
    session.setLink((pdu) => {
      unanswered++;
      const sent = opened.bearer.send('network', pdu);
      void check(opened);
      return sent;
    });
  }

  /**
   * The phone changes over to a better link. Whoever hears only the one before may have yet to answer, or to hear the rest of
   * what is being said: it goes over both for a while.
   */
  function changeOver(id: string, better: ProxyLink): void {
    const [before, idBefore] = [link, nearNode];
    take(id, better);
    if (!before || idBefore === undefined) return;
    dead.set(idBefore, before);
    const endBeside = session.setLinkBeside((pdu) => before.bearer.send('network', pdu));
    const end = () => {
      endBeside();
      if (dead.get(idBefore) === before) void endDead(idBefore);
    };
    session.after(LATE_MS, end, end);
  }

  const idOfDead = (silent: ProxyLink) => [...dead.keys()].find((id) => dead.get(id) === silent);

  return {
    current: () => link,
    isTold: () => isTold,
    /** the node at the other end */
    node: () => link && nearNode,
    endedBy: () => endedBy,
    abandon,
    /** The phone has not missed its node yet. */
    isHeld: (silent: ProxyLink) => silent.bearer.isOpen() && (link === silent || idOfDead(silent) !== undefined),
    /** Its node is heard again. Gives whether the phone speaks through it anew, as it has no other link by now. */
    takeBack(back: ProxyLink): boolean {
      if (link === back) patienceMs = Math.min(2 * patienceMs, LONGEST_ANSWER_MS);
      const id = idOfDead(back);
      if (link || id === undefined) return false;
      dead.delete(id);
      take(id, back);
      return true;
    },

    /** Opens a link, which nothing goes over yet. */
    async open(id: string, isWanted: () => boolean): Promise<ProxyLink> {
      let opened: ProxyLink | undefined;
      targets.add(id);
      try {
        await endDead(id);
        opened = await openProxyLink(session, id, () => {
          if (opened && link === opened) lost();
          else if (dead.get(id) === opened) dead.delete(id);
        });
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
    changeOver,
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
