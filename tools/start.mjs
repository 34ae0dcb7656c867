// Serves the app with a simulated building, and the stand-in cloud server beside it.

import {spawn} from 'node:child_process';
import {readdirSync} from 'node:fs';
import {createServer} from 'node:net';
import {join} from 'node:path';
import {expoSettings, simulatorSettings} from './build.mjs';
import {giveUp, installPackages, root} from './prepare.mjs';

const port = Number(process.env.PORT || 8081);
const address = `http://localhost:${port}`;
/** The source is nobody else's business, unless the user says so. */
const reach = process.env.HOST === 'lan' ? 'lan' : 'localhost';

async function needPort(number) {
  const isFree = await new Promise((resolve) => {
    const server = createServer()
      .on('error', () => resolve(false))
      .listen(number, reach === 'lan' ? undefined : '127.0.0.1', () => server.close(() => resolve(true)));
  });
  if (!isFree)
    giveUp(`Port ${number} is taken: end the program that uses it, or choose another with "PORT=9000 npm start".`);
}

/** Its accounts, lights and areas are there again at the next start. */
async function startCloud() {
  const {runnerImport} = await import('vite');
  const {module} = await runnerImport(join(root, 'simulator/cloud/main.ts'), {configFile: false, root});
  const settings = {file: join(root, '.state/cloud.json'), isForAll: reach === 'lan', log: console.log};
  return module.startCloud(port + 1, settings);
}

/** The first build takes a while; whoever opens the page afterwards need not wait for it. */
async function buildOnce() {
  const get = async (path) => (await fetch(address + path, {headers: {accept: 'text/html'}})).text();
  const script = (await get('/')).match(/<script src="([^"]+)"/)?.[1];
  if (script) await get(script.replaceAll('&amp;', '&'));
}

if (!(port > 0 && port < 65535)) giveUp(`PORT must be a number from 1 to 65534, not "${process.env.PORT}".`);
// The bundler gives out whatever lies in this folder.
const secrets = readdirSync(root).filter((name) => name.startsWith('.env'));
if (reach === 'lan' && secrets.length)
  giveUp(
    `With HOST=lan everybody in the network can read ${secrets.join(' and ')}. Move that out of this folder, or start without HOST=lan.`,
  );
await needPort(port);
await needPort(port + 1);
await installPackages();
console.log('Building the app…');

const cloud = await startCloud();
const env = {
  ...process.env,
  ...expoSettings,
  // Else a debugger is downloaded, and the server announces itself in the network.
  EXPO_UNSTABLE_HEADLESS: '1',
  ...simulatorSettings,
  EXPO_PUBLIC_STAND_IN_SERVER: cloud.address,
};
// With it the bundler would not watch the files.
delete env.CI;
const expo = spawn('expo', ['start', '--host', reach, '--port', String(port)], {
  cwd: root,
  env,
  stdio: ['ignore', 'pipe', 'pipe'],
  shell: process.platform === 'win32',
});

let isReady = false;
let output = '';
for (const stream of [expo.stdout, expo.stderr]) {
  stream.setEncoding('utf8').on('data', async (text) => {
    output += text;
    // Where an error was found in the bundler itself helps nobody.
    if (isReady) process.stdout.write(text.replace(/^\s+at .*node_modules.*\n/gm, ''));
    else if (output.includes('Logs for your project')) {
      isReady = true;
      await buildOnce();
      const {email, password} = cloud.account;
      console.log(`\nThe app runs at ${address}`);
      console.log(`Add "?scenario=site" for the lamps of ${email}, whose password is "${password}".\n`);
    }
  });
}
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => expo.kill());
expo.on('error', (error) => giveUp(`The app could not be served: ${error.message}`));
expo.on('exit', (code) => {
  if (!isReady) console.error(`The app could not be served:\n${output.trim()}`);
  process.exit(code ?? 0);
});
