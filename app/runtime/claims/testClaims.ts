// For tests: an app that claims devices of the simulated building, with or without a login, and what must hold at the end.

import {expect, vi} from 'vitest';
import type {Building} from '../../../simulator/building/building';
import {createBleCentral} from '../../../simulator/building/doors/bleCentral';
import {createNfc} from '../../../simulator/building/doors/nfc';
import {createMaintenance} from '../../../simulator/building/maintenance';
import {createPhoneStack} from '../../../simulator/radio/phoneStack';
import {answerOf} from '../../cloud/scriptedServer';
import {getModelIdStringType} from '../../common/nodeKinds';
import type {MeshConfig} from '../../common/records';
import {provide} from '../../platform/backing';
import {viewOf} from '../../store/view';
import {byteArray2HexString, string2HexString} from '../../utils/hex';
import {pass, type RunningApp, startApp} from '../testPhone';
import type {ClaimContext} from './context';

const NETWORK = 7;
const FIRST_ADDRESS = 20;
/** of devices that another phone has claimed */
export const KEY_ELSEWHERE = '5C'.repeat(16);

/** 'wordless': the server does what it is asked, and says no more */
type Refusal = 'silent' | 'forbidden' | 'refused' | 'wordless';

interface Registered {
  id: number;
  macAddress: string;
  unicastAddress: string;
  name?: string;
  nodeInfo?: string;
  /** a light where it is not told */
  nodeType?: string;
}

/** The part of the server that claims need. `refusals`: by the end of a path, how it is answered. */
function createCloud(isInUse: boolean) {
  let nextAddress = FIRST_ADDRESS;
  let network: object = {};
  /** as the phone has known them from the beginning */
  let members: Registered[] = [];
  const nodes: Registered[] = [];
  const refusals = new Map<string, Refusal>();
  /** MACs of devices that belong to somebody else */
  const foreign = new Set<string>();
  /** ends of the paths that were asked for */
  const asked: string[] = [];

  const listed = (kind: string) => [...members, ...nodes].filter(({nodeType = 'light'}) => nodeType === kind);

  function forget(isIt: (node: Registered) => boolean): void {
    members = members.filter((node) => !isIt(node));
    nodes.splice(0, nodes.length, ...nodes.filter((node) => !isIt(node)));
  }

  const answers: Record<
    string,
    (body: {count: number; nodeType: string; nodes: typeof nodes; nodeIds: number[]}) => unknown
  > = {
    check: () => ({}),
    detail: () => ({
      network: {...network, nodeAddrOffset: nextAddress},
      lights: listed('light'),
      sensors: listed('sensor'),
      flexModules: listed('flexModule'),
      gateways: listed('gateway'),
    }),
    nodeAddress({count}) {
      nextAddress += count;
      return {nodeAddrOffset: nextAddress - count};
    },
    addNode({nodeType, nodes: added}) {
      return {
        nodes: added.map((given) => {
          const node = {...given, nodeType};
          const known = nodes.find(({macAddress}) => macAddress === node.macAddress);
          if (known) return Object.assign(known, node, {id: known.id});
          return nodes[nodes.push({...node, id: 100 + nodes.length}) - 1];
        }),
      };
    },
    deleteNode({nodeIds}) {
      forget(({id}) => nodeIds.includes(id));
    },
  };

  provide({
    http: async (url, {body} = {}) => {
      const work = new URL(url).pathname.split('/').at(-1) ?? '';
      asked.push(work);
      const refusal = refusals.get(work);
      if (refusal === 'silent') return new Promise(() => undefined);
      if (refusal === 'forbidden') return answerOf({}, 403);
      if (refusal === 'refused') return answerOf([{error: `no ${work}`}], 400);
      const given = JSON.parse(String(body ?? '{}'));
      if (work === 'addNode' && given.nodes.some(({macAddress}: Registered) => foreign.has(macAddress)))
        return answerOf([{error: 'This device belongs to another user.'}], 400);
      const data = answers[work]?.(given) ?? {};
      return answerOf({data: refusal === 'wordless' ? {} : data});
    },
  });
  return {
    nodes,
    refusals,
    foreign,
    asked,
    isInUse,
    /** The phone has its network from this server. */
    serve(mesh: MeshConfig): void {
      const {c_client_config: own, b_virtual_screens, gateways, createType} = mesh;
      const keys = {netKey: string2HexString(own.user_mesh_pwd), appKey: string2HexString(own.user_mesh_name)};
      network = {id: NETWORK, name: own.name, createType, ...keys};
      members = [...b_virtual_screens, ...gateways].flatMap((node) => {
        const {id, m: macAddress, n: name, a, i: nodeInfo} = node;
        const nodeType = getModelIdStringType({node});
        return id ? {id, macAddress, name, unicastAddress: String(a), nodeInfo, nodeType} : [];
      });
    },
    /** Another phone has claimed it. The server knows it by the same id where it has not left before. */
    claimElsewhere(macAddress: string, address: number, id = 500): Registered {
      const nodeInfo = `${byteArray2HexString([address])}000100${KEY_ELSEWHERE}1800E50201000100`;
      const row = {id, macAddress, unicastAddress: String(address), nodeInfo};
      forget((node) => node.macAddress === macAddress);
      nodes.push(row);
      return row;
    },
  };
}

