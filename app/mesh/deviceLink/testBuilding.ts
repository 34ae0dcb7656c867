/*
 * Lets link tests run against a simulated building on a clock that they control. Importing it puts
 * fake timers around each test, starting at a fixed local time. openBuilding sets simulated
 * Bluetooth, advertising and permissions as the platform's backing, so code under test reaches the
 * simulation through its usual platform modules. A test starts its work, watches the promise with
 * ends and moves time on with pass, since timers stand still otherwise.
 */
import {afterEach, beforeEach, vi} from 'vitest';
import {createBuilding} from '../../../simulator/building/building';
import type {Device} from '../../../simulator/building/device';
import {createAdvertiser} from '../../../simulator/building/doors/advertiser';
import {createBleCentral} from '../../../simulator/building/doors/bleCentral';
import {createPermissions} from '../../../simulator/building/doors/permissions';
import {createMaintenance} from '../../../simulator/building/maintenance';
import {createScenario, type ScenarioName} from '../../../simulator/building/scenarios';
import {provide} from '../../platform/backing';
import type {Speaker} from './meshEntry';

/** Devices and links live on timers. */
beforeEach(() => void vi.useFakeTimers({now: new Date(2024, 4, 6, 9, 0)}));
afterEach(() => void vi.useRealTimers());

export const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** What becomes of a promise, text by text; it must end once. */
export function ends(promise: Promise<unknown>): unknown[] {
  // Returned empty and filled later, so its length tells whether the promise has settled. Even a
  // promise that resolves with undefined adds an entry.
  const seen: unknown[] = [];
  promise.then(
    (value) => seen.push(value),
    (failure) => seen.push(failure instanceof Error ? failure.message : failure),
  );
  return seen;
}

/** A phone without a link into its mesh. */
export const speaker: Speaker = {
  view: () => ({device: {connected: false}, nodesFetched: [], gateways: []}),
  actions: {setMeshConfigStatus: () => undefined},
};

/** A building whose sleeping devices can be woken and spoken to. */
export function openBuilding(name: ScenarioName) {
  const scenario = createScenario(name);
  const building = createBuilding(scenario.building);
  // A device that connects again meets the server it had before, not a fresh one.
  const servers = new Map<Device, ReturnType<typeof createMaintenance>>();
  const serverOf = (device: Device) => {
    const server = servers.get(device) ?? createMaintenance(building, device);
    servers.set(device, server);
    return server;
  };
  provide({
    bleCentral: createBleCentral(building, serverOf),
    advertiser: createAdvertiser(building),
    permissions: createPermissions(building),
  });
  return {building, network: scenario.network};
}
