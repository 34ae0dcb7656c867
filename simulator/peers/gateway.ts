// A gateway of the account with lamps on its buses. It does what is published for it, and says so.

import type {DaliBus, DaliBusHandlers} from '../../app/platform/daliBus/types';
import {type BusLamp, obeyDali, obeyLora} from './busLamps';
import {ipOf, type PeerNetwork} from './network';
import {isOwn, readPackage, takeUploads, type UploadFault} from './uploads';

export interface GatewayState {
  /** peer id */
  peer: string;
  version: string;
  /** what was uploaded and waits to be installed */
  uploaded?: string;
  uploadFault?: UploadFault;
  /** by port */
  buses: Record<number, BusLamp[] | undefined>;
}

interface Command {
  src?: string;
  gtw?: string;
  bus?: number;
  dst?: number;
  opc?: string | number;
  opd?: unknown;
}

const LOOK_MS = 2000;

/** `server` hands on what is uploaded to it. Returns how to switch it off. */
export function runGateway(
  network: PeerNetwork,
  gateway: GatewayState,
  changed: () => void,
  server?: string,
): () => void {
  const node = network.nodeOf(gateway.peer, true);
  const short = gateway.peer.slice(45, 52);
  const topics = new Map<string, () => void>();
  let isOver = false;

  const lampsOn = (port: unknown) => gateway.buses[Number(port)] ?? [];
  const done = () => changed();

  function act({opc = 'dali', opd, bus, dst = 0}: Command): [opc: string, opd: unknown] | undefined {
    if (typeof opc === 'number') obeyLora(lampsOn(bus), dst, opc, opd as number[]);
    else if (opc === 'dali') obeyDali(lampsOn(bus), opd as number[]);
    else if (opc === 'dalis')
      for (const {bus: port, val} of opd as {bus: number; val: number[]}[]) obeyDali(lampsOn(port), val);
    else if (opc === 'getAppVer') return ['resAppVer', {ver: gateway.version}];
    else if (opc === 'getProp') return ['resProp', {version: gateway.version}];
    else if (opc === 'upgradeApp') {
      const found = readPackage(gateway.uploaded ?? '');
      if (isOwn(found)) gateway.version = found.version ?? gateway.version;
      gateway.uploaded = undefined;
      return ['state', {ota: isOwn(found) ? 'start' : 'notUploaded'}];
    } else return undefined;
    return ['ack', undefined];
  }

  function take(topic: string, text: string): void {
    const {p, cmd}: {p?: string; cmd?: Command} = JSON.parse(text);
    if (p !== 'tc' || !cmd || !(cmd.gtw === short || (cmd.gtw === 'any' && cmd.src && cmd.src !== short))) return;
    const answer = act(cmd);
    done();
    if (!answer || !cmd.src || typeof cmd.opc === 'number') return;
    const [opc, opd = {cmd}] = answer;
    node.publish(topic, JSON.stringify({p, cmd: {opc, src: short, gtw: cmd.src, opd}})).catch(() => undefined);
  }

  /** Threads that were made since. */
  async function look(): Promise<void> {
    await node.syncAccount(0);
    for (const {id} of await node.threads()) {
      if (!topics.has(id)) topics.set(id, await node.subscribe(id, (text) => take(id, text)));
    }
  }
  async function run(): Promise<void> {
    await look().catch(() => undefined);
    if (!isOver) setTimeout(run, LOOK_MS);
  }
  void run();
  const taken = (text: string) => {
    gateway.uploaded = text;
    changed();
  };
  const endUploads = server && takeUploads(server, ipOf(gateway.peer), {fault: () => gateway.uploadFault, taken});
  return () => {
    isOver = true;
    if (endUploads) endUploads();
    for (const end of topics.values()) end();
    network.stop(gateway.peer);
  };
}

/** The buses of the panel computer itself, on which the app puts frames. */
export function createDaliBuses(buses: GatewayState['buses'], changed: () => void): DaliBus {
  const listeners = new Set<DaliBusHandlers>();
  return {
    available: true,
    busCount: Object.keys(buses).length,
    pathOf: (port) => (buses[port] ? `/dev/ttyS${port + 1}` : undefined),
    async send(port, frame) {
      const lamps = buses[port];
      if (!lamps) throw new Error(`There is no bus ${port}.`);
      obeyDali(lamps, frame);
      changed();
      for (const {seen} of listeners) seen(port, [...frame]);
      return undefined;
    },
    listen(handlers) {
      listeners.add(handlers);
      return () => void listeners.delete(handlers);
    },
  };
}
