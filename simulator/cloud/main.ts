// The stand-in for the cloud server: its requests, its push channel, its object storage, and the gateways that report
// to it. Whoever starts it decides whether its state outlives the process.

import {createServer, type IncomingMessage, type ServerResponse} from 'node:http';
import type {AddressInfo, Socket} from 'node:net';
import {Server} from 'socket.io';
import {site} from '../building/site';
import {GATEWAYS, SOCKET_PATH} from '../gatewayProtocol';
import {LAN} from '../lan';
import {holdPeers} from '../peers/hub';
import {PEERS} from '../peers/protocol';
import type {Cloud} from './cloud';
import {acceptGateways} from './gateways';
import {acceptLan} from './lan';
import {gatewayChanged, takeReports} from './news';
import {createOrders} from './orders';
import {acceptApps} from './push';
import {Refusal} from './refusal';
import {answerRequest, findEndpoint, sendJson} from './requests';
import {firstState} from './seed';
import {keepState, readState} from './stateFile';
import {answerStorage} from './storage';
import {isOwnPage, survive} from './strangers';

interface Settings {
  /** keeps the state; without it everything is gone at the end */
  file?: string;
  /** Pages of other computers may ask too, through a proxy. */
  isForAll?: boolean;
  log?(line: string): void;
}

const MOST_BYTES = 64 * 1024 * 1024;

/** Pages of other origins may ask, with their cookies. */
const allow = ({headers}: IncomingMessage) => ({
  'access-control-allow-origin': headers.origin ?? '*',
  'access-control-allow-credentials': 'true',
  'access-control-allow-methods': 'GET, HEAD, POST, PUT, DELETE',
  'access-control-allow-headers': headers['access-control-request-headers'] ?? '*',
  'access-control-max-age': '600',
});

async function bodyOf(request: IncomingMessage): Promise<Buffer> {
  const pieces: Buffer[] = [];
  let size = 0;
  for await (const piece of request) {
    size += piece.length;
    if (size > MOST_BYTES) throw new Refusal(413);
    pieces.push(piece);
  }
  return Buffer.concat(pieces);
}

/** Port 0 takes a free one. */
export async function startCloud(port: number, {file, isForAll = false, log = () => undefined}: Settings = {}) {
  const state = (file && readState(file)) || firstState();
  const keeper = file ? keepState(state, file) : undefined;
  const orders = createOrders();
  const isWelcome = (request: IncomingMessage) => isForAll || isOwnPage(request);

  async function answer(request: IncomingMessage, response: ServerResponse) {
    if (!isWelcome(request)) throw new Refusal(403);
    const {method = 'GET', headers} = request;
    const url = new URL(request.url ?? '/', `http://${headers.host}`);
    for (const [name, value] of Object.entries(allow(request))) response.setHeader(name, value);
    if (method === 'OPTIONS') return response.writeHead(204).end();
    const body = await bodyOf(request);

    const bucket = /^([^.]+)\.localhost/.exec(url.host)?.[1];
    if (bucket) {
      const type = headers['content-type'] ?? '';
      if (await answerStorage(state, {method, bucket, url, type, body}, response)) cloud.changed();
      return;
    }
    if (await answerLan(request, body, response)) return;
    // Asked to learn whether the internet is there.
    if (url.pathname === '/') return sendJson(response, 200, {});
    if (url.pathname === '/simulator/codes') return sendJson(response, 200, state.codes);
    if (url.pathname === '/simulator/orders') {
      if (method === 'DELETE') orders.end();
      else orders.add(JSON.parse(body.toString()));
      return sendJson(response, 200, {});
    }

    const asked = findEndpoint(method, url.pathname);
    if (await orders.obey(asked?.endpoint, response)) return;
    if (!asked) throw new Refusal(404, [{error: `There is no ${method} ${url.pathname}.`}]);
    const truth = await answerRequest(cloud, asked, request, url, body);
    sendJson(response, 200, orders.spoil(asked.endpoint, truth));
  }

  const server = createServer((request, response) => {
    answer(request, response).catch((error) => {
      if (error instanceof Refusal) return sendJson(response, error.status, error.items);
      log(String(error?.stack ?? error));
      sendJson(response, 500, [{error: 'The server has failed.'}]);
    });
  });
  const sockets = new Set<Socket>();
  server.on('connection', (socket) => {
    sockets.add(socket);
    socket.on('close', () => sockets.delete(socket));
  });
  const io = new Server(server, {
    path: SOCKET_PATH,
    serveClient: false,
    cors: {origin: true, credentials: true},
    allowRequest: (request, done) => done(null, isWelcome(request)),
  });
  for (const name of ['/', LAN, GATEWAYS, PEERS]) survive(io.of(name), log);
  const answerLan = acceptLan(io.of(LAN));
  const gatewayWith = (sn: string) => state.nodes.find((node) => node.type === 'gateway' && node.sn === sn);
  const cloud: Cloud = {
    state,
    heard: new Set(),
    changed: () => keeper?.changed(),
    log,
    push: acceptApps(io, state),
    gateways: acceptGateways(io.of(GATEWAYS), state, {
      changed(sn, isOnline) {
        const gateway = gatewayWith(sn);
        if (gateway) gatewayChanged(cloud, gateway, isOnline);
      },
      reported(sn, reports) {
        const gateway = gatewayWith(sn);
        if (gateway) takeReports(cloud, gateway.networkId, reports);
      },
    }),
  };

  const peers = holdPeers(io.of(PEERS));

  await new Promise<void>((resolve, reject) => {
    server.once('error', ({code}: NodeJS.ErrnoException) =>
      reject(new Error(code === 'EADDRINUSE' ? `Port ${port} is taken by another program.` : `No server: ${code}`)),
    );
    server.listen(port, '127.0.0.1', resolve);
  });

  return {
    address: `http://localhost:${(server.address() as AddressInfo).port}`,
    /** login of the user with the furnished site */
    account: site().account,
    state,
    /** the network of phones and gateways that share no server */
    peers,
    order: orders.add,
    endOrders: orders.end,
    /** Pushes to the apps that look at a project, as a gateway's report would. */
    report: cloud.push.report,
    isHeard: cloud.push.isHeard,
    async close() {
      // It ends when the last connection does, and one may be just about to begin.
      const ending = setInterval(() => {
        for (const socket of sockets) socket.destroy();
      }, 10);
      await io.close();
      clearInterval(ending);
      keeper?.stop();
    },
  };
}
