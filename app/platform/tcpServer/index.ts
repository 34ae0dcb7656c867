/*
 * Serves TCP connections through react-native-tcp-socket, which is loaded when listen is called.
 * Each socket gets one peer object, and connected, received and closed are all given that same
 * object, so a handler can recognise it. Writes are counted so that a close waits for them, and
 * reading pauses while a promise from received is pending.
 */
import type {TcpPeer, TcpServer} from './types';

export const tcpServer: TcpServer = {
  available: true,
  async listen(port, {connected, received, closed}) {
    // Only panel computers serve anyone.
    const {default: tcp} = await import('react-native-tcp-socket');
    return new Promise((resolve, reject) => {
      const dropAll = new Set<() => void>();
      // With allowHalfOpen our side stays open after the other has ended, so answers still waiting
      // can go out before peer.close ends it.
      const server = tcp.createServer({allowHalfOpen: true}, (socket) => {
        // The package closes at once, whatever has not gone out yet.
        let waiting = 0;
        let isClosing = false;
        const closeWhenSent = () => {
          if (isClosing && !waiting) socket.end();
        };
        const peer: TcpPeer = {
          remoteAddress: socket.remoteAddress ?? '',
          remotePort: socket.remotePort ?? 0,
          write(data) {
            if (isClosing || socket.destroyed) return;
            waiting++;
            socket.write(data, undefined, () => {
              waiting--;
              closeWhenSent();
            });
          },
          close() {
            isClosing = true;
            closeWhenSent();
          },
        };
        const drop = () => void socket.destroy();
        dropAll.add(drop);
        let held = 0;
        const goOn = () => {
          held--;
          if (!held && !socket.destroyed) socket.resume();
        };
        socket.on('data', (data) => {
          const taken = received(peer, typeof data === 'string' ? new TextEncoder().encode(data) : data);
          if (!taken) return;
          held++;
          socket.pause();
          // A rejected promise counts down as well, or the socket would stay paused for good.
          taken.then(goOn, goOn);
        });
        // Whoever hangs up still gets what was on its way.
        socket.on('end', peer.close);
        // "close" follows
        socket.on('error', () => undefined);
        socket.on('close', () => {
          dropAll.delete(drop);
          closed?.(peer);
        });
        connected?.(peer);
      });
      server.on('error', reject);
      server.listen({port, host: '0.0.0.0', reuseAddress: true}, () =>
        resolve(() => {
          server.close();
          for (const drop of dropAll) drop();
        }),
      );
    });
  },
};
