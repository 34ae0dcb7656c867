// Checks everything: what does not depend on each other runs side by side, the journeys at the end have the machine to
// themselves.

import {readdirSync, readFileSync} from 'node:fs';
import {join} from 'node:path';
import {build, temporaryFolder} from './build.mjs';
import {checkPhone} from './phone.mjs';
import {installChromium, installPackages, run} from './prepare.mjs';

const LINES_SHOWN = 100;
const folder = temporaryFolder();
const counts = {passed: 0, failed: 0};

/** Runs one check and tells how it ended. Tests count one by one, everything else as one. */
async function check(name, work) {
  const start = Date.now();
  // The work already runs when it is handed over, which lets checks overlap. A result without
  // counts adds one to passed or failed, depending on `ok`.
  const {ok, output, passed = ok ? 1 : 0, failed = ok ? 0 : 1} = await work;
  counts.passed += passed;
  counts.failed += failed;
  const tests = passed + failed > 1 ? `, ${passed + failed} tests` : '';
  console.log(`${ok ? 'ok    ' : 'FAILED'}  ${name} (${Math.round((Date.now() - start) / 1000)} s${tests})`);
  if (!ok) {
    // Blank lines and stack frames within packages or Node.js go first, so that the limit is spent
    // on lines about the project.
    const lines = output.split('\n').filter((line) => line.trim() && !/^\s+(at|❯) .*(node_modules\/|node:)/.test(line));
    console.log(lines.slice(0, LINES_SHOWN).join('\n'));
    if (lines.length > LINES_SHOWN) console.log(`… and ${lines.length - LINES_SHOWN} more lines`);
  }
  return ok;
}

async function vitest(name, args = [], env = {}) {
  const report = join(folder, `${name}.json`);
  const reporters = ['--reporter=minimal', '--reporter=json', `--outputFile.json=${report}`];
  const result = await run('vitest', ['run', ...reporters, ...args], env);
  try {
    const {numPassedTests, numFailedTests, testResults} = JSON.parse(readFileSync(report, 'utf8'));
    // A test file that breaks while it loads has failed without a single test, and the number of
    // failed tests leaves it out. Two failed tests and one such file make 3.
    const unloaded = testResults.filter(
      ({status, assertionResults}) => status === 'failed' && !assertionResults.length,
    );
    const failed = numFailedTests + unloaded.length;
    // If the run fails though no test did, it still counts as one failure, else the exit code at
    // the end would be 0.
    return {...result, passed: numPassedTests, failed: failed || (result.ok ? 0 : 1)};
  } catch {
    // Without a readable report there are no counts, and `check` takes the whole run as one.
    return result;
  }
}

/** What went into a platform's bundle: source maps name every file. */
function filesOf(platform) {
  const scripts = join(folder, 'release/_expo/static/js', platform);
  const maps = readdirSync(scripts).filter((name) => name.endsWith('.map'));
  return maps.flatMap((name) => JSON.parse(readFileSync(join(scripts, name), 'utf8')).sources);
}

/** Both bundles as they are released, without anything that only helps to develop the app. */
async function releaseBundles() {
  const platforms = ['web', 'android'];
  const result = await build(join(folder, 'release'), platforms);
  if (!result.ok) return result;
  for (const platform of platforms) {
    const files = filesOf(platform);
    // Sources are named from the root of the project with a leading slash, as in
    // "/tools/build.mjs".
    const strangers = files.filter((file) => /^\/(simulator|tests|tools)\//.test(file));
    if (strangers.length) return {ok: false, output: `A release must not hold these files:\n${strangers.join('\n')}`};
    // Guards the search above: if the maps named their files in another way, it would find no
    // strangers and pass without having checked anything.
    if (!files.includes('/index.ts'))
      return {ok: false, output: `The source maps for ${platform} do not name the files.`};
  }
  return result;
}

const [chromium] = await Promise.all([installChromium(), installPackages()]);
// Both variables must be set before the checks start, since `run` copies the environment at the
// moment it starts a program.
process.env.NO_COLOR = '1';
process.env.CHROMIUM = chromium;

const simulated = join(folder, 'simulated');
/**
 * Results keep the order of the list, so the bundle for the journeys must stay the first check.
 */
const [isBuilt] = await Promise.all([
  check('browser bundle with the simulated building', build(simulated, ['web'], true)),
  check('release bundles for the browser and Android', releaseBundles()),
  check('types of the phone half', run('tsc', ['-p', 'tsconfig.json'])),
  check('types of the browser half', run('tsc', ['-p', 'tsconfig.web.json'])),
  check(
    'lint and format',
    run('biome', ['check', '--error-on-warnings', '--diagnostic-level=warn', '--reporter=concise', '.']),
  ),
  check('unit tests', vitest('unit')),
  check('the Android app over stand-ins for the phone', checkPhone()),
]);
// The journeys use that bundle. If it could not be built they are left out, and the failed build
// already makes the exit code 1.
if (isBuilt)
  await check('journeys', vitest('journeys', ['--config', 'tests/vitest.config.ts'], {APP_BUILD: simulated}));

console.log(`${counts.passed} passed, ${counts.failed} failed`);
process.exitCode = counts.failed ? 1 : 0;
