// Messages for gateways. Each gateway has a queue of its own, so that one out of reach holds up no other, and of the wishes
// for the same lamps that wait there only the newest is sent.

export interface GatewayMessage {
  /** address of a lamp or group; nothing for all that the gateway has */
  lamps?: string;
  /** Lamps keep what wishes of other kinds have set. */
  kind?: unknown;
  connect?(): Promise<void>;
  publish(): Promise<void>;
}

interface Waiting extends GatewayMessage {
  resolve(): void;
  reject(failure: unknown): void;
}

const queues = new Map<string, Waiting[]>();

const isOutdated = (old: GatewayMessage, {lamps, kind}: GatewayMessage) =>
  old.kind === kind && (lamps === undefined || lamps === old.lamps);

async function serve(peer: string, queue: Waiting[]): Promise<void> {
  while (queue.length) {
    try {
      await queue[0].connect?.();
    } catch (failure) {
      for (const {reject} of queue.splice(0)) reject(failure);
      break;
    }
    // A newer one may have taken its place meanwhile.
    const [next] = queue.splice(0, 1);
    await next.publish().then(next.resolve, next.reject);
  }
  queues.delete(peer);
}

/** Ends when the message is on its way, or a newer one has taken its place. */
export const tellInTurn = (peer: string, message: GatewayMessage): Promise<void> =>
  new Promise((resolve, reject) => {
    const queue = queues.get(peer) ?? [];
    const outdated = queue.filter((each) => isOutdated(each, message));
    queue.splice(0, queue.length, ...queue.filter((each) => !outdated.includes(each)), {...message, resolve, reject});
    for (const each of outdated) each.resolve();
    if (queues.has(peer)) return;
    queues.set(peer, queue);
    void serve(peer, queue);
  });
