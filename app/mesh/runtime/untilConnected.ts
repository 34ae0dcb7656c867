import {sleepMs} from '../../utils/timing';
import type {MeshView} from './view';

const LONGEST_MS = 10_000;
const LOOK_MS = 200;

/**
 * In the first seconds after a start the phone is on its way into its mesh, and what a quick user wants has to wait. Gives
 * whether it has come there.
 */
export async function untilConnected(view: () => Pick<MeshView, 'device'>): Promise<boolean> {
  const isHopeless = () => view().device.connected || !view().device.bluetoothEnabled;
  for (const end = Date.now() + LONGEST_MS; !isHopeless() && Date.now() < end; ) await sleepMs(LOOK_MS);
  return view().device.connected;
}
