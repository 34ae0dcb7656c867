import {keptMeshes} from '../../store/device/refresh';
import type {DeviceState} from '../../store/device/state';
import {storageService} from '../../store/storageService';

/**
 * Removes the stored networks that a server can give back. The keys of the others exist nowhere else, and the numbers used
 * in those that go are needed when the user comes back.
 */
export async function clearStoredNetworks(): Promise<void> {
  const stored = await storageService.readDevice();
  if (!stored) return;
  if (stored.isIncomplete) throw new Error('Some stored networks could not be read, so none is removed');
  const device = stored.record as Partial<DeviceState>;
  const {ndata = [], formerSnos = {}} = device;
  const kept = keptMeshes({ndata, formerSnos}, () => false);
  // A login that finds a record without any network is taken for a broken one, and ends.
  await (kept.ndata.length
    ? storageService.setItem('device', {...device, ...kept, current: 0})
    : storageService.removeItem('device'));
}

export async function clearStored(): Promise<void> {
  await Promise.all([clearStoredNetworks(), storageService.removeItem('local'), storageService.removeItem('user')]);
}
