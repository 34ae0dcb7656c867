// The stand-in server and its gateways without any socket, for tests that move the clock themselves.

import type {IncomingMessage} from 'node:http';
import {type Building, createBuilding} from '../building/building';
import {kindOf} from '../building/device';
import {createGateway, type MeshGateway, type NodeReport} from '../building/gateway';
import {createScenario} from '../building/scenarios';
import type {Cloud} from './cloud';
import {gatewayChanged, takeReports} from './news';
import {Refusal} from './refusal';
import {answerRequest, findEndpoint} from './requests';
import {firstState} from './seed';

interface Answer {
  status: number;
  body: unknown;
}

type Pushed = (message: {cmd: 'REPORT'; payload: object}) => void;

export type MemoryCloud = ReturnType<typeof openMemoryCloud>;

export function openMemoryCloud(building: Building = createBuilding(createScenario('site').building)) {
  const state = firstState();
  const listeners = new Set<Pushed>();
  /** by network */
  const links = new Map<number, {mesh: MeshGateway; reports: Map<number, NodeReport>}>();
  const gatewayOf = (networkId: number) => {
    const gateway = state.nodes.find((node) => node.type === 'gateway' && node.networkId === networkId);
    if (!gateway) throw new Error(`The network ${networkId} has no gateway.`);
    return gateway;
  };
  const networkOfSerial = (sn: string) => state.nodes.find((node) => node.sn === sn)?.networkId ?? 0;

  const cloud: Cloud = {
    state,
    heard: new Set(),
    changed: () => undefined,
    log: () => undefined,
    push: {
      report(_, type, fields) {
        for (const listener of listeners) listener({cmd: 'REPORT', payload: structuredClone({type, ...fields})});
        return true;
      },
      isHeard: () => listeners.size > 0,
      end: () => undefined,
    },
    gateways: {
      isOnline: (sn) => links.has(networkOfSerial(sn)),
      uplinksOf: () => undefined,
      reaches: (networkId) => links.has(networkId),
      reports: (networkId) => [...(links.get(networkId)?.reports.values() ?? [])],
      send: (networkId, message, to) => void links.get(networkId)?.mesh.send(message, to),
      ask: async (networkId, message, to) => links.get(networkId)?.mesh.ask(message, to),
      setGroup: async () => true,
      release: () => undefined,
    },
  };

  /** The gateway of a network gets its power, or loses it. */
  function power(networkId: number, isPowered: boolean): void {
    const gateway = gatewayOf(networkId);
    const link = links.get(networkId);
    if (isPowered === Boolean(link)) return;
    if (link) {
      link.mesh.stop();
      links.delete(networkId);
    } else {
      const reports = new Map<number, NodeReport>();
      const mesh = createGateway(building, building.device(gateway.macAddress), (news) => {
        for (const report of news) reports.set(report.address, report);
        takeReports(cloud, networkId, news);
      });
      links.set(networkId, {mesh, reports});
    }
    gatewayChanged(cloud, gateway, isPowered);
  }
  for (const {mac, isPowered} of building.state.devices.filter((device) => kindOf(device) === 'gateway')) {
    if (isPowered) power(networkOfSerial(mac.replaceAll(':', '')), true);
  }

  return {
    state,
    building,
    power,
    /** A login of the user with this address. */
    logIn(email: string): string {
      const account = state.accounts.find((each) => each.email === email);
      if (!account) throw new Error(`Nobody has the address ${email}.`);
      const token = `login ${Object.keys(state.logins).length}`;
      state.logins[token] = account.id;
      return token;
    },
    async ask(method: string, address: string, token: string, body = ''): Promise<Answer> {
      const url = new URL(address);
      const asked = findEndpoint(method, url.pathname);
      if (!asked) return {status: 404, body: [{error: `There is no ${method} ${url.pathname}.`}]};
      const request = {headers: {authorization: `bearer ${token}`}} as IncomingMessage;
      try {
        const answer = await answerRequest(cloud, asked, request, url, Buffer.from(body));
        return {status: 200, body: structuredClone(answer)};
      } catch (error) {
        if (error instanceof Refusal) return {status: error.status, body: error.items};
        throw error;
      }
    },
    /** Hears what is pushed. Returns how to end it. */
    listen(listener: Pushed): () => void {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    end() {
      for (const {mesh} of links.values()) mesh.stop();
      links.clear();
    },
  };
}
