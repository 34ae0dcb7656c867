// Simple control commands as bytes, for products that are driven by opcode numbers.

import {hsv2Rgb} from '../utils/colors';
import {daliCmd} from './daliCommands';

interface Value {
  value: number;
}

export const opdataChangePower = ({value}: Value) => [value];
export const opdataChangeBrightness = ({value}: Value) => [value];
export const opdataChangeScene = ({scene}: {scene: number}) => [scene];
/** Hue in degrees, saturation and value in percent. */
export const opdataChangeColor = ({hue, saturation, value}: Value & {hue: number; saturation: number}) =>
  hsv2Rgb(hue, saturation / 100, value / 100);

// A DALI frame is an address byte and a data byte. Bit 0 of the address tells a command (1) from a level (0).
interface Addressed {
  meshAddress: number;
}
const command = (meshAddress: number, code: number) => [meshAddress * 2 + 1, code];

export const opdataChangePowerDali = ({meshAddress, value}: Addressed & Value) =>
  command(meshAddress, value ? daliCmd.RECALL_MAX_LEVEL : daliCmd.OFF);
export const opdataChangeBrightnessDali = ({meshAddress, value}: Addressed & Value) => [meshAddress * 2, value & 0xff];
export const opdataChangeSceneDali = ({meshAddress, scene}: Addressed & {scene: number}) =>
  command(meshAddress, daliCmd.GO_TO_SCENE0 | (scene & 15));
