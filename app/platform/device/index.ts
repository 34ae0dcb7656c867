import {reloadAppAsync, requireOptionalNativeModule} from 'expo';
import {nativeApplicationVersion} from 'expo-application';
import Constants from 'expo-constants';
import {deviceName, platformApiLevel} from 'expo-device';
import {getLocales} from 'expo-localization';
import {AppRegistry, BackHandler} from 'react-native';
import {phoneSystem} from '../phoneSystem';
import {onAppState} from './appState';
import {createAside} from './aside';
import type {Device} from './types';
import {usedMemory} from './usedMemory';

/** points; a status bar is higher only where it makes room for a camera */
const PLAIN_STATUS_BAR = 24;

/** Up to here the phone tells its Bluetooth name, which may be that of an advertisement. */
const LAST_NAMED_BY_BLUETOOTH = 31;
const apiLevel = platformApiLevel ?? Number.MAX_SAFE_INTEGER;
const ownName = apiLevel <= LAST_NAMED_BY_BLUETOOTH ? phoneSystem?.ownName : undefined;

/** The system lets timers run as long as there is a task, whatever that does. The module ends it. */
const TASK = 'work';
let isTaskKnown = false;

function beginTask(ms: number): () => void {
  if (!isTaskKnown) AppRegistry.registerHeadlessTask(TASK, () => () => new Promise(() => undefined));
  isTaskKnown = true;
  const begun = phoneSystem?.beginTask(TASK, ms);
  // Without one the app goes on when it is back.
  begun?.catch(() => undefined);
  return () => void begun?.then(phoneSystem?.endTask).catch(() => undefined);
}

/**
 * Native part of the package for the system's navigation bar. Its own JavaScript passes over the shade that it has told last,
 * though the phone may have made the window anew since.
 */
const buttons = requireOptionalNativeModule<{setStyle(shade: string): Promise<void>}>('ExpoNavigationBar');

const LAST_MS = 2000;
const ends: (() => unknown)[] = [];

async function relaunch(): Promise<void> {
  const ended = Promise.allSettled(ends.map(async (end) => end()));
  await Promise.race([ended, new Promise((resolve) => setTimeout(resolve, LAST_MS))]);
  await reloadAppAsync();
}

export const device: Device = {
  facts: {
    name: ownName ?? deviceName ?? '',
    apiLevel,
    localeTag: getLocales()[0]?.languageTag ?? '',
    statusBarHeight: Constants.statusBarHeight,
    hasNotch: Constants.statusBarHeight > PLAIN_STATUS_BAR,
    appVersion: nativeApplicationVersion ?? '',
  },
  onAppState,
  ...createAside(onAppState, beginTask),
  waitAside: (ms) => phoneSystem?.wait(ms) ?? new Promise((resolve) => setTimeout(resolve, ms)),
  onBackButton(handler) {
    const subscription = BackHandler.addEventListener('hardwareBackPress', handler);
    return () => subscription.remove();
  },
  usedMemory,
  exitApp() {
    if (phoneSystem) return void phoneSystem.exit();
    // That alone puts the app aside as it is.
    BackHandler.exitApp();
    void reloadAppAsync();
  },
  relaunchApp: () => void relaunch(),
  beforeRelaunch: (end) => void ends.push(end),
  // The package takes the shade of the buttons, though its documentation names that of the bar.
  setNavigationButtons: (shade) => void buttons?.setStyle(shade).catch(() => undefined),
};
