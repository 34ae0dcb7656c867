import type {Namespace, Socket} from 'socket.io';
import type {Reply} from '../building/answers/reply';
import type {NodeReport} from '../building/gateway';
import type {GatewayAuth, GatewayEvents, ServerEvents} from '../gatewayProtocol';
import type {Node, State} from './state';

/** how long a gateway may take to answer for its mesh */
const ANSWER_MS = 5000;
/** device key in the hex of the node information */
const DEVICE_KEY = [8, 40] as const;

const keyOf = ({nodeInfo}: Node) => nodeInfo.slice(...DEVICE_KEY);

type GatewaySocket = Socket<GatewayEvents, ServerEvents>;

interface Link {
  socket: GatewaySocket;
  uplinks: GatewayAuth['uplinks'];
  /** last report of each node; some are registered only after they have reported */
  reports: Map<number, NodeReport>;
}

interface GatewayNews {
  /** A gateway came or went. */
  changed(sn: string, isOnline: boolean): void;
  reported(sn: string, reports: NodeReport[]): void;
}

export type Gateways = ReturnType<typeof acceptGateways>;

export function acceptGateways(
  namespace: Namespace<GatewayEvents, ServerEvents>,
  state: State,
  {changed, reported}: GatewayNews,
) {
  const links = new Map<string, Link>();

  namespace.on('connection', (socket: GatewaySocket) => {
    const {sn, uplinks} = socket.handshake.auth as GatewayAuth;
    links.get(sn)?.socket.disconnect();
    const link: Link = {socket, uplinks, reports: new Map()};
    links.set(sn, link);
    changed(sn, true);
    socket.on('report', (reports) => {
      for (const report of reports) link.reports.set(report.address, report);
      reported(sn, reports);
    });
    socket.on('disconnect', () => {
      if (links.get(sn) !== link) return;
      links.delete(sn);
      changed(sn, false);
    });
  });

  const linkOf = (networkId: number) =>
    state.nodes
      .filter((node) => node.type === 'gateway' && node.networkId === networkId)
      .map(({sn}) => links.get(sn))
      .find(Boolean);

  /** Nothing when the gateway or the node does not answer. */
  async function answer<T>(asked: Promise<T> | undefined): Promise<T | undefined> {
    try {
      return await asked;
    } catch {
      return undefined;
    }
  }

  return {
    isOnline: (sn: string) => links.has(sn),
    /** How a gateway says that it is connected. */
    uplinksOf: (sn: string) => links.get(sn)?.uplinks,
    /** Whether a gateway can reach the nodes of the network. */
    reaches: (networkId: number) => Boolean(linkOf(networkId)),
    reports: (networkId: number) => [...(linkOf(networkId)?.reports.values() ?? [])],

    send(networkId: number, message: Reply, to: number) {
      linkOf(networkId)?.socket.emit('send', message, to);
    },
    /** The parameters of the answer. */
    async ask(networkId: number, message: Reply, to: number): Promise<number[] | undefined> {
      const socket = linkOf(networkId)?.socket.timeout(ANSWER_MS);
      return (await answer(socket?.emitWithAck('ask', message, to))) ?? undefined;
    },
    setGroup(node: Node, group: number, isRemoved: boolean) {
      const socket = linkOf(node.networkId)?.socket.timeout(ANSWER_MS);
      return answer(socket?.emitWithAck('setGroup', node.address, keyOf(node), group, isRemoved));
    },
    /** The node forgets its network. */
    release(node: Node) {
      linkOf(node.networkId)?.socket.emit('release', node.address, keyOf(node));
    },
  };
}
