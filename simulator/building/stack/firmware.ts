/*
 * Plays firmware updates on timers: `push` counts progress up, and `install` changes the version
 * only once 100 percent is reached. The update of a single node is a promise that resolves or
 * throws, while the mesh update runs in the background and is told through events alone. Both
 * share one `run` counter, so starting either kind, or stopping the mesh one, ends a push that is
 * under way.
 */
import {type Device, isThere, restart} from '../device';
import type {Session} from './session';

const STEP_MS = 200;
const STEP_PERCENT = 5;

const versionOf = (image: Uint8Array) => String.fromCharCode(...image.slice(4, 6));

/** Hands images to nodes: to one over its own connection, or to several through the mesh. */
export function createFirmware({building, events, after}: Session) {
  let run = 0;

  function push(device: Device | undefined, progress: (percent: number) => void): Promise<'done' | 'stop' | 'fail'> {
    // Taking a new number ends an older push, which resolves with 'stop' at its next step, up to
    // 200 ms later.
    const thisRun = ++run;
    return new Promise((resolve) => {
      const step = (percent: number) => {
        if (run !== thisRun) return resolve('stop');
        if (!device || !isThere(device)) return resolve('fail');
        progress(percent);
        // The exact comparison relies on STEP_PERCENT dividing 100: 20 steps of 200 ms end after 4
        // seconds.
        if (percent === 100) return resolve('done');
        after(STEP_MS, () => step(percent + STEP_PERCENT));
      };
      after(STEP_MS, () => step(STEP_PERCENT));
    });
  }

  function install(device: Device, image: Uint8Array) {
    device.version = versionOf(image);
    restart(device);
    building.touch();
  }

  async function startOta(mac: string, image: Uint8Array): Promise<unknown> {
    const device = building.find(mac);
    const isTaken = device && !building.strike('refused', device, 'firmware');
    // A missing or refusing device goes in as undefined, so the failure comes with the first step
    // and not at once.
    const end = await push(isTaken ? device : undefined, (otaMasterProgress) =>
      events.emit('deviceStatusOtaMasterProgress', {otaMasterProgress}),
    );
    if (end !== 'done' || !device) {
      events.emit('deviceStatusOtaMasterFail');
      throw new Error('The device did not take the firmware.');
    }
    install(device, image);
    events.emit('deviceStatusOtaMasterComplete');
    return true;
  }

  async function distribute(addresses: number[], image: Uint8Array) {
    const devices = addresses.flatMap((address) => building.find(address) ?? []);
    const distribution = (status: string) =>
      events.emit('notificationDataGetMeshOtaFirmwareDistributionStatus', {status});
    distribution('start');
    const refusing = devices.find((device) => building.strike('refused', device, 'firmware'));
    // One refusing device, or an empty list, fails the whole distribution before anything is
    // installed.
    const end = await push(refusing ? undefined : devices[0], (otaSlaveProgress) =>
      events.emit('notificationDataGetMeshOtaProgress', {otaSlaveProgress}),
    );
    if (end !== 'done') return distribution(end);
    for (const device of devices) {
      install(device, image);
      events.emit('notificationDataGetMeshOtaApplyStatus', {
        meshAddress: device.membership?.address,
        version: device.version,
        progress: 100,
      });
    }
    distribution('stop');
  }

  return {
    startOta,
    startMeshOTA: (addresses: number[], image: Uint8Array) => {
      void distribute(addresses, image);
    },
    stopMeshOTA: () => {
      run++;
    },
  };
}
