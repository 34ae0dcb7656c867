/*
 * Turns a socket to a server into a peer node. Plain calls go out as one kind of event and are
 * settled by its acknowledgement, while texts and files come in unasked and are dealt out to local
 * handlers. A topic is asked for when it gains its first handler and given up when it loses its
 * last.
 */
import {io, type Socket} from 'socket.io-client';
import type {PeerFile, PeerNode} from '../../app/platform/peerNode/types';
import {SOCKET_PATH} from '../gatewayProtocol';
import {type NetworkEvents, type NodeAuth, type NodeEvents, PEERS, type PlainCall, plainCalls} from './protocol';

/** A node of the network that the stand-in server holds. */
export function connectNode(server: string, auth: NodeAuth): PeerNode {
  const socket: Socket<NetworkEvents, NodeEvents> = io(server + PEERS, {
    path: SOCKET_PATH,
    transports: ['websocket'],
    forceNew: true,
    auth,
  });
  const topics = new Map<string, Set<(text: string) => void>>();
  const fileHandlers = new Set<(file: PeerFile) => void>();
  socket.on('text', (topic, text) => {
    // The copy fixes who gets this text: a handler that subscribes during the round waits for the
    // next one.
    for (const received of [...(topics.get(topic) ?? [])]) received(text);
  });
  socket.on('file', (file) => {
    for (const handler of [...fileHandlers]) handler(file);
  });

  const answer =
    <T>(resolve: (data: T) => void, reject: (error: Error) => void) =>
    ({data, error}: {data?: unknown; error?: string}) =>
      error === undefined ? resolve(data as T) : reject(new Error(error));
  const calls = Object.fromEntries(
    plainCalls.map((name) => [
      name,
      (...args: unknown[]) =>
        new Promise((resolve, reject) => socket.emit('call', name, args, answer(resolve, reject))),
    ]),
  ) as unknown as Pick<PeerNode, PlainCall>;

  return {
    ...calls,
    available: true,
    async subscribe(topic, received) {
      const handlers = topics.get(topic) ?? new Set();
      // The handler is in place before the server is asked, so a text that overtakes the answer
      // still reaches it.
      topics.set(topic, handlers.add(received));
      if (handlers.size === 1) {
        await new Promise<void>((resolve, reject) => socket.emit('subscribe', topic, answer(resolve, reject)));
      }
      return () => {
        handlers.delete(received);
        if (!handlers.size) socket.emit('unsubscribe', topic);
      };
    },
    onFileAdded(handler) {
      fileHandlers.add(handler);
      return () => void fileHandlers.delete(handler);
    },
  };
}
