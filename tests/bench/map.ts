// The 3D map with a thousand lights. The marks to keep to stand behind the figures. The browser here has no graphics card,
// so its frames tell only what a change costs.

import {test} from 'vitest';
import {openApp} from '../app';
import {figure} from '../figure';
import {openRoute} from '../routes';

const RUNS = 5;
const ROW = 32;

const mesh = {
  id: 0,
  c_client_attribute: {fpga_id: 'kq4m0070'},
  c_client_config: {name: 'mesh0', user_mesh_name: 'SUNNYMORNING2024', user_mesh_pwd: '5E1F9C04A7B2D683'},
  b_screen_groups: [],
  b_virtual_screens: [],
  gateways: [],
};

const light = (place: number) => ({
  name: 'node',
  position: {x: (place % ROW) / 3 - 5, y: 2, z: Math.floor(place / ROW) / 3 - 5},
  rotation: {x: 0, y: 0, z: 0},
  scale: {x: 0.3, y: 0.3, z: 0.3},
  geometry: {type: 'BoxGeometry', parameters: {width: 0.5, height: 0.3, depth: 0.5}},
  material: {opacity: 1, unselectedColor: {r: 1, g: 0, b: 0}},
});

/** Compressed sizes of the scripts so far that hold the engine, kB. */
async function engineScripts() {
  const scripts = performance.getEntriesByType('resource').filter(({name}) => name.endsWith('.js'));
  let sum = 0;
  for (const {name} of scripts) {
    const text = await (await fetch(name)).text();
    if (!text.includes('gl_FragColor')) continue;
    const packed = new Blob([text]).stream().pipeThrough(new CompressionStream('gzip'));
    sum += (await new Response(packed).arrayBuffer()).byteLength / 1000;
  }
  return sum;
}

/** Frames a second, each of which draws the turning map. */
const frames = () =>
  new Promise<number>((resolve) => {
    let count = 0;
    const start = performance.now();
    const next = () => {
      const seconds = (performance.now() - start) / 1000;
      if (seconds > 2) return resolve(count / seconds);
      count++;
      requestAnimationFrame(next);
    };
    next();
  });

test('the map with a thousand lights', async () => {
  const innerCores = Array.from({length: 1000}, (_, place) => light(place));
  const stored = {
    device: {ndata: [mesh], current: 0, nodesLocationMap: {innerCores}},
    user: {secret: {localControl: true}},
  };
  const app = await openApp({stored});
  const {page} = app;
  await page.waitForTimeout(3000);
  const before = await page.evaluate(engineScripts);
  await openRoute(app, 'VorentaMap');
  await page.locator('canvas').waitFor();
  await page.waitForTimeout(2000);
  const rates: number[] = [];
  for (let run = 0; run < RUNS; run++) rates.push(await page.evaluate(frames));
  const after = await page.evaluate(engineScripts);
  await app.shoot('map-thousand');
  await app.close();
  figure('frames a second of the map with 1000 lights', rates, '');
  figure('engine of the map in the scripts of the start (0)', [before], 'kB');
  figure('engine of the map, loaded with its page (200)', [after], 'kB');
});
