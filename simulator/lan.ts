// Pages cannot be connected to. The stand-in server takes requests for devices of the building's Wi-Fi, and hands them on to the
// page that runs the device.

import {io, type Socket} from 'socket.io-client';
import type {TcpPeer, TcpServerHandlers} from '../app/platform/tcpServer/types';
import {SOCKET_PATH} from './gatewayProtocol';

export const LAN = '/lan';

export interface LanEvents {
  /** A whole HTTP request as it would come over the wire; without an answer the connection breaks. */
  request(bytes: Uint8Array, done: (answer: Uint8Array | null) => void): void;
}

export interface LanAuth {
  /** address and port of the device */
  host: string;
}

const joined = (pieces: readonly Uint8Array[]) => Uint8Array.from(pieces.flatMap((piece) => [...piece]));

/** Returns how to end it. */
export function serveLan(server: string, host: string, {connected, received, closed}: TcpServerHandlers): () => void {
  const auth: LanAuth = {host};
  const options = {path: SOCKET_PATH, transports: ['websocket'], forceNew: true, auth};
  const socket: Socket<LanEvents, object> = io(server + LAN, options);
  socket.on('request', (bytes, done) => {
    const written: Uint8Array[] = [];
    const peer: TcpPeer = {
      remoteAddress: '192.168.7.20',
      remotePort: 40_000,
      write: (data) => void written.push(data),
      close() {
        done(written.length ? joined(written) : null);
        closed?.(peer);
      },
    };
    connected?.(peer);
    void received(peer, new Uint8Array(bytes));
  });
  return () => void socket.disconnect();
}
