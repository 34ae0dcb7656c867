import {advertiser} from '../../platform/advertiser';
import {handleAndroidBtPermissions} from '../../utils/bluetoothPermissions';

const WAKING_SERVICE = '0000180d-0000-1000-8000-00805f9b34fb';
const ADVERTISE_MS = 3000;

/**
 * Devices sleep until a phone advertises under their MAC. Tells whether that was permitted; `pause` may end the
 * advertisement early by rejecting.
 */
export async function wakeDevice(mac: string, pause: (ms: number) => Promise<void>): Promise<boolean> {
  if (!(await handleAndroidBtPermissions())) return false;
  try {
    await advertiser.start({
      name: mac,
      serviceUuids: [WAKING_SERVICE],
      connectable: false,
      includeTxPower: true,
      lowPower: true,
      highTxPower: true,
    });
    await pause(ADVERTISE_MS);
  } finally {
    await advertiser.stop();
  }
  return true;
}
