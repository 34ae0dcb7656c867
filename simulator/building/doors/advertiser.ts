/*
 * Lets the simulated phone advertise: starting needs Bluetooth and permission, ends the beacon
 * that runs, and gives the building a new one only for the waking service.
 */
import type {Advertiser} from '../../../app/platform/advertiser/types';
import type {Building} from '../building';

const WAKING_SERVICE = '0000180d-0000-1000-8000-00805f9b34fb';

/** What the phone advertises; with the waking service it is the beacon that rouses the devices. */
export function createAdvertiser(building: Building): Advertiser {
  let beacon: string | undefined;

  async function stop() {
    if (beacon !== undefined) building.endBeacon(beacon);
    beacon = undefined;
  }

  return {
    available: true,
    async start({name, serviceUuids = []}) {
      const {bluetooth, permission} = building.state.phone;
      if (!bluetooth || !permission) throw new Error('Error on advertising, code 2');
      // Comes before the filter, so a start without the waking service still ends the earlier
      // beacon.
      await stop();
      if (!serviceUuids.some((uuid) => uuid.toLowerCase() === WAKING_SERVICE)) return;
      beacon = name;
      building.startBeacon(name);
    },
    stop,
  };
}
