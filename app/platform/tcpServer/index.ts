import type {TcpPeer, TcpServer} from './types';

export const tcpServer: TcpServer = {
  available: true,
  async listen(port, {connected, received, closed}) {
    // Only panel computers serve anyone.
    const {default: tcp} = await import('react-native-tcp-socket');
    return new Promise((resolve, reject) => {
      const dropAll = new Set<() => void>();
      const server = tcp.createServer((socket) => {
        const peer: TcpPeer = {
          remoteAddress: socket.remoteAddress ?? '',
          remotePort: socket.remotePort ?? 0,
          write: (data) => void socket.write(data),
          close: () => void socket.end(),
        };
        const drop = () => void socket.destroy();
        dropAll.add(drop);
        socket.on('data', (data) => received(peer, typeof data === 'string' ? new TextEncoder().encode(data) : data));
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
