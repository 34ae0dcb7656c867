import {io} from 'socket.io-client';
import {afterEach} from 'vitest';
import {api, type EndpointName} from '../../app/configs/api';
import {type BuildingState, createBuilding} from '../building/building';
import {connectGateways} from '../gatewayLink';
import {startCloud} from './main';

/** Ends of what a test has started, the last first. */
const ends: (() => unknown)[] = [];
afterEach(async () => {
  for (const end of ends.splice(0).reverse()) await end();
});

export async function startServer() {
  const lines: string[] = [];
  const cloud = await startCloud(0, {log: (line) => lines.push(line)});
  ends.push(cloud.close);
  return {...cloud, lines};
}
export type Server = Awaited<ReturnType<typeof startServer>>;

/** The building with its gateways connected. */
export function openBuilding({address}: Pick<Server, 'address'>, state: BuildingState) {
  for (const device of state.devices) if (device.server) device.server = address;
  const building = createBuilding(state);
  ends.push(connectGateways(building));
  return building;
}

// biome-ignore lint/suspicious/noExplicitAny: tests look into answers of every form
type Answer = any;

/** Asks as the app does. What a path names stands among the fields too; `place` goes behind a "/" at its end. */
export function asUser({address}: Pick<Server, 'address'>, token = '') {
  const ask = async (endpoint: EndpointName, fields: object = {}): Promise<{status: number; body: Answer}> => {
    const {path, method = /[A-Z]+$/.exec(endpoint)?.[0] ?? ''} = api[endpoint] as {path: string; method?: string};
    const isGet = method.toUpperCase() === 'GET';
    const version = ['appLoginPOST', 'userInfoGET'].includes(endpoint) ? 'v2' : 'v1';
    const named = fields as Record<string, string>;
    const place = path.replace(/:(\w+)/g, (_, name) => named[name] ?? '0').replace(/\/$/, `/${named.place ?? 0}`);
    const query = isGet ? `?${new URLSearchParams(fields as Record<string, string>)}` : '';
    const answer = await fetch(`${address}/api/${version}${place}${query}`, {
      method: method.toUpperCase(),
      headers: {authorization: `bearer ${token}`, 'content-type': 'application/json'},
      body: isGet ? undefined : JSON.stringify(fields),
    });
    return {status: answer.status, body: await answer.json().catch(() => undefined)};
  };
  return {
    ask,
    /** The data of an answer that has to be a success. */
    async get(endpoint: EndpointName, fields?: object): Promise<Answer> {
      const {status, body} = await ask(endpoint, fields);
      if (status !== 200) throw new Error(`${endpoint}: ${status} ${JSON.stringify(body)}`);
      return body.data;
    },
    /** Gathers what is pushed for the projects. */
    async listen(pid: number[]) {
      const reports: Answer[] = [];
      const socket = io(address, {path: '/ws', transports: ['websocket'], forceNew: true, auth: {token}});
      ends.push(() => socket.disconnect());
      await new Promise<void>((resolve, reject) => {
        socket.on('connect', resolve).on('connect_error', reject);
      });
      socket.on('message', ({payload}) => reports.push(payload));
      socket.emit('message', {platform: 'app', pid});
      return reports;
    },
  };
}

export async function logIn(server: Pick<Server, 'address'>, username: string, password: string) {
  const {token} = await asUser(server).get('appLoginPOST', {username, password, platform: 'app'});
  return asUser(server, token);
}
