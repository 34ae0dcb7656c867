import Constants from 'expo-constants';
import {door} from '../backing';
import {onAppState} from './appState';
import {createAside} from './aside';
import {onBrowserBack} from './browserBack';
import type {Device} from './types';
import {usedMemory} from './usedMemory';

const backHandlers: (() => boolean)[] = [];

// The escape key is the back button of a keyboard. Open modals take it first.
globalThis.addEventListener?.('keyup', ({key}) => {
  if (key === 'Escape') backHandlers.findLast((handler) => handler());
});
const leave = onBrowserBack(() => document.dispatchEvent(new KeyboardEvent('keyup', {key: 'Escape', bubbles: true})));

export const device: Device = door('device', {
  facts: {
    name: 'Browser',
    apiLevel: Number.MAX_SAFE_INTEGER,
    localeTag: globalThis.navigator?.language ?? '',
    statusBarHeight: 0,
    hasNotch: false,
    appVersion: Constants.expoConfig?.version ?? '',
  },
  onAppState,
  ...createAside(
    (handler) => device.onAppState(handler),
    () => () => undefined,
  ),
  waitAside: (ms) => new Promise((resolve) => setTimeout(resolve, ms)),
  onBackButton(handler) {
    backHandlers.push(handler);
    return () => {
      const at = backHandlers.indexOf(handler);
      if (at >= 0) backHandlers.splice(at, 1);
    };
  },
  // Browsers obey only where the app runs in a window of its own.
  usedMemory,
  exitApp() {
    globalThis.close();
    leave();
  },
  relaunchApp: () => location.reload(),
  beforeRelaunch: () => undefined,
  setNavigationButtons: () => undefined,
});
