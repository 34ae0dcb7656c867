import {mkdtempSync, rmSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {run} from './prepare.mjs';

/** For the tools of Expo: nothing is asked or sent over the network, and the project's files stay as they are. */
export const expoSettings = {
  EXPO_OFFLINE: '1',
  EXPO_NO_TELEMETRY: '1',
  EXPO_NO_TYPESCRIPT_SETUP: '1',
  // Under a new revision with every commit, everything would be compiled anew.
  EXPO_PUBLIC_GIT_SHA: 'development',
};

/** For builds with the simulated building: it, and the key to the object storage of the stand-in server. */
export const simulatorSettings = {
  EXPO_PUBLIC_SIMULATOR: '1',
  EXPO_PUBLIC_OSS_ACCESSKEY_ID: 'simulator',
  EXPO_PUBLIC_OSS_ACCESSKEY_SECRET: 'simulator',
};

/** A folder of this run alone, so that several can go on at once. It is gone when the process ends. */
export function temporaryFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'vorenta-'));
  process.on('exit', () => rmSync(folder, {recursive: true, force: true}));
  return folder;
}

/** Writes the finished app into a folder, as it is released or with the simulated building. */
export const build = (folder, platforms, isSimulated = false) =>
  run(
    'npx',
    ['expo', 'export', '--source-maps', '--output-dir', folder, ...platforms.flatMap((name) => ['--platform', name])],
    // Settings of a deployment in ".env" files do not belong in what is tested.
    {...expoSettings, EXPO_NO_DOTENV: '1', CI: '1', EXPO_PUBLIC_SIMULATOR: '', ...(isSimulated && simulatorSettings)},
  );