interface Start extends NonNullable<Parameters<typeof startApp>[1]> {
  isCloudLogin?: boolean;
  /** as an earlier app has left it */
  cloud?: ReturnType<typeof createCloud>;
}

export async function startClaiming({
  isCloudLogin = false,
  cloud = createCloud(isCloudLogin),
  prepare,
  ...rest
}: Start = {}) {
  const app = await startApp('furnished', {
    prepare(mesh, entries) {
      prepare?.(mesh, entries);
      if (!isCloudLogin) return;
      Object.assign(mesh, {cloudId: NETWORK, createType: 'onlineCreated'});
      cloud.serve(mesh);
      Object.assign(entries.device as object, {isCloudLogin: true});
      entries.user = {secret: {token: 'T'}};
    },
    ...rest,
  });
  // Until its mesh stack is there, the app takes the radio for free.
  await pass(1000);
  const {building} = app;
  const nfc = createNfc(building.state.phone);
  provide({bleCentral: createBleCentral(building, (device) => createMaintenance(building, device)), nfc});
  const context: ClaimContext = {
    view: () => viewOf(app.store.getState()),
    actions: app.actions,
  };
  return {...app, cloud, nfc, context};
}

export type Claiming = Awaited<ReturnType<typeof startClaiming>>;

/** Nothing of the app goes on, nor does what the building was about to do; the time stays. */
export function endProcess({end}: Pick<RunningApp, 'end'>): void {
  const now = Date.now();
  end();
  vi.clearAllTimers();
  vi.setSystemTime(now);
}

/** A phone with a mesh stack of its own; `before`: the same one, whose app ends now. */
export async function startPhone(before?: Claiming): Promise<Claiming> {
  const state = before?.building.snapshot();
  const notes = (before?.stack as ReturnType<typeof createPhoneStack> | undefined)?.notes;
  if (before) endProcess(before);
  return startClaiming({
    storage: before?.storage,
    state,
    stackIn: (building) => createPhoneStack(building, notes) as never,
  });
}

/** Every member of the network is on record with its address and key, nobody else is, and no two share an address. */
export function expectAllKnown({
  building,
  mesh,
  cloud,
}: Pick<RunningApp, 'mesh'> & {building: Building; cloud: Claiming['cloud']}) {
  const {c_client_config, b_virtual_screens, gateways, cloudId} = mesh();
  const members = building.state.devices.flatMap(({mac, membership}) =>
    membership?.netKey === c_client_config.user_mesh_pwd ? {mac, ...membership} : [],
  );
  const addresses = members.flatMap(({address, elementCnt}) => Array.from({length: elementCnt}, (_, i) => address + i));
  expect(new Set(addresses).size).toBe(addresses.length);
  const known = [...b_virtual_screens, ...gateways].map(({m, a, k, e}) => ({m, a, k, e}));
  const joined = members.map(({mac: m, address: a, deviceKey: k, elementCnt: e}) => ({m, a, k, e}));
  const byMac = (one: {m: string}, other: {m: string}) => one.m.localeCompare(other.m);
  expect(known.sort(byMac)).toEqual(joined.sort(byMac));
  if (!cloud.isInUse) return;
  expect(cloudId).toBe(NETWORK);
  const registered = cloud.nodes.map(({macAddress, unicastAddress}) => [macAddress, Number(unicastAddress)]);
  const claimed = joined.filter(({a}) => a >= FIRST_ADDRESS).map(({m, a}) => [m, a]);
  expect(registered.sort()).toEqual(claimed.sort());
}
