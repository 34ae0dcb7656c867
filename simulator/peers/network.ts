// A peer-to-peer network as phones and gateways of an account see it: who reaches whom, the threads that they share, and what
// is published. Plain data, so that a building keeps its network; nothing of it goes in or out by itself.

import type {PeerFile, PeerMessage, PeerNode, PeerThread} from '../../app/platform/peerNode/types';

export interface NodeState {
  /** peer id */
  id: string;
  /** Nodes with the same seed are of one account. A node without one has to be given it first. */
  seed?: string;
  /** the local network where it stands: only there others reach it directly */
  place: string;
  /** Strangers out there: everybody finds a "public" one by itself, and a "relay" when it is named. */
  kind?: 'public' | 'relay';
  isOnline: boolean;
  /** ms that its clock is ahead */
  clockAhead?: number;
  threads: string[];
  /** hashes of the files that it has */
  files: string[];
}

interface StoredFile {
  hash: string;
  thread: string;
  /** ms */
  date: number;
  /** as the node keeps it: bytes, a character each */
  content: string;
}

export interface PeerNetworkState {
  nodes: NodeState[];
  threads: (PeerThread & {seed: string; messages: PeerMessage[]})[];
  files: StoredFile[];
  counter: number;
}

/** What a call of a node is to meet. */
interface PeerFault {
  /** absent: any */
  id?: string;
  call?: keyof PeerNode;
  kind: 'fails' | 'late' | 'stopped';
  ms?: number;
  /** absent: until the faults end */
  times?: number;
}

const SHORT = [45, 52] as const;
const LETTERS = '123456789ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz';
const code = (character: string) => LETTERS.indexOf(character) >= 0;

/** Ids of real peers are as long and differ where this one has the name. */
export function peerId(name: string): string {
  const short = [...name]
    .filter(code)
    .join('')
    .padEnd(SHORT[1] - SHORT[0], '1')
    .slice(0, SHORT[1] - SHORT[0]);
  return `12D3KooW${'E'.repeat(SHORT[0] - 8)}${short}`;
}

/** in the Wi-Fi of the building */
export const ipOf = (id: string) =>
  `192.168.7.${30 + ([...id.slice(...SHORT)].reduce((sum, character) => sum * 7 + character.charCodeAt(0), 0) % 200)}`;

export const newNode = (name: string, more: Partial<NodeState> = {}): NodeState => ({
  id: peerId(name),
  place: 'house',
  isOnline: true,
  threads: [],
  files: [],
  ...more,
});

/** Whoever is on the internet is connected to some of them. */
export const strangersOnline = () =>
  ['first', 'second'].map((name) => newNode(name, {kind: 'public', place: 'internet'}));

export const emptyPeerNetwork = (nodes: NodeState[] = []): PeerNetworkState => ({
  nodes,
  threads: [],
  files: [],
  counter: 0,
});

export type PeerNetwork = ReturnType<typeof createPeerNetwork>;

const fileRecord = ({date, hash}: StoredFile): PeerFile => ({
  date: {seconds: Math.floor(date / 1000), nanos: (date % 1000) * 1_000_000},
  files: [{file: {hash}}],
});

const newestFirst = (one: StoredFile, other: StoredFile) => other.date - one.date || (other.hash > one.hash ? 1 : -1);

