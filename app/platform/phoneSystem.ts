// The project's own part of the Android app (modules/phone-system), for what no package does.

import {requireOptionalNativeModule} from 'expo';

interface PhoneSystem {
  /** Bluetooth name of the phone, when the app has started while the phone still bore that of an advertisement */
  ownName: string | null;
  startAdvertising(advertisement: {
    name: string;
    serviceUuids: string[];
    connectable: boolean;
    includeTxPower: boolean;
    lowPower: boolean;
    highTxPower: boolean;
  }): Promise<void>;
  stopAdvertising(): Promise<void>;
  isLocationOn(): Promise<boolean>;
  /** Both open a page of the system, and tell whether the switch is on when the user comes back. */
  askForBluetooth(): Promise<boolean>;
  askForLocation(): Promise<boolean>;
  /** Whether the phone holds a Bluetooth link to the device with this address, whichever app has made it. */
  isLinked(address: string): Promise<boolean>;
  /** Ends after so many ms, also while the app is not in front. Where the system has frozen it, as soon as it runs again. */
  wait(ms: number): Promise<void>;
  /** Timers run and the phone stays awake until the task is ended, or for so many ms. Gives its id. */
  beginTask(name: string, ms: number): Promise<number>;
  endTask(id: number): Promise<void>;
  /**
   * Copies what the phone's key store has sealed under this name and service, or puts the copy back when it is gone. False:
   * it lies in memory alone, as the phone is full.
   */
  keepKey(name: string, service: string): Promise<boolean>;
  /** How bright the pixels of a picture are, row after row. One with more pixels than `mostPixels` is made smaller. */
  readPicture(path: string, mostPixels: number): Promise<{width: number; height: number; brightness: Uint8Array}>;
  /** Ends the app and its process, as soon as the phone has its own name again. */
  exit(): Promise<void>;
}

/** Nothing in a build without it. */
export const phoneSystem = requireOptionalNativeModule<PhoneSystem>('PhoneSystem');
