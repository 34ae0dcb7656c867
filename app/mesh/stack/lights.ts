// Switching, dimming and colours in the messages of the standard models.

import type {StackDevice} from '../../platform/meshStack/types';
import {hsv2Rgb} from '../../utils/colors';
import {normalize} from '../../utils/numbers';
import {MeshSigModel} from '../models';
import {NodeInfo} from '../nodeInfo';
import {lightStringOpcodes, meshOpcodes} from '../opcodes';
import {effectPackets} from '../packets/effects';
import {readFields, u8, u16, writeFields} from '../packets/fields';
import {isUnicast} from './network';
import type {Session} from './session';

const FULL = 0xffff;
const SIGNED = 0x8000;
/** degrees */
const HUE_MAX = 360;
/** effect of light strings */
const ONE_COLOR = 0;
const USUAL_SPEED = -2;
/** kelvin, of lamps that do not tell theirs */
const USUAL_RANGE: Range = [2700, 6500];
const {SIG_MD_LIGHTNESS_S, SIG_MD_LIGHT_CTL_S, SIG_MD_LIGHT_CTL_TEMP_S, SIG_MD_LIGHT_HSL_S} = MeshSigModel.allList;

type Range = [least: number, most: number];
/** MAC of a lamp, or its address where the MAC is not known */
type Place = string | number;
/** Meanwhile a lamp that has not told its range takes every command at once. */
const ASK_AGAIN_MS = 60_000;

export const percentOf = (word: number) => Math.round((word * 100) / FULL);
const wordOf = (percent: number) => Math.round((normalize(percent, 0, 100) * FULL) / 100);

const infos = new WeakMap<StackDevice, NodeInfo>();
/** A thousand of them take a while to read. */
function infoOf(device: StackDevice): NodeInfo {
  const info = infos.get(device) ?? NodeInfo.from(device.nodeInfo);
  infos.set(device, info);
  return info;
}
/** Address of the first element with this model, −1 when the device has none. */
const elementWith = (device: StackDevice, modelId: number) => infoOf(device).getTargetEleAdr(modelId);

/** The app counts colour temperatures in percent of what a lamp can do, the air in kelvin. */
export function createTemperatures({devices, ask, after}: Pick<Session, 'devices' | 'ask' | 'after'>) {
  const ranges = new Map<Place, Range>();
  const questions = new Map<Place, Promise<void>>();
  /** The same address is another lamp in another network. */
  const placeOf = (address: number): Place => devices.get(address)?.macAddress || address;
  const rangeOf = (address: number) => ranges.get(placeOf(address)) ?? USUAL_RANGE;

  /** The element that sets the temperature is another one than that which tells its range. */
  async function learn(address: number): Promise<void> {
    const place = placeOf(address);
    const device = devices.get(address);
    const to = device?.nodeInfo.length ? elementWith(device, SIG_MD_LIGHT_CTL_S.modelId) : address;
    if (to < 0) return;
    const question = {opcode: meshOpcodes.LIGHT_CTL_TEMP_RANGE_GET, params: [], isQueued: true, isImmediate: true};
    const answerOpcode = meshOpcodes.LIGHT_CTL_TEMP_RANGE_STATUS;
    const {params} = await ask({...question, to, answerOpcode, retries: 0}).catch(() => ({params: []}));
    const {status, least, most} = readFields({status: u8, least: u16, most: u16}, params);
    const mayAskAgain = () => void questions.delete(place);
    if (params.length && !status && least < most) ranges.set(place, [least, most]);
    else after(ASK_AGAIN_MS, mayAskAgain, mayAskAgain);
  }

  return {
    toPercent(address: number, kelvin: number): number {
      const [least, most] = rangeOf(address);
      return normalize(Math.round(((kelvin - least) * 100) / (most - least)), 0, 100);
    },
    async toKelvin(address: number, percent: number): Promise<number> {
      if (isUnicast(address)) {
        const question = questions.get(placeOf(address)) ?? learn(address);
        questions.set(placeOf(address), question);
        await question;
      }
      const [least, most] = rangeOf(address);
      return Math.round(least + ((most - least) * percent) / 100);
    },
    /** where the temperature of this lamp is set */
    elementOf(address: number): number {
      const device = devices.get(address);
      const element = device ? elementWith(device, SIG_MD_LIGHT_CTL_TEMP_S.modelId) : -1;
      return element < 0 ? address : element;
    },
    /** whose element this is */
    nodeOf(element: number): number {
      if (devices.has(element)) return element;
      const isOwn = ({meshAddress, elementCnt}: StackDevice) =>
        element > meshAddress && element < meshAddress + elementCnt;
      return [...devices.values()].find(isOwn)?.meshAddress ?? element;
    },
  };
}
export type Temperatures = ReturnType<typeof createTemperatures>;

export function createLights(
  {send, devices}: Pick<Session, 'send' | 'devices'>,
  temperatures: Temperatures,
  nextTid: () => number,
) {
  /** The device there, or whoever may be in the group. */
  const devicesAt = (address: number) => {
    const device = devices.get(address);
    return device ? [device] : [...devices.values()];
  };
  /** A group is dimmed in the way that all know. */
  const hasLightness = (address: number) =>
    devices.size > 0 && devicesAt(address).every((each) => elementWith(each, SIG_MD_LIGHTNESS_S.modelId) >= 0);
  const hasColor = (address: number) =>
    devicesAt(address).some((each) => elementWith(each, SIG_MD_LIGHT_HSL_S.modelId) >= 0);

  return {
    changePower(address: number, onOff: number): void {
      send(address, meshOpcodes.G_ONOFF_SET, [onOff, nextTid()], {isImmediate: true});
    },
    changeBrightness(address: number, percent: number): void {
      const word = wordOf(percent);
      const [opcode, value] = hasLightness(address)
        ? [meshOpcodes.LIGHTNESS_SET, word]
        : [meshOpcodes.G_LEVEL_SET, (word + SIGNED) & FULL];
      send(address, opcode, writeFields({value: u16, tid: u8}, {value, tid: nextTid()}), {topic: 'level'});
    },
    changeColorTemp(address: number, percent: number): void {
      const tid = nextTid();
      const layout = {kelvin: u16, deltaUv: u16, tid: u8};
      void temperatures.toKelvin(address, percent).then((kelvin) => {
        const to = temperatures.elementOf(address);
        const params = writeFields(layout, {kelvin, deltaUv: 0, tid});
        send(to, meshOpcodes.LIGHT_CTL_TEMP_SET, params, {topic: 'temperature'});
      });
    },
    changeColor(address: number, hue: number, saturation: number, lightness: number): void {
      if (hasColor(address)) {
        const layout = {lightness: u16, hue: u16, saturation: u16, tid: u8};
        const params = writeFields(layout, {lightness, hue, saturation, tid: nextTid()});
        send(address, meshOpcodes.LIGHT_HSL_SET, params, {topic: 'color'});
        return;
      }
      // Light strings have no colour model, and show a colour as an effect.
      const [r, g, b] = hsv2Rgb((hue * HUE_MAX) / FULL, saturation / FULL, lightness / FULL);
      const effect = {scene: ONE_COLOR, speed: USUAL_SPEED, count: 1, colors: [{white: 0, r, g, b}]};
      send(address, lightStringOpcodes.VD_LIGHT_SCENE_SET, writeFields(effectPackets.colors, effect), {topic: 'color'});
    },
  };
}