export function createPeerNetwork(state: PeerNetworkState, clock = () => Date.now()) {
  /** by peer id: the peers that it is connected to, and over which relay */
  const links = new Map<string, Map<string, string | undefined>>();
  const subscribers = new Set<{id: string; topic: string; received(text: string): void}>();
  const fileListeners = new Set<{id: string; added(file: PeerFile): void}>();
  const changeListeners = new Set<() => void>();
  const launched = new Set<string>();
  let faults: PeerFault[] = [];

  const changed = () => {
    for (const listener of changeListeners) listener();
  };
  const find = (id: string) => state.nodes.find((node) => node.id === id);
  const linksOf = (id: string) => links.get(id) ?? new Map<string, string | undefined>();
  const link = (one: string, other: string, relay?: string) => {
    for (const [from, to] of [
      [one, other],
      [other, one],
    ]) {
      links.set(from, linksOf(from).set(to, relay));
    }
  };

  /** A node of ours ends with its app. */
  const isUp = ({id, kind, isOnline}: NodeState) => isOnline && (!!kind || launched.has(id));

  /** Everybody that a message gets to, from node to node. Strangers pass nothing on. */
  function reached(from: string): Set<string> {
    const found = new Set([from]);
    for (const id of found) {
      for (const next of linksOf(id).keys()) {
        const node = find(next);
        if (node?.isOnline && !node.kind && launched.has(next)) found.add(next);
      }
    }
    return found;
  }

  /** Nodes find those in their own network, and some strangers, by themselves. */
  function discover(node: NodeState): void {
    if (!node.isOnline) return;
    const isNear = (other: NodeState) =>
      isUp(other) && (other.kind === 'public' || (!other.kind && other.place === node.place));
    for (const other of state.nodes) if (other !== node && isNear(other)) link(node.id, other.id);
    exchange(node.id);
  }

  function give(node: NodeState, file: StoredFile): void {
    if (node.files.includes(file.hash) || !node.threads.includes(file.thread)) return;
    node.files.push(file.hash);
    for (const {id, added} of [...fileListeners]) if (id === node.id) added(fileRecord(file));
  }

  /** Nodes that have found each other tell what the other lacks. */
  function exchange(from: string): void {
    const others = [...reached(from)].flatMap((id) => find(id) ?? []);
    for (const file of state.files) {
      if (others.some(({files}) => files.includes(file.hash))) for (const node of others) give(node, file);
    }
  }

  function connect(from: NodeState, address: string): void {
    const [, relay, to] = /^(?:\/p2p\/([^/]+))?(?:\/p2p-circuit\/p2p\/([^/]+))?$/.exec(address) ?? [];
    const target = find(to ?? relay ?? '');
    const isDirect = (one: NodeState, other?: NodeState) =>
      !!other?.isOnline && (!!other.kind || other.place === one.place);
    if (!from.isOnline || !target || !isUp(target)) throw new Error('dial attempt failed');
    if (to === undefined) {
      if (!isDirect(from, target)) throw new Error('dial attempt failed');
      link(from.id, target.id);
    } else if (relay === undefined && isDirect(from, target)) link(from.id, target.id);
    else {
      const known = relay === undefined ? [...linksOf(from.id).keys()] : [relay];
      const via = known
        .map(find)
        .find((node) => node?.kind === 'relay' && node.isOnline && linksOf(from.id).has(node.id));
      if (!via) throw new Error('no relay');
      if (via.id !== target.id) link(from.id, target.id, via.id);
    }
    exchange(from.id);
  }

  async function obey(id: string, call: keyof PeerNode): Promise<void> {
    const fault = faults.find((each) => (each.id ?? id) === id && (each.call ?? call) === call);
    if (!fault) return;
    if (fault.times !== undefined && --fault.times <= 0) faults = faults.filter((each) => each !== fault);
    if (fault.kind === 'late') await new Promise((resolve) => setTimeout(resolve, fault.ms ?? 1000));
    else throw new Error(fault.kind === 'stopped' ? 'node is stopped' : 'the call failed');
  }

  /** The node as the app on that device has it. `isRunning`: devices without an app of ours have started theirs already. */
  function nodeOf(id: string, isRunning = false): PeerNode {
    if (isRunning) launched.add(id);
    const found = find(id);
    if (isRunning && found) discover(found);
    const own = () => {
      const node = find(id);
      if (!node) throw new Error('There is no such node.');
      return node;
    };
    const call =
      <A extends unknown[], R>(name: keyof PeerNode, work: (node: NodeState, ...args: A) => R) =>
      async (...args: A): Promise<R> => {
        await obey(id, name);
        if (!launched.has(id)) throw new Error('node is stopped');
        return work(own(), ...args);
      };
    const threadOf = (thread: string) => {
      const found = state.threads.find((each) => each.id === thread);
      if (!found || !own().threads.includes(thread)) throw new Error('thread not found');
      return found;
    };

    return {
      available: true,
      isInitialized: async () => !!own().seed,
      async initialize(_folder, accountSeed) {
        Object.assign(own(), {seed: accountSeed, threads: [], files: []});
        changed();
      },
      async launch() {
        await obey(id, 'launch');
        if (!own().seed) throw new Error('repo does not exist');
        launched.add(id);
        discover(own());
      },
      accountPeers: call('accountPeers', ({seed}) =>
        state.nodes.filter((node) => node.seed === seed).map((node) => node.id),
      ),
      syncAccount: call('syncAccount', (node) => {
        const near = reached(id);
        const members = state.nodes.filter(({id: other, seed}) => seed === node.seed && near.has(other));
        const threads = new Set(members.flatMap((member) => member.threads));
        const known = () => node.threads.length + node.files.length;
        const before = known();
        for (const thread of threads) if (!node.threads.includes(thread)) node.threads.push(thread);
        exchange(id);
        if (known() > before) changed();
      }),
      ownId: call('ownId', () => id),
      peers: call('peers', () =>
        [...linksOf(id)].flatMap(([peer, relay]) => {
          const other = find(peer);
          if (!other || !isUp(other) || (relay && !find(relay)?.isOnline)) return [];
          const addr = relay ? `/p2p/${relay}/p2p-circuit` : `/ip4/${ipOf(peer)}/tcp/4001`;
          return [{peer, addr}];
        }),
      ),
      connect: call('connect', connect),
      publish: call('publish', (_, topic: string, text: string) => {
        const near = reached(id);
        for (const each of [...subscribers]) {
          if (each.topic === topic && near.has(each.id)) queueMicrotask(() => each.received(text));
        }
      }),
      subscribe: call('subscribe', (_, topic: string, received: (text: string) => void) => {
        const entry = {id, topic, received};
        subscribers.add(entry);
        return () => void subscribers.delete(entry);
      }),
      onFileAdded(added) {
        const entry = {id, added};
        fileListeners.add(entry);
        return () => void fileListeners.delete(entry);
      },
      addThread: call('addThread', (node, name: string, key: string) => {
        const thread = {id: `thread${++state.counter}`, key, name, peer_count: 1, initiator: id};
        state.threads.push({...thread, seed: node.seed ?? '', messages: []});
        node.threads.push(thread.id);
        changed();
        return thread;
      }),
      threads: call('threads', ({threads}) =>
        state.threads
          .filter((thread) => threads.includes(thread.id))
          .map(({seed: _, messages: __, ...thread}) => ({
            ...thread,
            peer_count: state.nodes.filter((node) => node.threads.includes(thread.id)).length,
          })),
      ),
      files: call('files', (node, thread: string | undefined, offset: string, limit: number) => {
        const known = state.files.filter(
          (file) => node.files.includes(file.hash) && (thread === undefined || file.thread === thread),
        );
        const sorted = known.sort(newestFirst);
        const start = offset ? sorted.findIndex(({hash}) => hash === offset) + 1 : 0;
        return sorted.slice(start, start + limit).map(fileRecord);
      }),
      fileContent: call('fileContent', ({files}, hash: string) => {
        const file = state.files.find((each) => each.hash === hash && files.includes(hash));
        if (!file) throw new Error('file not found');
        return file.content;
      }),
      addFile: call('addFile', (node, content: string, thread: string) => {
        threadOf(thread);
        const date = clock() + (node.clockAhead ?? 0);
        const file = {hash: `file${++state.counter}`, thread, date, content: atob(content)};
        state.files.push(file);
        give(node, file);
        exchange(id);
        changed();
      }),
      addMessage: call('addMessage', (_, thread: string, body: string) => {
        const now = Date.now();
        const date = {seconds: Math.floor(now / 1000), nanos: (now % 1000) * 1_000_000};
        const user = {name: id.slice(...SHORT)};
        threadOf(thread).messages.unshift({block: `block${++state.counter}`, user, body, date});
        changed();
      }),
      messages: call('messages', (_, thread: string, offset: string, limit: number) => {
        const {messages} = threadOf(thread);
        const start = offset ? messages.findIndex(({block}) => block === offset) + 1 : 0;
        return messages.slice(start, start + limit);
      }),
    };
  }

  return {
    state,
    nodeOf,
    find,
    add(node: NodeState): void {
      state.nodes.push(node);
      changed();
    },
    /** Moves a node, or takes it off the network; its connections end. */
    change(id: string, changes: Partial<Pick<NodeState, 'place' | 'isOnline' | 'clockAhead'>>): void {
      Object.assign(find(id) ?? {}, changes);
      for (const other of linksOf(id).keys()) linksOf(other).delete(id);
      links.delete(id);
      const node = find(id);
      if (node && launched.has(id)) discover(node);
      changed();
    },
    order: (fault: PeerFault) => void faults.push(fault),
    endOrders: () => {
      faults = [];
    },
    /** Ends the app on a device; its node is as it was. */
    stop(id: string): void {
      launched.delete(id);
      for (const each of [...subscribers]) if (each.id === id) subscribers.delete(each);
      for (const each of [...fileListeners]) if (each.id === id) fileListeners.delete(each);
    },
    /** Calls after every change of the state. Returns how to end it. */
    listen(listener: () => void): () => void {
      changeListeners.add(listener);
      return () => void changeListeners.delete(listener);
    },
  };
}
