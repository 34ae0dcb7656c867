// Calls that a phone refuses, by which the check of calls is checked itself.

import {requireNativeModule} from 'expo';
import {NativeModules} from 'react-native';
import {errors} from './standIns/engine';

const expo = (name: string) => requireNativeModule(name);

export const wrongCalls: (() => unknown)[] = [
  () => expo('ExpoSecureStore').getValueWithKeyAsync('key'),
  () => expo('ExpoSecureStore').getValueWithKeyAsync(5, {}),
  () => expo('ExpoSecureStore').getValueWithKeyAsync('key', {}, 'more'),
  () => expo('ExpoSecureStore').getValue('key'),
  () => expo('ExpoCryptoAES').SealedData.fromCombined('base64'),
  () => expo('ExpoClipboard').setStringAsync('text', {inputFormat: 'markdown'}),
  () => expo('PhoneSystem').startAdvertising({name: null, serviceUuids: []}),
  () => new (expo('FileSystem').FileSystemFile)(),
  () => NativeModules.BlePlx.isDeviceConnected(),
  () => NativeModules.BlePlx.requestMTUForDevice('id', '247', 'transaction'),
  () => NativeModules.BlePlx.scan(),
  () => NativeModules.SoundManager.playTouchSound('loud'),
  () => NativeModules.Vibration.vibrate(null),
];

/** Whether the call has left an error behind, which is taken away again. */
export function isNoticed(call: () => unknown): boolean {
  const before = errors.length;
  try {
    call();
  } catch {
    // As on the phone; doors may pass over it.
  }
  return errors.splice(before).length > 0;
}
