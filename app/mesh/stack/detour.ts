// Members may be out of hearing of the node that the phone is linked to, as those in the house are of a lamp in the garden.
// Another node in reach may hear them: it is tried beside the link that there is.

import {uptime} from '../../platform/uptime';
import {sleepMs} from '../../utils/timing';
import {meshOpcodes} from '../opcodes';
import {addressesByMac} from './addresses';
import type {ProxyLink} from './opening';
import type {Search} from './search';
import type {Session} from './session';

const SEARCH_MS = 2500;
const TRIES = 3;
const ANSWER_MS = 500;
/** Nodes in reach of the phone are mostly near each other, and asked as soon as they are found. */
const NEAR_MS = 400;
/** The same answer may come so much later over the link that there is, from lamp to lamp. */
const LATER_MS = 300;
/** One of a group tells enough. */
const ASKED = 3;
const NODES = 6;
/** What was heard over a link so long ago may be out of its hearing by now. */
const HEARD_MS = 60_000;

interface Ports {
  /** the link that there is, as long as it is there */
  current(): ProxyLink | undefined;
  open(id: string): Promise<ProxyLink>;
  /** The link to this node takes the place of the one before. */
  change(id: string, to: ProxyLink): void;
  isWanted(): boolean;
}

export function createDetour(session: Session, search: Search) {
  const {ask, setLinkBeside} = session;
  const hears = (link: ProxyLink | undefined, addresses: readonly number[], since: number) =>
    addresses.some((address) => (link?.heard.get(address) ?? 0) >= since);

  const question = {opcode: meshOpcodes.G_ONOFF_GET, params: [], answerOpcode: meshOpcodes.G_ONOFF_STATUS};
  const askOne = (to: number, tryMs: number) => ask({...question, to, retries: 1, tryMs}).catch(() => undefined);

  /** Until all have ended, or one after which it `isClear`. */
  const untilClear = (work: readonly Promise<unknown>[], isClear: () => boolean): Promise<unknown> =>
    Promise.race([
      Promise.all(work),
      new Promise<void>((end) => work.map((each) => each.then(() => isClear() && end()))),
    ]);

  /** Gives whether one of the silent members answers now, over whatever link. */
  return async function findWay(silent: readonly number[], {current, open, change, isWanted}: Ports): Promise<boolean> {
    const begunAt = uptime();
    // Some may only be slow.
    const left = () => silent.filter((address) => !hears(current(), [address], begunAt));
    const addresses = addressesByMac(session);
    const addressOf = (id: string) => addresses.get(id.toUpperCase()) ?? 0;
    const isWantedNode = (id: string) => Number(left().includes(addressOf(id)));
    // What the link reaches hears the same members as the link.
    const isElsewhere = (id: string) => isWantedNode(id) || !hears(current(), [addressOf(id)], uptime() - HEARD_MS);
    const asked = new Map<string, Promise<unknown>>();
    const inReach = await search.callMembers(SEARCH_MS, (id) => {
      if (asked.size < NODES && addressOf(id) && isElsewhere(id)) asked.set(id, askOne(addressOf(id), NEAR_MS));
    });
    // One that stays silent is tried, unless another one answers.
    let isAnyNear = false;
    const asking = [...asked.values()].map((work) =>
      work.then((answer) => {
        isAnyNear ||= !!answer;
      }),
    );
    await untilClear(asking, () => !isAnyNear);
    // Where one of them answers, the others were rather lost among so many; where none does, nor do those that were not asked.
    const isLeft = (id: string) => isElsewhere(id) && (!isAnyNear || asked.has(id) || isWantedNode(id) > 0);
    if (isAnyNear) await Promise.all(inReach.filter(isLeft).map((id) => askOne(addressOf(id), NEAR_MS)));
    const nodes = inReach.filter(isLeft).sort((one, other) => isWantedNode(other) - isWantedNode(one));
    for (const id of nodes.slice(0, TRIES)) {
      if (!left().length) return true;
      const link = isWanted() ? await open(id).catch(() => undefined) : undefined;
      if (!link) continue;
      const since = uptime();
      // The node itself answers soonest.
      const isIt = (address: number) => Number(address === addressOf(id));
      const wanted = left()
        .sort((one, other) => isIt(other) - isIt(one))
        .slice(0, ASKED);
      const isCompared = (address: number) =>
        wanted.includes(address) || !hears(current(), [address], since - HEARD_MS);
      const endBeside = setLinkBeside((pdu) => link.bearer.send('network', pdu), isCompared);
      const isBetter = () =>
        wanted.some((address) => hears(link, [address], since) && !hears(current(), [address], since));
      const comparing = wanted.map((address) => askOne(address, ANSWER_MS));
      await untilClear(comparing, isBetter);
      if (isBetter()) await sleepMs(LATER_MS);
      endBeside();
      if (isWanted() && link.bearer.isOpen() && (isBetter() || !current())) {
        change(id, link);
        return true;
      }
      await link.bearer.close().catch(() => undefined);
    }
    return left().length < silent.length;
  };
}
