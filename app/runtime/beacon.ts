import type {TextKey} from '../i18n';
import {EVERYBODY, wakingBeacon} from '../mesh/wakingBeacon';
import {advertiser} from '../platform/advertiser';
import {handleAndroidBtPermissions} from '../utils/bluetoothPermissions';
import {say} from '../utils/say';
import {type Context, log} from './context';

/** What the phone says when its Bluetooth takes no more advertisements until it is switched off and on. */
const EXHAUSTED = 'Error on advertising, code 2';
const REFUSED_MS = 3900;
const EXHAUSTED_MS = 5000;

/** Wakes the lamps, and goes on until the phone is connected or the radio is needed for something else. */
export function createBeacon({view, isResting}: Context) {
  /** from the question for the permission to the end of the advertisement */
  let isBusy = false;

  /** A start is tried every few seconds; the user need not hear each time why it fails. */
  let told: TextKey | undefined;

  const isNeeded = () => !view().device.connected && !view().device.meshConfiging && !isResting();
  function tellOnce(key: TextKey, ms: number): void {
    if (told !== key) say(key, {ms});
    told = key;
  }
  const rejectTip = () => tellOnce('PleaseAllowNearbyDevicesInAppPermissionOfPhoneSettings', REFUSED_MS);

  async function advertise(): Promise<boolean> {
    if (!(await handleAndroidBtPermissions({rejectTip})) || !isNeeded()) return false;
    await advertiser.start(wakingBeacon(EVERYBODY));
    told = undefined;
    if (isNeeded()) return true;
    await advertiser.stop();
    return false;
  }

  async function end(): Promise<void> {
    try {
      await advertiser.stop();
    } catch (error) {
      log.error('The wake beacon could not be stopped:', error);
    }
    isBusy = false;
  }

  return {
    async start(): Promise<void> {
      // With Bluetooth switched off a start fails as if the phone had to be restarted.
      if (isBusy || !advertiser.available || !view().device.bluetoothEnabled) return;
      isBusy = true;
      try {
        isBusy = await advertise();
      } catch (error) {
        isBusy = false;
        log.error('START', error);
        if (!String(error).includes(EXHAUSTED)) return;
        tellOnce('TheBluetoothModuleOfPhoneRunsAbnormalPleaseRestartPhoneToLetThisAppWorksNormally', EXHAUSTED_MS);
      }
    },

    stop: async (): Promise<void> => void (isBusy && (await end())),
    /** Whoever has begun it: the phone has its own name again. */
    end,
  };
}
