import type {Simulator} from '../simulator/install';
import {journey} from './app';

/** Runs in the page, on a phone of its own: the app may be at work with the other one. */
async function claimAndDim(): Promise<string> {
  const {building, anotherPhone} = globalThis.simulator as Simulator;
  const meshStack = anotherPhone();
  const [, {mac}] = building.state.devices;
  const login = new Promise((resolve) => meshStack.addListener('deviceStatusLogin', resolve));
  meshStack.doInit('5E1F9C04A7B2D683', 'SUNNYMORNING2024', 0x7f00, [], 0, 0, 0);
  await meshStack.configNode({macAddress: mac, meshAddress: 1}, [], 0, true);
  building.startBeacon(mac);
  meshStack.autoConnect();
  await login;
  meshStack.changePower(1, 1);
  meshStack.changeBrightness(1, 40);
  return mac;
}

function isDimmed(mac: string) {
  const {isOn, levels, membership} = globalThis.simulator?.building.device(mac) ?? {};
  return isOn && levels?.join() === '40,40' && membership?.address === 1;
}

journey('a lamp is claimed, switched and dimmed, and is so after a restart', {scenario: 'fresh'}, async (app) => {
  await app.page.waitForFunction(() => globalThis.simulator);
  const mac = await app.page.evaluate(claimAndDim);
  await app.page.waitForFunction(isDimmed, mac);
  await app.restart();
  await app.page.waitForFunction(isDimmed, mac);
});
