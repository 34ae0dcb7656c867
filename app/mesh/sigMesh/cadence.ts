import type {MeshModule} from '../../common/meshModule';
import type {Manner} from '../../platform/meshStack/types';
import {sleepMs} from '../../utils/timing';
import {lightStringOpcodes} from '../opcodes';
import {writeFields} from '../packets/fields';
import {displaySettings} from '../packets/lightString';
import type {Core, SigDriver} from './core';

type Histogram = Parameters<NonNullable<MeshModule['setAudioFrequencyHistogram']>>[0];
type Switch = Parameters<NonNullable<MeshModule['onOffAudioFrequencyHistogram']>>[0];

/** A string that still draws a sound frame would miss another effect: frames pause until it is through. */
export async function holdCadence(driver: SigDriver): Promise<void> {
  driver.allowSceneCadence = false;
  await sleepMs(driver.DELAY_MS_COMMAND);
  driver.isSceneCadenceBusy = false;
}

/** Light strings that follow the sound around the phone. Frames that come at a bad time are dropped. */
export function cadence({driver}: Core) {
  const display = (
    meshAddress = driver.defaultAllGroupAddress,
    valueArray: number[],
    immediate?: boolean,
    manner?: Manner,
  ) =>
    driver.sendCommand({
      opcode: lightStringOpcodes.VD_LIGHT_DISPLAY_SET,
      meshAddress,
      valueArray,
      immediate,
      ...manner,
    });

  return {
    setAudioFrequencyHistogram({
      meshAddress,
      loudness = 0,
      value: heights = [10, 90, 40, 90, 10, 0, 0, 1],
      immediate,
    }: Histogram): void {
      if (!driver.allowSceneCadence) return;
      driver.isSceneCadenceBusy = true;
      const frame = writeFields(displaySettings.histogram, {loudness: driver.gamma[loudness], heights});
      // The next frame comes sooner than this one could be repeated.
      display(meshAddress, frame, immediate, {topic: 'sound', isOnce: true});
    },

    async onOffAudioFrequencyHistogram({meshAddress, value: on = 0, immediate}: Switch): Promise<void> {
      if (driver.isSceneCadenceBusy) await holdCadence(driver);
      display(meshAddress, writeFields(displaySettings.histogramMode, {on}), immediate);
      driver.allowSceneCadence = true;
    },
  };
}
