import {existsOnlyHere} from '../../store/device/meshes';
import type {DeviceState} from '../../store/device/state';
import {storageService} from '../../store/storageService';

/** Removes the stored networks that a server can give back. The keys of the others exist nowhere else. */
export async function clearStoredNetworks(): Promise<void> {
  const stored = await storageService.readDevice();
  if (!stored) return;
  if (stored.isIncomplete) throw new Error('Some stored networks could not be read, so none is removed');
  const device = stored.record as Partial<DeviceState>;
  const ndata = (device.ndata ?? []).filter(existsOnlyHere);
  await (ndata.length
    ? storageService.setItem('device', {...device, ndata, current: 0})
    : storageService.removeItem('device'));
}

export async function clearStored(): Promise<void> {
  await Promise.all([clearStoredNetworks(), storageService.removeItem('local'), storageService.removeItem('user')]);
}
