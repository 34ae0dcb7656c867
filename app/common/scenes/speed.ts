import type {EffectScene} from '../effectRecords';
import {compareFwVer} from '../firmwareVersions';
import {fwVersionPreferred} from '../models';
import {oldFirmwareDelay} from './oldFirmwareDelays';
import {defaultSpeed} from './params';
import {linearSpeedDelayTable, nonlinearSpeedDelayTable} from './stepDelays';

// The user sets a speed of 1..10, in half steps on the nonlinear scale. The lamp wants a delay.

/** step delay of a speed that no curve has */
export const DEFAULT_SCENE_DELAY_MS = 190;
export const defaultMsPerRound = 1000;
/** assumed of a string that does not tell its number */
export const defaultBulbsNumber = 200;
export const bulbsDetectDefaultBulbAddrHack = 1;

const DEFAULT_SCENE = 11;
/** stands in for effects without a curve of their own */
const SCENE_WITH_CURVE = 1;

interface Speed {
  speed?: number;
  sceneId?: number;
  /** 1 for the nonlinear scale */
  nonlinearEffectSpeed?: number;
}

export const isSpeedAsDelay1ByteMs = ({fwVersion}: {fwVersion?: string}): boolean =>
  !fwVersion || fwVersion === '0' || compareFwVer(fwVersion, fwVersionPreferred) >= 0;

export function speed2delayMs({
  speed = defaultSpeed,
  sceneId = DEFAULT_SCENE,
  nonlinearEffectSpeed = 0,
}: Speed): number {
  const table = nonlinearEffectSpeed === 1 ? nonlinearSpeedDelayTable : linearSpeedDelayTable;
  return (table[sceneId] ?? table[SCENE_WITH_CURVE])?.[speed] ?? DEFAULT_SCENE_DELAY_MS;
}

/** Tens of milliseconds, or 240 and the milliseconds when there are fewer than 10. */
export function speed2delay1ByteMs(speed: Speed): number {
  const ms = speed2delayMs(speed);
  return ms < 10 ? 240 + ms : Math.trunc(ms / 10);
}

/** The delay as the firmware of the string takes it. */
export function speed2delay({
  speed = defaultSpeed,
  bulbsNumber = defaultBulbsNumber,
  sceneId = DEFAULT_SCENE,
  nonlinearEffectSpeed = 0,
  fwVersion,
}: Speed & {bulbsNumber?: number; fwVersion?: string}): number {
  return isSpeedAsDelay1ByteMs({fwVersion})
    ? speed2delay1ByteMs({speed, sceneId, nonlinearEffectSpeed})
    : oldFirmwareDelay(sceneId, speed, bulbsNumber, nonlinearEffectSpeed === 1);
}

/** An effect's speed is always a delay. */
export const isSpeedMeansFps = (_scene: EffectScene) => false;

/** Frames a second of the linear speeds 1..10. */
export const fpsSteps4LinearEffectSpeed = [1, 2, 5, 7, 9, 10, 11, 14, 17, 20];
export const fpsSteps4NonlinearEffectSpeed = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 14, 17, 20, 25, 33, 50];

const nonlinearSpeeds = [1, 1.5, 2, 3, 3.5, 4, 4.5, 5, 5.5, 6, 6.5, 7, 7.5, 8, 8.5, 9, 9.5, 10];
/** Place of a nonlinear speed among the frame rates. */
export const nonlinearEffectSpeed2index: Readonly<Record<number, number | undefined>> = Object.fromEntries(
  nonlinearSpeeds.map((speed, index) => [speed, index]),
);

/** For a rate that is no step: nothing on the nonlinear scale, 0 on the linear one. */
export function fps2Speed({
  fps = 10,
  nonlinearEffectSpeed,
}: {
  fps?: number;
  nonlinearEffectSpeed?: number;
}): number | undefined {
  return nonlinearEffectSpeed === 1
    ? nonlinearSpeeds[fpsSteps4NonlinearEffectSpeed.indexOf(fps)]
    : fpsSteps4LinearEffectSpeed.indexOf(fps) + 1;
}

export const speed2FpsController = ({
  speed = defaultSpeed,
  nonlinearEffectSpeed,
}: {
  speed?: number;
  nonlinearEffectSpeed?: number;
}) =>
  nonlinearEffectSpeed === 1
    ? {steps: fpsSteps4NonlinearEffectSpeed, stepsDefaultIndex: nonlinearEffectSpeed2index[speed]}
    : {steps: fpsSteps4LinearEffectSpeed, stepsDefaultIndex: speed - 1};

/** The speed of the selected item, where the effect has items. */
export function getSpeedFromScene({param, subScenes, subSelected}: EffectScene): number | undefined {
  return (subScenes?.find(({sceneId}) => sceneId === subSelected) ?? {param}).param.speed;
}
