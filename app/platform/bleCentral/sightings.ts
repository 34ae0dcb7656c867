import {uptime} from '../uptime';
import type {Peripheral} from './types';

/** Nobody asks for what was said earlier. */
const KEPT_MS = 60_000;

/** UUIDs of all services that a device names. */
export const offersOf = ({serviceUuids = [], serviceData = {}}: Peripheral) =>
  [...serviceUuids, ...Object.keys(serviceData)].map((uuid) => uuid.toLowerCase());

/** What devices have last said of themselves. Some say several things in turn, and each is kept. */
export function createSightings() {
  /** the latest last */
  const all = new Map<string, {at: number; peripheral: Peripheral}>();
  return {
    note(peripheral: Peripheral, offers: readonly string[]): void {
      const key = [peripheral.id, ...offers].join();
      const at = uptime();
      all.delete(key);
      all.set(key, {at, peripheral});
      for (const [old, sighting] of all) {
        if (sighting.at > at - KEPT_MS) break;
        all.delete(old);
      }
    },
    since: (time: number) => [...all.values()].filter(({at}) => at >= time).map(({peripheral}) => peripheral),
  };
}
