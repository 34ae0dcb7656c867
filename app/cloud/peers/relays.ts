// Phones and gateways of an account mostly sit behind different networks, and reach each other through relays: fixed ones,
// those that the user has entered, and those that others were seen to use.

import type {Relay} from '../../store/textile';
import {peerNode} from '../services/peerNode';
import {type ConnectedPeer, isAlone, isConnected, readPeers} from './connected';
import {type PeersContext, REST_MS} from './context';

const MOST_LEARNED = 4;
/** A learned relay that has failed so often gives its place to another. */
const WORN_OUT = 10;
/** failures that are allowed in one run of the app */
const BUDGET = {usual: 10, hopeless: 2};
const HOPELESS = 50;
const PASS_MS = 7000;

const countOf = ({connectFailCount = 0}: Relay) => connectFailCount;

/** The relay over which one of the peers is connected, where nobody has known it yet. */
export function newRelayIn(peers: readonly ConnectedPeer[], known: ReadonlySet<string>): string | undefined {
  for (const {addr} of peers.filter((each) => each.addr.includes('p2p-circuit'))) {
    const relay = peers.find(({peer}) => addr.includes(peer))?.peer;
    if (relay && !known.has(relay)) return relay;
  }
  return undefined;
}

/** The list with the relay, if there is room for it; the relay that had to go is named too. */
export function learnRelay(learned: readonly Relay[], peer: string): {list: Relay[]; replaced?: string} | undefined {
  const entry = {peer, connectFailCount: 0};
  if (learned.length < MOST_LEARNED) return {list: [...learned, entry]};
  const place = learned.findIndex((relay) => countOf(relay) >= WORN_OUT);
  if (place < 0) return undefined;
  return {list: learned.map((relay, i) => (i === place ? entry : relay)), replaced: learned[place].peer};
}

/** `atStart`: how often it had failed when this run of the app began; nothing for one learned since. */
export const mayTry = (relay: Relay, atStart: number | undefined): boolean =>
  atStart === undefined || countOf(relay) - atStart < (countOf(relay) > HOPELESS ? BUDGET.hopeless : BUDGET.usual);

export function createRelays({view, actions, setAutoSyncTimes, processNodeIsStopped}: PeersContext) {
  const blacklist = new Set<string>();
  const errors = {fixed: 0, manual: 0};
  /** failures of learned relays when this run began */
  let atStart: Map<string, number> | undefined;

  const lists = () => {
    const {textile, relaysManual} = view();
    return {fixed: textile.relaysDefault, manual: relaysManual, learned: textile.relaysAuto};
  };
  const all = () => Object.values(lists()).flatMap((list) => list.map(({peer}) => peer));
  const connected = () => all().filter(isConnected);

  async function countPeers(): Promise<readonly ConnectedPeer[]> {
    const peers = await readPeers();
    const {gateways, device} = view();
    const count = gateways.filter(({peer}) => isConnected(peer)).length + 1;
    if (count !== device.gatewaysAvailableCount) {
      if (count > 1 && count > device.gatewaysAvailableCount) setAutoSyncTimes();
      actions.setGatewaysAvailableCount(count);
    }
    return peers;
  }

  function learnFrom(peers: readonly ConnectedPeer[]): void {
    const relay = newRelayIn(peers, new Set(all()));
    const next = relay && learnRelay(lists().learned, relay);
    if (!relay || !next) return;
    if (next.replaced) atStart?.delete(next.replaced);
    atStart?.set(relay, 0);
    actions.setRelaysAuto(next.list);
  }

  /** Relays that fail again and again are left alone for as long as another one of their kind works. */
  async function connectListed(kind: keyof typeof errors, patience: (list: readonly Relay[]) => number): Promise<void> {
    const list = lists()[kind];
    for (const {peer} of list) {
      if (blacklist.has(peer) || isConnected(peer)) continue;
      try {
        await peerNode().connect(`/p2p/${peer}`);
        await countPeers();
      } catch (failure) {
        processNodeIsStopped(failure);
        const isOneThere = list.some((relay) => isConnected(relay.peer));
        if (errors[kind] > patience(list) && isOneThere) {
          for (const relay of list) if (!isConnected(relay.peer)) blacklist.add(relay.peer);
        }
        errors[kind]++;
      }
    }
  }

  async function connectLearned(): Promise<void> {
    const {learned} = lists();
    atStart ??= new Map(learned.map((relay) => [relay.peer, countOf(relay)]));
    const counts = new Map<string, number>();
    for (const relay of learned) {
      if (isConnected(relay.peer) || !mayTry(relay, atStart.get(relay.peer))) continue;
      const isReached = await peerNode()
        .connect(`/p2p/${relay.peer}`)
        .then(
          () => true,
          () => false,
        );
      counts.set(relay.peer, isReached ? 0 : countOf(relay) + 1);
      await countPeers().catch(() => undefined);
    }
    // One may have been learned meanwhile.
    const now = lists().learned;
    const next = now.map((relay) => {
      const count = counts.get(relay.peer) ?? countOf(relay);
      return count === countOf(relay) ? relay : {...relay, connectFailCount: count};
    });
    if (next.some((relay, i) => relay !== now[i])) actions.setRelaysAuto(next);
  }

  return {
    connected,
    countPeers,

    async watchPeers(): Promise<number> {
      learnFrom(await countPeers());
      return isAlone() ? 1000 : 2 * REST_MS;
    },

    async connectRelays(): Promise<number> {
      if (isAlone()) return PASS_MS;
      if (!connected().length) {
        blacklist.clear();
        Object.assign(errors, {fixed: 0, manual: 0});
      }
      await connectListed('fixed', (list) => list.length);
      await connectListed('manual', () => 1);
      await connectLearned();
      return PASS_MS;
    },
  };
}
