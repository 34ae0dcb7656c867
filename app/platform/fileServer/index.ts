/*
 * Turns TCP connections into uploads: a peer's first bytes create its upload, later ones go to the
 * same, and the answer is written before the connection is closed. One listener is held at a time;
 * start stops the former before it listens again.
 */
import {files} from '../files';
import {tcpServer} from '../tcpServer';
import type {TcpPeer} from '../tcpServer/types';
import type {FileServer} from './types';
import {clearParts, type Upload, upload} from './upload';

let version = '';
let stopListening: (() => void) | undefined;

/**
 * Content-Length counts characters, which equals bytes only for ASCII texts such as "Suss" and
 * "fail".
 */
const answer = (text: string) =>
  new TextEncoder().encode(
    `HTTP/1.1 200 OK\r\nServer: ${version}\r\nContent-Type: text/plain\r\nContent-Length: ${text.length}\r\nConnection: close\r\n\r\n${text}`,
  );

export const fileServer: FileServer = {
  get available() {
    return tcpServer.available;
  },
  setVersion(text) {
    version = text;
  },
  async start(port, accept) {
    stopListening?.();
    const uploads = new Map<TcpPeer, Upload>();
    stopListening = await tcpServer.listen(port, {
      received(peer, data) {
        let current = uploads.get(peer);
        if (!current) {
          current = upload(files, accept, (text) => {
            peer.write(answer(text));
            peer.close();
          });
          uploads.set(peer, current);
        }
        // Passes the upload's promise on, so that reading can wait for the disk.
        return current.received(data);
      },
      closed(peer) {
        uploads.get(peer)?.broken();
        uploads.delete(peer);
      },
    });
  },
  clearParts: (target) => clearParts(files, target),
  stop() {
    stopListening?.();
    stopListening = undefined;
  },
  isStarted: () => !!stopListening,
};
