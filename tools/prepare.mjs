// What has to be on the machine before anything else can run. Uses nothing but Node.js.

import {spawn} from 'node:child_process';
import {accessSync, constants, readFileSync} from 'node:fs';
import {delimiter, join} from 'node:path';
import {fileURLToPath} from 'node:url';

/**
 * The folder above tools, with a slash at its end. It comes from the place of this module, so it
 * stays the same wherever the command is started.
 */
export const root = fileURLToPath(new URL('..', import.meta.url));

export function giveUp(sentence) {
  console.error(sentence);
  process.exit(1);
}

/** Runs a program to its end. `output` is all that it printed. */
export function run(command, args, env = {}) {
  return new Promise((resolve) => {
    const child = spawn(command, args, {
      cwd: root,
      env: {...process.env, ...env},
      stdio: ['ignore', 'pipe', 'pipe'],
      shell: process.platform === 'win32',
    });
    let output = '';
    for (const stream of [child.stdout, child.stderr])
      stream.setEncoding('utf8').on('data', (text) => (output += text));
    // A program that cannot be started ends up here, so the promise never rejects and callers need
    // only look at `ok`.
    child.on('error', (error) => resolve({ok: false, output: error.message}));
    // Unlike "exit", "close" waits until both streams have ended, so nothing is missing from the
    // output. A program killed by a signal has the code null and counts as failed.
    child.on('close', (code) => resolve({ok: code === 0, output}));
  });
}

function packagesIn(lockFile) {
  try {
    return JSON.parse(readFileSync(join(root, lockFile), 'utf8')).packages;
  } catch {
    return {};
  }
}

function isInstalled() {
  const present = packagesIn('node_modules/.package-lock.json');
  // The empty path is the project itself. A package that is absent passes only if it is optional,
  // such as a binary for another system; one that is present must have the very version of the
  // lock file.
  return Object.entries(packagesIn('package-lock.json')).every(
    ([path, {version, optional}]) => !path || (present[path] ? present[path].version === version : optional),
  );
}

export async function installPackages() {
  if (isInstalled()) return;
  console.log('Installing the dependencies…');
  const {ok, output} = await run('npm', ['ci', '--include=dev', '--no-audit', '--no-fund']);
  if (ok) return;
  // Takes the first line of npm that says something: "npm error code E404" is passed over, "npm
  // error 404 Not Found" gives "404 Not Found". Without such a line the last one of the output has
  // to do.
  const causes = [...output.matchAll(/^npm (?:error|ERR!) (?!code|errno|syscall)(\S.*)$/gm)].map(([, text]) => text);
  giveUp(`The dependencies could not be installed: ${causes[0] ?? output.trim().split('\n').pop()}`);
}

function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  // Without the windows of a desktop the journeys take a third less time.
  const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
  const places = (process.env.PATH ?? '').split(delimiter);
  // The name counts before the place: a headless shell in the last folder of PATH wins over a
  // chromium in the first.
  return names
    .flatMap((name) => places.map((place) => join(place, name)))
    .find((path) => {
      try {
        accessSync(path, constants.X_OK);
        return true;
      } catch {
        return false;
      }
    });
}

/** The path of the browser that the journeys run in. */
export async function installChromium() {
  const found = findChromium();
  if (found) return found;
  // Windows has no getuid, hence the question mark. How apt-get ended is not looked at, because
  // the second search below decides.
  if (process.getuid?.() === 0) {
    console.log('Installing Chromium…');
    await run('apt-get', ['update']);
    await run('apt-get', ['install', '-y', '--no-install-recommends', 'chromium-headless-shell'], {
      DEBIAN_FRONTEND: 'noninteractive',
    });
  }
  return (
    findChromium() ??
    giveUp(
      'Chromium is missing: install it (on Debian "sudo apt-get install chromium-headless-shell"), or set CHROMIUM to its path.',
    )
  );
}
