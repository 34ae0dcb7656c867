// The peer-to-peer network in the stand-in server. Whoever connects is a node of it, under the id that it gives.

import type {Namespace} from 'socket.io';
import {messageOf} from '../../app/utils/messageOf';
import {createPeerNetwork, emptyPeerNetwork, newNode, strangersOnline} from './network';
import {type NetworkEvents, type NodeAuth, type NodeEvents, plainCalls} from './protocol';

export function holdPeers(namespace: Namespace<NodeEvents, NetworkEvents>) {
  const network = createPeerNetwork(emptyPeerNetwork(strangersOnline()));
  /** the connection of each node */
  const latest = new Map<string, string>();

  namespace.on('connection', (socket) => {
    const {id, seed} = socket.handshake.auth as NodeAuth;
    if (!network.find(id)) network.add(newNode('', {id, seed}));
    latest.set(id, socket.id);
    const node = network.nodeOf(id);
    const subscriptions = new Map<string, () => void>();

    const endFiles = node.onFileAdded((file) => socket.emit('file', file));
    socket.on('call', (call, args, done) => {
      if (!plainCalls.includes(call)) return done({error: `There is no ${call}.`});
      const run = node[call] as (...args: unknown[]) => Promise<unknown>;
      run(...args.map((arg) => arg ?? undefined)).then(
        (data) => done({data}),
        (failure) => done({error: messageOf(failure)}),
      );
    });
    socket.on('subscribe', (topic, done) => {
      node
        .subscribe(topic, (text) => socket.emit('text', topic, text))
        .then(
          (end) => {
            subscriptions.get(topic)?.();
            subscriptions.set(topic, end);
            done({});
          },
          (failure) => done({error: messageOf(failure)}),
        );
    });
    socket.on('unsubscribe', (topic) => {
      subscriptions.get(topic)?.();
      subscriptions.delete(topic);
    });
    socket.on('disconnect', () => {
      endFiles();
      for (const end of subscriptions.values()) end();
      // A page that was loaded again is there before the old one has gone.
      if (latest.get(id) === socket.id) network.stop(id);
    });
  });
  return network;
}
