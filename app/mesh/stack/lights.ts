// Switching, dimming and colours in the messages of the standard models.

import type {StackDevice} from '../../platform/meshStack/types';
import {MeshSigModel} from '../models';
import {NodeInfo} from '../nodeInfo';
import {meshOpcodes} from '../opcodes';
import {readFields, u8, u16, writeFields} from '../packets/fields';
import {isUnicast} from './longMessages';
import type {Session} from './session';

const FULL = 0xffff;
const SIGNED = 0x8000;
/** kelvin, of lamps that do not tell theirs */
const USUAL_RANGE: Range = [2700, 6500];
const {SIG_MD_LIGHTNESS_S, SIG_MD_LIGHT_CTL_TEMP_S} = MeshSigModel.allList;

type Range = [least: number, most: number];

export const percentOf = (word: number) => Math.round((word * 100) / FULL);
const wordOf = (percent: number) => Math.round((Math.min(100, Math.max(0, percent)) * FULL) / 100);

/** Address of the first element with this model, −1 when the device has none. */
const elementWith = ({nodeInfo}: StackDevice, modelId: number) => NodeInfo.from(nodeInfo).getTargetEleAdr(modelId);

/** The app counts colour temperatures in percent of what a lamp can do, the air in kelvin. */
export function createTemperatures({devices, ask}: Session) {
  const ranges = new Map<number, Range>();
  const rangeOf = (address: number) => ranges.get(address) ?? USUAL_RANGE;

  return {
    toPercent(address: number, kelvin: number): number {
      const [least, most] = rangeOf(address);
      return Math.min(100, Math.max(0, Math.round(((kelvin - least) * 100) / (most - least))));
    },
    async toKelvin(address: number, percent: number): Promise<number> {
      if (isUnicast(address) && !ranges.has(address)) {
        const question = {opcode: meshOpcodes.LIGHT_CTL_TEMP_RANGE_GET, params: []};
        const {params} = await ask({
          ...question,
          to: address,
          answerOpcode: meshOpcodes.LIGHT_CTL_TEMP_RANGE_STATUS,
          isQueued: true,
          isImmediate: true,
          retries: 1,
        }).catch(() => ({params: []}));
        const {status, least, most} = readFields({status: u8, least: u16, most: u16}, params);
        if (params.length && !status && least < most) ranges.set(address, [least, most]);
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
  };
}
export type Temperatures = ReturnType<typeof createTemperatures>;

export function createLights({send, devices}: Session, temperatures: Temperatures, nextTid: () => number) {
  /** A group is dimmed in the way that all know. */
  function hasLightness(address: number): boolean {
    const device = devices.get(address);
    const asked = device ? [device] : [...devices.values()];
    return asked.length > 0 && asked.every((each) => elementWith(each, SIG_MD_LIGHTNESS_S.modelId) >= 0);
  }

  return {
    changePower(address: number, onOff: number): void {
      send(address, meshOpcodes.G_ONOFF_SET, [onOff, nextTid()], {isImmediate: true});
    },
    changeBrightness(address: number, percent: number): void {
      const word = wordOf(percent);
      const [opcode, value] = hasLightness(address)
        ? [meshOpcodes.LIGHTNESS_SET, word]
        : [meshOpcodes.G_LEVEL_SET, (word + SIGNED) & FULL];
      send(address, opcode, writeFields({value: u16, tid: u8}, {value, tid: nextTid()}));
    },
    changeColorTemp(address: number, percent: number): void {
      const tid = nextTid();
      const layout = {kelvin: u16, deltaUv: u16, tid: u8};
      void temperatures.toKelvin(temperatures.elementOf(address), percent).then((kelvin) => {
        send(
          temperatures.elementOf(address),
          meshOpcodes.LIGHT_CTL_TEMP_SET,
          writeFields(layout, {kelvin, deltaUv: 0, tid}),
        );
      });
    },
    changeColor(address: number, hue: number, saturation: number, lightness: number): void {
      const layout = {lightness: u16, hue: u16, saturation: u16, tid: u8};
      send(address, meshOpcodes.LIGHT_HSL_SET, writeFields(layout, {lightness, hue, saturation, tid: nextTid()}));
    },
  };
}
