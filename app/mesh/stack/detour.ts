// Members may be out of hearing of the node that the phone is linked to, as those in the house are of a lamp in the garden.
// Another node in reach may hear them: it is tried beside the link that there is.

import {uptime} from '../../platform/uptime';
import {meshOpcodes} from '../opcodes';
import type {ProxyLink} from './opening';
import type {Search} from './search';
import type {Session} from './session';

const SEARCH_MS = 2500;
const TRIES = 3;
const ANSWER_MS = 500;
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

export function createDetour({devices, ask, setLinkBeside}: Session, search: Search) {
  const hears = (link: ProxyLink | undefined, addresses: readonly number[], since: number) =>
    addresses.some((address) => (link?.heard.get(address) ?? 0) >= since);

  const question = {opcode: meshOpcodes.G_ONOFF_GET, params: [], answerOpcode: meshOpcodes.G_ONOFF_STATUS};
  const askAll = (addresses: readonly number[], retries: number) =>
    Promise.all(addresses.map((to) => ask({...question, to, retries, tryMs: ANSWER_MS}).catch(() => undefined)));

  /** Gives whether one of the silent members answers now, over whatever link. */
  return async function findWay(silent: readonly number[], {current, open, change, isWanted}: Ports): Promise<boolean> {
    const wanted = silent.slice(0, ASKED);
    const addresses = new Map([...devices].map(([address, {macAddress}]) => [macAddress.toUpperCase(), address]));
    const addressOf = (id: string) => addresses.get(id.toUpperCase()) ?? 0;
    const isWantedNode = (id: string) => Number(wanted.includes(addressOf(id)));
    const inReach = (await search.callMembers(SEARCH_MS)).slice(0, NODES);
    // What the link reaches hears the same members as the link.
    const isElsewhere = (id: string) => isWantedNode(id) || !hears(current(), [addressOf(id)], uptime() - HEARD_MS);
    await askAll(inReach.filter(isElsewhere).map(addressOf).filter(Boolean), 0);
    const nodes = inReach.filter(isElsewhere).sort((one, other) => isWantedNode(other) - isWantedNode(one));
    for (const id of nodes.slice(0, TRIES)) {
      const link = isWanted() ? await open(id).catch(() => undefined) : undefined;
      if (!link) continue;
      const since = uptime();
      setLinkBeside((pdu) => link.bearer.send('network', pdu), wanted);
      await askAll(wanted, 1);
      setLinkBeside(undefined);
      const isAnswered = hears(current(), wanted, since);
      if (isWanted() && !isAnswered && (hears(link, wanted, since) || !current())) {
        change(id, link);
        return true;
      }
      await link.bearer.close().catch(() => undefined);
      if (isAnswered) return true;
    }
    return false;
  };
}
