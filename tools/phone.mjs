// Runs the Android app over stand-ins for everything native, in the engine of the phone where HERMES names that program.

import {spawn} from 'node:child_process';
import {readFileSync, rmSync, writeFileSync} from 'node:fs';
import {join} from 'node:path';
import {pathToFileURL} from 'node:url';
import {expoSettings, temporaryFolder} from './build.mjs';
import {declaredModules} from './native/index.mjs';
import {giveUp, installPackages, root, run} from './prepare.mjs';

const MOST_MS = 600_000;
const RUNS = 5;
/** The console looks for its way out before anything else can run. */
const CONSOLE = 'globalThis.nativeLoggingHook = (text, level) => globalThis.logged?.(text, level);';

/** Writes the app for Android, and what stands under it, as one readable script. */
export function buildForEngine(entry, file) {
  const flags = ['--platform', 'android', '--dev', 'false', '--minify', 'false', '--bundle-output', file];
  const env = {...expoSettings, EXPO_NO_DOTENV: '1', CI: '1', PHONE_CHECK: '1'};
  return run('npx', ['expo', 'export:embed', '--entry-file', entry, ...flags], env);
}

/** Everything that the program prints. `settings` are globals that it finds. */
function runInEngine(file, settings) {
  const script = `${file}.run.js`;
  const globals = Object.entries(settings).map(([name, value]) => `globalThis.${name} = ${JSON.stringify(value)};`);
  writeFileSync(script, `${globals.join('')}${CONSOLE}\n${readFileSync(file, 'utf8')}`);
  return new Promise((resolve) => {
    const [program, ...args] = process.env.HERMES
      ? [process.env.HERMES, '-lazy', '-w']
      : [process.execPath, join(root, 'tools/engine.cjs')];
    const child = spawn(program, [...args, script], {timeout: MOST_MS});
    let output = '';
    for (const stream of [child.stdout, child.stderr])
      stream.setEncoding('utf8').on('data', (text) => (output += text));
    child.on('error', (error) => resolve(String(error)));
    child.on('close', (_, signal) =>
      resolve(signal ? `${output}\nIt was still running after ${MOST_MS / 1000} s.` : output),
    );
  }).finally(() => rmSync(script));
}

/** Runs the bytecode of a release several times. Gives the least of each figure, as other work of the machine adds to it. */
async function leastOf(entry, settings) {
  const file = join(temporaryFolder(), 'bench.js');
  const {ok, output} = await buildForEngine(entry, file);
  if (!ok) giveUp(`The app cannot be built for the phone's engine:\n${output}`);
  const source = readFileSync(file, 'utf8');
  const least = [];
  for (const setting of settings) {
    writeFileSync(file, `globalThis.scenario = '${setting}';${CONSOLE}\n${source}`);
    const bytecode = `${file}.${setting}`;
    await run(process.env.HERMES, ['-O', '-w', '-emit-binary', '-out', bytecode, file]);
    const results = [];
    // As React Native sets the memory up for the start.
    for (let i = 0; i < RUNS; i++) {
      const {output} = await run(process.env.HERMES, ['-b', '-gc-alloc-young=false', bytecode]);
      const line = output.split('\n').find((text) => text.startsWith('{"'));
      if (!line) giveUp(`The app fails in the phone's engine:\n${output}`);
      results.push(JSON.parse(line));
    }
    least.push(
      Object.fromEntries(Object.keys(results[0]).map((key) => [key, Math.min(...results.map((each) => each[key]))])),
    );
  }
  return least;
}

/** ms to the first list, for the reports of lamps that follow, and of the longest block after a login. */
export async function benchPhone() {
  const marks = {thousand: [1000, 120], fiveThousand: [5000, 250]};
  const starts = await leastOf('tests/phone/bench.ts', Object.keys(marks));
  Object.values(marks).forEach(([count, mark], i) => {
    console.log(`phone's engine, start to the first of ${count} lights (${mark}): ${starts[i].start} ms`);
    console.log(`phone's engine, 100 single reports of ${count} lights (150): ${starts[i].reports} ms`);
  });
  const [{login}] = await leastOf('tests/phone/login.ts', ['fresh']);
  console.log(`phone's engine, longest block after a login with 1000 lights (50): ${login} ms`);
}

const resultIn = (output) => {
  const line = output.split('\n').findLast((text) => text.startsWith('{"title"'));
  return line && JSON.parse(line);
};

/** What a user does, step by step; each step is a start of the app, which finds what the one before has stored. */
export async function checkPhone() {
  const file = join(temporaryFolder(), 'phone.js');
  const built = await buildForEngine('tests/phone/index.ts', file);
  if (!built.ok) return built;
  const outputs = [];
  let passed = 0;
  const declared = declaredModules();
  let settings = {};
  for (let stepNumber = 0; ; stepNumber++) {
    const output = await runInEngine(file, {stepNumber, declared, ...settings});
    const result = resultIn(output);
    if (result && !result.errors.length) passed++;
    else if (result)
      outputs.push(`${result.title}\n${result.errors.join('\n')}\nnot there: ${result.missing.join(', ')}`);
    else outputs.push(`step ${stepNumber} ended early\n${output}`);
    if (!result?.next) return {ok: !outputs.length, output: outputs.join('\n\n'), passed, failed: outputs.length};
    settings = result.next;
  }
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  await installPackages();
  const {output, passed = 0, failed = 1} = await checkPhone();
  if (output) console.log(output);
  console.log(`${passed} passed, ${failed} failed`);
  process.exitCode = failed ? 1 : 0;
}
