import {execFileSync} from 'node:child_process';
import {join} from 'node:path';
import {loadModuleSync} from '@expo/require-utils';
import {AndroidConfig, type ConfigPlugin, withAndroidManifest} from 'expo/config-plugins';

// Expo reads this file without a TypeScript loader for what it imports.
const {edition, packageId} = loadModuleSync(
  join(__dirname, 'app/configs/editions.ts'),
) as typeof import('./app/configs/editions');

function sourceRevision(): string {
  try {
    return execFileSync('git', ['rev-parse', '--short', 'HEAD'], {cwd: __dirname, encoding: 'utf8'}).trim();
  } catch {
    return '';
  }
}

// This file is read before the bundler puts the environment into the app.
process.env.EXPO_PUBLIC_GIT_SHA ||= sourceRevision();

/** Servers and gateways in a building's own network have no certificates, and Android refuses plain HTTP by default. */
const withPlainHttp: ConfigPlugin = (config) =>
  withAndroidManifest(config, (manifest) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(manifest.modResults);
    application.$['android:usesCleartextTraffic'] = 'true';
    return manifest;
  });

export default {
  name: edition.displayName,
  slug: packageId,
  scheme: packageId,
  platforms: ['android', 'web'],
  android: {
    package: `net.example.${packageId}`,
    // Only tools of developers draw over other apps, and the debug build has its own word for them.
    blockedPermissions: ['android.permission.SYSTEM_ALERT_WINDOW'],
  },
  plugins: [
    // The app looks for lamps, never for where the phone is.
    ['react-native-ble-plx', {neverForLocation: true}],
    'react-native-nfc-manager',
    'expo-camera',
    'expo-secure-store',
    ['expo-audio', {enableBackgroundPlayback: false}],
    withPlainHttp,
  ],
  web: {bundler: 'metro', output: 'single'},
};
