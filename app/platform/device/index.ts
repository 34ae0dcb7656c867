import {reloadAppAsync} from 'expo';
import {nativeApplicationVersion} from 'expo-application';
import {deviceName, platformApiLevel} from 'expo-device';
import {getLocales} from 'expo-localization';
import {NavigationBar} from 'expo-navigation-bar';
import {BackHandler, StatusBar} from 'react-native';
import {onAppState} from './appState';
import type {Device} from './types';

/** points; a status bar is higher only where it makes room for a camera */
const PLAIN_STATUS_BAR = 24;

export const device: Device = {
  facts: {
    name: deviceName ?? '',
    apiLevel: platformApiLevel ?? Number.MAX_SAFE_INTEGER,
    localeTag: getLocales()[0]?.languageTag ?? '',
    hasNotch: (StatusBar.currentHeight ?? 0) > PLAIN_STATUS_BAR,
    appVersion: nativeApplicationVersion ?? '',
  },
  onAppState,
  onBackButton(handler) {
    const subscription = BackHandler.addEventListener('hardwareBackPress', handler);
    return () => subscription.remove();
  },
  exitApp: () => BackHandler.exitApp(),
  relaunchApp: () => void reloadAppAsync(),
  // The package names the bar's shade, not that of the buttons on it.
  setNavigationButtons: (shade) => NavigationBar.setStyle(shade === 'light' ? 'dark' : 'light'),
};
