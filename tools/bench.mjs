// Prints how large and how fast things are. Measures one thing after another, so that none slows another down.

import {spawnSync} from 'node:child_process';
import {readdirSync, readFileSync} from 'node:fs';
import {join} from 'node:path';
import {gzipSync} from 'node:zlib';
import {build, temporaryFolder} from './build.mjs';
import {benchPhone} from './phone.mjs';
import {giveUp, installChromium, installPackages, root} from './prepare.mjs';

/** kB of the first load when somebody looked into it last, printed beside its size of now. */
const FIRST_LOAD_WAS = 496;

const folder = temporaryFolder();

async function builtApp(name, platforms, isSimulated) {
  const {ok, output} = await build(join(folder, name), platforms, isSimulated);
  if (!ok) giveUp(`The app cannot be built:\n${output}`);
  return join(folder, name);
}

const kilobytes = (bundle, names) =>
  names.reduce((sum, name) => sum + gzipSync(readFileSync(join(bundle, name))).length / 1000, 0).toFixed(0);

/** Runs benchmarks, which print their figures themselves. */
function measure(args, env = {}) {
  const {status} = spawnSync('vitest', ['run', '--reporter=minimal', ...args], {
    cwd: root,
    env: {...process.env, BENCH: '1', ...env},
    stdio: 'inherit',
  });
  if (status) process.exitCode = 1;
}

await installPackages();
process.env.CHROMIUM = await installChromium();

const release = await builtApp('release', ['web', 'android'], false);
const firstScripts = readFileSync(join(release, 'index.html'), 'utf8').matchAll(/<script src="([^"]+)"/g);
const bytecode = readdirSync(release, {recursive: true}).filter((name) => name.endsWith('.hbc'));
const firstLoad = kilobytes(
  release,
  [...firstScripts].map(([, name]) => name),
);
console.log(`scripts before the first list, compressed: ${firstLoad} kB (was ${FIRST_LOAD_WAS})`);
console.log(`bytecode for Android, compressed: ${kilobytes(release, bytecode)} kB`);

const APP_BUILD = await builtApp('simulated', ['web'], true);
measure(['--config', 'tests/vitest.config.ts'], {APP_BUILD});
measure([]);
if (process.env.HERMES) await benchPhone();
