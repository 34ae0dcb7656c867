import type {IncomingMessage, ServerResponse} from 'node:http';
import type {Namespace} from 'socket.io';
import {LAN, type LanAuth, type LanEvents} from '../lan';

/** Requests for devices that run in a page, by "/lan/", their address and port, and the path there. */
export function acceptLan(namespace: Namespace<object, LanEvents>) {
  return async function answer(request: IncomingMessage, body: Buffer, response: ServerResponse): Promise<boolean> {
    const [, host, path] = new RegExp(`^${LAN}/([^/]+)(/.*)`).exec(request.url ?? '') ?? [];
    if (!host) return false;
    const sockets = [...namespace.sockets.values()];
    const device = sockets.findLast(({handshake}) => (handshake.auth as LanAuth).host === host);
    const head = [
      `${request.method} ${path} HTTP/1.1`,
      `Content-Type: ${request.headers['content-type']}`,
      `Content-Length: ${body.length}`,
    ].join('\r\n');
    const bytes = Buffer.concat([Buffer.from(`${head}\r\n\r\n`), body]);
    const given = device && (await new Promise<Uint8Array | null>((done) => device.emit('request', bytes, done)));
    if (!given) {
      response.destroy();
      return true;
    }
    const text = Buffer.from(given).toString();
    const status = Number(/^HTTP\/1\.\d (\d+)/.exec(text)?.[1] ?? 502);
    response.writeHead(status, {'content-type': 'text/plain'}).end(text.slice(text.indexOf('\r\n\r\n') + 4));
    return true;
  };
}
