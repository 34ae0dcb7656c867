import {execFileSync} from 'node:child_process';
import {readFileSync} from 'node:fs';
import {join} from 'node:path';
import {loadModuleSync} from '@expo/require-utils';
import {
  AndroidConfig,
  type ConfigPlugin,
  withAndroidManifest,
  withAppBuildGradle,
  withProjectBuildGradle,
} from 'expo/config-plugins';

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

/** The template signs releases with a key that everybody has. */
const withOwnKey: ConfigPlugin = (config) =>
  withAppBuildGradle(config, (gradle) => {
    const key = `release {
            if (System.getenv('ANDROID_KEYSTORE')) {
                storeFile file(System.getenv('ANDROID_KEYSTORE'))
                storePassword System.getenv('ANDROID_KEYSTORE_PASSWORD')
                keyAlias System.getenv('ANDROID_KEY_ALIAS')
                keyPassword System.getenv('ANDROID_KEY_PASSWORD')
            }
        }`;
    const before = gradle.modResults.contents;
    const after = before
      .replace('signingConfigs {', `signingConfigs {\n        ${key}`)
      .replace(
        /(buildTypes {[\s\S]*\brelease {[\s\S]*?)signingConfig signingConfigs\.debug/,
        "$1signingConfig System.getenv('ANDROID_KEYSTORE') ? signingConfigs.release : null",
      );
    if (!/buildTypes {[\s\S]*signingConfigs\.release/.test(after))
      throw new Error('The template has changed its release.');
    gradle.modResults.contents = after;
    return gradle;
  });

/**
 * Gradle takes a bundle for new as long as no source file has changed. Servers, keys and the edition come from the
 * environment though, and the packages count for nothing either.
 */
const withFreshBundle: ConfigPlugin = (config) =>
  withAppBuildGradle(config, (gradle) => {
    gradle.modResults.contents += `
tasks.withType(com.facebook.react.tasks.BundleHermesCTask).configureEach {
    outputs.upToDateWhen { false }
}
`;
    return gradle;
  });

/** Packages ask for the version of Android to compile against by either name, and fall back on an old one. */
const withOneCompileSdk: ConfigPlugin = (config) =>
  withProjectBuildGradle(config, (gradle) => {
    const known = 'apply plugin: "expo-root-project"\n';
    const {contents} = gradle.modResults;
    if (!contents.includes(known)) throw new Error('The template has changed where it names the version of Android.');
    gradle.modResults.contents = contents.replace(known, `${known}ext.compileSdk = ext.compileSdkVersion\n`);
    return gradle;
  });

/** Since Android 12 the move from phone to phone copies an app that has no rules, whether or not it allows backups. */
const withoutTransfer: ConfigPlugin = (config) =>
  withAndroidManifest(config, (manifest) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(manifest.modResults);
    application.$['android:dataExtractionRules'] = '@xml/phone_system_no_backup';
    // Libraries that allow backups would fail the build.
    application.$['tools:replace'] = 'android:allowBackup';
    return manifest;
  });

/** behind the lamp of the icon and the start picture, so that editions on one phone can be told apart */
const grounds: Record<string, string> = {
  vorenta: '#E9E7EE',
  tvorenta: '#F6AF00',
  dravel: '#204A87',
  halvane: '#05050D',
};
const ground = grounds[packageId] ?? '#20293B';
const lamp = `./icons/${edition.navTextColor === 'white' ? 'on-dark' : 'on-light'}.png`;

const {version} = JSON.parse(readFileSync(join(__dirname, 'package.json'), 'utf8')) as {version: string};
/** Stores take no update whose number is not higher. 1.2.3 becomes 1002003. */
const versionCode = version.split('.').reduce((code, part) => code * 1000 + Number.parseInt(part, 10), 0);

export default {
  name: edition.displayName,
  slug: packageId,
  platforms: ['android', 'web'],
  backgroundColor: ground,
  android: {
    package: `net.example.${packageId}`,
    versionCode,
    // What the app has stored is sealed with a key that never leaves the phone, and worth nothing on another one.
    allowBackup: false,
    adaptiveIcon: {foregroundImage: lamp, monochromeImage: './icons/shape.png', backgroundColor: ground},
    // The template and packages ask for these, on behalf of what this app does not use: tools of developers that draw over
    // other apps, the choice among networks, and files outside the app's own folders. Pictures come from the phone's picker.
    blockedPermissions: [
      'android.permission.SYSTEM_ALERT_WINDOW',
      'android.permission.VIBRATE',
      'android.permission.CHANGE_NETWORK_STATE',
      'android.permission.READ_EXTERNAL_STORAGE',
      'android.permission.WRITE_EXTERNAL_STORAGE',
    ],
  },
  plugins: [
    // The app looks for lamps, never for where the phone is.
    ['react-native-ble-plx', {neverForLocation: true}],
    'react-native-nfc-manager',
    'expo-camera',
    ['expo-secure-store', {configureAndroidBackup: false}],
    ['expo-audio', {enableBackgroundPlayback: false}],
    ['expo-splash-screen', {image: lamp, imageWidth: 200, backgroundColor: ground}],
    withPlainHttp,
    withOwnKey,
    withFreshBundle,
    withOneCompileSdk,
    withoutTransfer,
  ],
  web: {bundler: 'metro', output: 'single'},
};
