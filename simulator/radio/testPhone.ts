// For tests: a phone in the building, whose app speaks the mesh standard itself.

import {afterEach, beforeEach, vi} from 'vitest';
import {createMeshStack, type StackPorts} from '../../app/mesh/stack';
import type {MeshStack, StackDevice, StackEvent, StackEvents} from '../../app/platform/meshStack/types';
import {hexString2ByteArray} from '../../app/utils/hex';
import {type Building, createBuilding} from '../building/building';
import {createBleCentral} from '../building/doors/bleCentral';
import {createPermissions} from '../building/doors/permissions';
import {createScenario, type ScenarioName} from '../building/scenarios';
import {createRadio} from '.';

export const PHONE = 0x7f00;
const KEYS = ['5E1F9C04A7B2D683', 'SUNNYMORNING2024'] as const;

beforeEach(() => void vi.useFakeTimers({now: new Date(2024, 4, 6, 9, 0)}));
afterEach(() => void vi.useRealTimers());

export const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** Lets the time run until the promise has ended. */
export async function ended<T>(promise: Promise<T>, limitMs = 120_000): Promise<T> {
  let isOver = false;
  const over = () => {
    isOver = true;
  };
  promise.then(over, over);
  for (let ms = 0; ms < limitMs && !isOver; ms += 100) await pass(100);
  if (!isOver) throw new Error(`Not ended after ${limitMs} ms.`);
  return promise;
}

const membersOf = ({state}: Building): StackDevice[] =>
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

export interface OpenPhone {
  stack: MeshStack;
  events<E extends StackEvent>(event: E): StackEvents[E][];
  /** Ends the app in this moment, and starts it again. */
  restart(): Promise<OpenPhone>;
}

export function openBuilding(name: ScenarioName) {
  const building = createBuilding(createScenario(name).building);
  building.startBeacon('BLE_DEVICE_ADV_ALL');
  const radio = createRadio(building);
  const stored = new Map<string, string>();
  const notes = {
    getItem: async (key: string) => JSON.parse(stored.get(key) ?? 'null'),
    setItem: async (key: string, value: unknown) => void stored.set(key, JSON.stringify(value)),
  } as StackPorts['notes'];
  let sno = 0;
  let ivIndex = 0;

  async function openPhone(): Promise<OpenPhone> {
    const central = createBleCentral(building, radio.serverOf);
    const location = {isOn: async () => true, switchOn: async () => undefined};
    const stack = createMeshStack({central, permissions: createPermissions(building), location, notes});
    const heard = new Map<StackEvent, unknown[]>();
    const events = <E extends StackEvent>(event: E) => {
      if (!heard.has(event)) {
        const list: unknown[] = [];
        heard.set(event, list);
        stack.addListener(event, (payload) => list.push(payload));
      }
      return heard.get(event) as StackEvents[E][];
    };
    const told: StackEvent[] = ['deviceStatusLogin', 'deviceStatusLogout', 'leScan', 'notificationDataGetOnOff'];
    for (const event of told) events(event);
    stack.addListener('saveOrUpdateJS', ({provisionerSno, provisionerIvIndex}) => {
      sno = provisionerSno ?? sno;
      ivIndex = provisionerIvIndex ?? ivIndex;
    });
    stack.doInit(...KEYS, PHONE, membersOf(building), sno, ivIndex, 1);
    await pass(100);
    return {
      stack,
      events,
      async restart() {
        // Nothing of the old process runs on, and its links end.
        vi.clearAllTimers();
        for (const {mac} of building.state.devices) await central.disconnect(mac);
        return openPhone();
      },
    };
  }
  return {building, openPhone};
}

/** A phone that is linked to the mesh. */
export async function linkedPhone(name: ScenarioName = 'furnished') {
  const {building, openPhone} = openBuilding(name);
  const phone = await openPhone();
  phone.stack.autoConnect();
  for (let tries = 0; tries < 100 && !phone.events('deviceStatusLogin').length; tries++) await pass(100);
  return {building, ...phone};
}
