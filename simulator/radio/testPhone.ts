// For tests: a phone in the building, whose app speaks the mesh standard itself.

import {afterEach, beforeEach, vi} from 'vitest';
import {createMeshStack, type StackPorts} from '../../app/mesh/stack';
import {EVERYBODY} from '../../app/mesh/wakingBeacon';
import type {BleCentral} from '../../app/platform/bleCentral/types';
import type {MeshStack, StackDevice, StackEvent, StackEvents} from '../../app/platform/meshStack/types';
import {hexString2ByteArray} from '../../app/utils/hex';
import {type Building, createBuilding} from '../building/building';
import type {Device} from '../building/device';
import {createBleCentral} from '../building/doors/bleCentral';
import type {GattServer} from '../building/doors/gatt';
import {createPermissions} from '../building/doors/permissions';
import {createScenario, type ScenarioName} from '../building/scenarios';
import {createRadio} from '.';
import {openNetwork} from './networkLayer';
import {keysOf} from './node';
import {createJoiner, kinds} from './proxyPdu';

export const PHONE = 0x7f00;
export const KEYS = ['5E1F9C04A7B2D683', 'SUNNYMORNING2024'] as const;

beforeEach(() => void vi.useFakeTimers({now: new Date(2024, 4, 6, 9, 0)}));
afterEach(() => void vi.useRealTimers());

export const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** Lets the time run until something holds, or the limit is reached. */
export async function until(holds: () => boolean, limitMs = 120_000) {
  for (let ms = 0; ms < limitMs && !holds(); ms += 100) await pass(100);
}

/** Lets the time run until the promise has ended. */
export async function ended<T>(promise: Promise<T>): Promise<T> {
  let isOver = false;
  const over = () => {
    isOver = true;
  };
  promise.then(over, over);
  await until(() => isOver);
  if (!isOver) throw new Error('It never ends.');
  return promise;
}

/** As the records of an app that knows them all. */
export const membersOf = ({state}: Building): StackDevice[] =>
  state.devices.flatMap(({membership, mac}) =>
    membership?.netKey === KEYS[0]
      ? {
          meshAddress: membership.address,
          macAddress: mac,
          elementCnt: membership.elementCnt,
          dhmKey: hexString2ByteArray(membership.deviceKey),
          nodeInfo: [],
        }
      : [],
  );

/** Work of a door that goes on until it is ended. */
const LISTENS = /^(scan|monitor|on[A-Z].*)$/;

/** What a process does after its end reaches nobody, and it hears of nothing. */
function mortal<T extends object>(door: T, isAlive: () => boolean): T {
  return new Proxy(door, {
    get(_, member) {
      if (isAlive()) return Reflect.get(door, member);
      return () => (LISTENS.test(String(member)) ? () => undefined : new Promise(() => undefined));
    },
  });
}

export type OpenPhone = Awaited<ReturnType<ReturnType<typeof openBuilding>['openPhone']>>;

export function openBuilding(name: ScenarioName, {ivIndex = 0} = {}) {
  const building = createBuilding(createScenario(name).building);
  for (const {membership} of building.state.devices) if (membership) membership.ivIndex = ivIndex;
  // The app calls them all the time.
  building.startBeacon(EVERYBODY);
  const radio = createRadio(building);
  const stored = new Map<string, string>();
  const notes = {
    getItem: async (key: string) => JSON.parse(stored.get(key) ?? 'null'),
    setItem: async (key: string, value: unknown) => void stored.set(key, JSON.stringify(value)),
  } as StackPorts['notes'];
  const report = {provisionerSno: 0, provisionerIvIndex: 0};

  /** each number that a phone has sent with, once for each PDU */
  const numbers: string[] = [];
  const noteNumber = (kind: number, pdu: Uint8Array) => {
    const purpose = kind === kinds.configuration ? 'proxy' : 'network';
    const message = openNetwork(keysOf(KEYS[0]), ivIndex, pdu, purpose);
    if (message) numbers.push(`${message.src} ${message.seq}`);
  };
  function overheard(server: GattServer): GattServer {
    const take = createJoiner(noteNumber);
    return Object.create(server, {
      write: {
        value(...[characteristic, data, connection]: Parameters<GattServer['write']>) {
          take(data);
          server.write(characteristic, data, connection);
        },
      },
    });
  }
  const servers = new Map(building.state.devices.map((device) => [device.mac, overheard(radio.serverOf(device))]));

  const records = membersOf(building);

  /** Its app knows the members that there were at first. */
  async function openPhone() {
    let isAlive = true;
    const central: BleCentral = createBleCentral(building, ({mac}: Device) => servers.get(mac));
    const stack: MeshStack = createMeshStack({
      central: mortal(central, () => isAlive),
      permissions: createPermissions(building),
      location: {isOn: async () => true, switchOn: async () => undefined},
      notes: mortal(notes, () => isAlive),
      async wake(mac) {
        if (mac === EVERYBODY) return async () => undefined;
        building.startBeacon(mac);
        return async () => building.endBeacon(mac);
      },
    });
    const heard: [StackEvent, unknown][] = [];
    const told: StackEvent[] = [
      'deviceStatusLogin',
      'deviceStatusLogout',
      'deviceStatusErrorAndroidN',
      'notificationDataGetOnOff',
      'leScan',
    ];
    for (const event of told) stack.addListener(event, (payload: unknown) => void heard.push([event, payload]));
    stack.addListener('saveOrUpdateJS', (news) => void (isAlive && Object.assign(report, news)));
    stack.doInit(...KEYS, PHONE, records, report.provisionerSno, report.provisionerIvIndex, 1);
    await pass(100);
    return {
      stack,
      events: <E extends StackEvent>(event: E) =>
        heard.flatMap(([each, payload]) => (each === event ? [payload as StackEvents[E]] : [])),
      /** MACs of the devices that its phone is connected to */
      async connections() {
        const all = building.state.devices.map(async ({mac}) => ((await central.isConnected(mac)) ? mac : []));
        return (await Promise.all(all)).flat();
      },
      async link() {
        stack.autoConnect();
        await until(() => heard.some(([event]) => event === 'deviceStatusLogin'));
      },
      /** Ends the app in this very moment. */
      async kill() {
        isAlive = false;
        // This puts the clock back too.
        const now = Date.now();
        vi.clearAllTimers();
        vi.setSystemTime(now);
        for (const {mac} of building.state.devices) await central.disconnect(mac);
      },
    };
  }
  return {building, openPhone, numbers, packets: radio.packets};
}

/** A phone that is linked to the mesh. */
export async function linkedPhone(...where: Parameters<typeof openBuilding>) {
  const {openPhone, ...rest} = openBuilding(...where);
  const phone = await openPhone();
  await phone.link();
  return {...rest, openPhone, ...phone};
}
