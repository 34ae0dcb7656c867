// Which node the phone is linked to, and through it to all others: how the link comes about, and when it changes.

import {uptime} from '../../platform/uptime';
import {LOG} from '../../utils/log';
import {messageOf} from '../../utils/messageOf';
import {createDetour} from './detour';
import {createHeldLink} from './heldLink';
import type {ProxyLink} from './opening';
import type {Search} from './search';
import type {Session} from './session';

const log = LOG.extend('MESH');

const SCAN_MS = 12_000;
/** for another node, while there is a link */
const BESIDE_MS = 4000;
/** between the questions to a silent node whether it is back */
const BACK_MS = 300;
/** Whoever was heard so long ago may be out of reach by now. */
const NEAR_MS = 4000;
/** nodes that are tried before the next search */
const TRIES = 3;
/** attempts that fail before the user is told, once until a link comes about */
const FAILURES_TOLD = 3;

export type ProxyHolder = ReturnType<typeof createProxy>;

/** `mayChange`: nobody counts on the very link that there is. */
export function createProxy(session: Session, search: Search, mayChange: () => boolean) {
  const {central, events} = session;
  /** grows with each change of mind, so that late answers find nobody */
  let wish = 0;
  /** what the phone is about to do for a link */
  let work: 'link' | 'detour' | 'replace' | undefined;
  let workEnds: Promise<unknown> = Promise.resolve();
  /** Somebody has asked for a link while one was being looked for. */
  let isAskedAgain = false;
  let failures = 0;
  let isTakenTold = false;
  const held = createHeldLink(session, search, () => void replace());
  const findWay = createDetour(session, search);

  /** One at a time; gives nothing where another one is under way, or it fails. */
  async function during<T>(kind: typeof work, run: (isWanted: () => boolean) => Promise<T>): Promise<T | undefined> {
    if (work) return undefined;
    work = kind;
    const own = ++wish;
    const address = session.mesh()?.address;
    const running = run(() => wish === own && session.mesh()?.address === address)
      .catch((error) => void log.warn('No search for the mesh:', messageOf(error)))
      .finally(() => {
        work = undefined;
      });
    workEnds = running;
    return (await running) ?? undefined;
  }

  /** Links the phone to the node `id`, and gives its address. The link that there was ends before. */
  async function linkTo(id: string, isWanted = () => true): Promise<number> {
    await held.drop();
    const opened = await held.open(id, isWanted);
    held.take(id, opened);
    return opened.address;
  }

  function tellLink(): void {
    failures = 0;
    isTakenTold = false;
    held.tell();
  }

  async function tryNode(id: string, isWanted: () => boolean): Promise<boolean> {
    try {
      await linkTo(id, isWanted);
      tellLink();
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
    isGone = !nodes.includes(known) && !held.current() && !(await central.isConnected(known));
    if (isGone) {
      central.disconnect(known).catch(() => undefined);
      return nodes;
    }
    if (await linking) return undefined;
    search.passOver(known);
    return isWanted() ? search.findMembers(searchMs) : [];
  }

  /**
   * The best node first, until `isDone` with one. Phones are carried about: after a try that took long others may be near.
   */
  async function tryEach(
    nodes: readonly string[],
    findOthers: () => Promise<string[]>,
    isDone: (id: string) => Promise<boolean>,
  ): Promise<boolean> {
    let left = nodes;
    let heardAt = uptime();
    for (let tries = 0; tries < TRIES; tries++) {
      if (uptime() > heardAt + NEAR_MS || (tries && search.isChoosy())) {
        left = await findOthers();
        heardAt = uptime();
      }
      const [id, ...others] = search.withOthersFirst(left);
      if (id === undefined) return false;
      if (await isDone(id)) return true;
      search.passOver(id);
      left = others;
    }
    return false;
  }

  /** Another phone has the members that are in reach. */
  function tellTaken(): void {
    if (!isTakenTold) events.emit('deviceStatusErrorAndroidN', {isTaken: true});
    isTakenTold = true;
  }
  search.onTaken(() => work === 'link' && tellTaken());

  async function attempt(isWanted: () => boolean, searchMs: number): Promise<void> {
    const known = held.takeNearNode();
    const find = () => search.findMembers(searchMs);
    const nodes = await (known === undefined ? find() : approach(known, isWanted, searchMs));
    if (!nodes || (await tryEach(nodes, find, async (id) => !isWanted() || tryNode(id, isWanted)))) return;
    if (!isWanted()) return;
    if (!nodes.length && search.isAnyTaken()) tellTaken();
    if (nodes.length && ++failures === FAILURES_TOLD) events.emit('deviceStatusErrorAndroidN');
  }

  /** The node has fallen silent: another one takes its place, unless it is heard again before that is there. */
  function replace(): Promise<void> | undefined {
    const silent = held.current();
    if (!silent || !mayChange()) return undefined;
    let isBack = false;
    let isOver = false;
    async function listen(isWanted: () => boolean, silent: ProxyLink) {
      while (isWanted() && !isOver && !isBack && held.isHeld(silent)) isBack = await silent.answers(BACK_MS);
      if (!isBack || isOver || !isWanted()) return;
      if (held.takeBack(silent)) tellLink();
      search.giveUp();
      held.cancelOpening();
    }
    return during('replace', async (isWanted) => {
      void listen(isWanted, silent);
      const find = () => search.callMembers(BESIDE_MS);
      await tryEach(await find(), find, async (id) => {
        if (!isWanted() || isBack) return true;
        const next = await held.open(id, isWanted).catch(() => undefined);
        if (!next) return isBack;
        if (isBack) await next.bearer.close();
        else {
          held.abandon();
          held.take(id, next);
          // The app hears of the end first.
          session.after(0, () => held.current() === next && tellLink());
        }
        return true;
      });
      isOver = true;
    });
  }

  function connect(searchMs = SCAN_MS): void {
    isAskedAgain = work === 'link';
    if (work || !session.mesh()) return;
    void during('link', (isWanted) => attempt(isWanted, searchMs)).then(() => {
      if (isAskedAgain && !held.current() && mayChange()) connect(searchMs);
    });
  }

  function giveUp(): void {
    wish++;
    isAskedAgain = false;
    search.giveUp();
    held.cancelOpening();
  }

  /** Another mesh has other nodes. */
  function leave(): void {
    giveUp();
    void held.drop(true);
    held.takeNearNode();
    search.forget();
  }

  return {
    linkTo,
    /** `isNextSoon`: the phone is to find another node at once. */
    async drop(isNextSoon = false): Promise<void> {
      if (isNextSoon && work === 'replace') held.abandon();
      else await held.drop(isNextSoon);
    },
    node: held.node,
    withhold: held.withhold,
    /** The app does not know of the link. */
    isWithheld: () => held.current() !== undefined && !held.isTold(),
    /** Address of the node at the other end; nothing without a link. */
    speaker: () => held.current()?.address,
    endedBy: held.endedBy,
    /** Another node is about to take the place of a silent one. */
    isReplacing: () => work === 'replace',

    /** The members know the IV index; one in reach is enough. */
    async learnIndex(): Promise<void> {
      try {
        const [id] = await search.findMembers(SCAN_MS / 2);
        if (id !== undefined) await linkTo(id);
      } catch (error) {
        log.warn('No member told the IV index:', messageOf(error));
      }
    },

    /** Called again and again while there is no link; an attempt under way goes on, and the next one follows it at once. */
    connect(searchMs?: number): void {
      if (!held.current()) connect(searchMs);
      // A claim has left it.
      else if (!held.isTold() && !work) tellLink();
    },
    /**
     * These members do not answer over the link that there is. Where another node hears them, the phone changes over to it.
     * Gives whether it is worth telling them again: one of them answers now, or there is another link.
     */
    async reach(silent: readonly number[]): Promise<boolean> {
      const before = held.current();
      // The node itself may be silent, and another one about to take its place.
      while (work) await workEnds;
      if (held.current() !== before) return true;
      // A claim may have begun meanwhile, with links of its own.
      if (!before || !mayChange()) return false;
      const isFound = await during('detour', (isWanted) =>
        findWay(silent, {
          current: held.current,
          open: (id) => held.open(id, isWanted),
          change(id, next) {
            held.changeOver(id, next);
            tellLink();
          },
          isWanted,
        }),
      );
      return isFound ?? false;
    },
    giveUp,
    leave,
    /** Nothing is left open. */
    end(): void {
      leave();
      held.endAll();
    },
  };
}
