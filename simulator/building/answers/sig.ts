/*
 * Answers the standard mesh messages about switching, levels, colour, scenes and firmware.
 * `sigStates` pairs each status opcode with its layout, and `readings` fills that layout from the
 * device. `tell` joins the two into the answer to a question, while `set` reads a request, changes
 * the device and then uses `tell` if a status is wanted. Since the status is read after the
 * change, it shows the new state. Questions are answered by any kind of device, but changes are
 * taken by lights only.
 */
import {meshOpcodes} from '../../../app/mesh/opcodes';
import {type Layout, readFields, u8, u16, type Values, writeFields} from '../../../app/mesh/packets/fields';
import {hsv2Rgb} from '../../../app/utils/colors';
import {type Device, kindOf, levelOf, setLevels} from '../device';
import type {Answer} from './reply';

/** Levels and temperatures take 16 bits on the air. */
const FULL = 0xffff;
/**
 * 50 % gives 32767.5, rounded to 32768, and `toPercent` leads back to 50. Whole percents survive
 * the round trip, but words need not: 327 becomes 0 % and 328 becomes 1 %.
 */
export const toWord = (percent: number) => Math.round((percent * FULL) / 100);
export const toPercent = (word: number) => Math.round((word * 100) / FULL);

export const sigStates = {
  onOff: {opcode: meshOpcodes.G_ONOFF_STATUS, layout: {onOff: u8}},
  level: {opcode: meshOpcodes.G_LEVEL_STATUS, layout: {level: u16}},
  lightness: {opcode: meshOpcodes.LIGHTNESS_STATUS, layout: {lightness: u16}},
  ctl: {opcode: meshOpcodes.LIGHT_CTL_STATUS, layout: {lightness: u16, temperature: u16}},
  temperature: {opcode: meshOpcodes.LIGHT_CTL_TEMP_STATUS, layout: {temperature: u16}},
  color: {opcode: meshOpcodes.LIGHT_HSL_STATUS, layout: {lightness: u16, hue: u16, saturation: u16}},
  /** first index, number of entries, then the version's two characters */
  firmware: {
    opcode: meshOpcodes.FIRMWARE_UPDATE_INFORMATION_STATUS,
    layout: {first: u8, count: u8, version0: u8, version1: u8},
  },
} satisfies Record<string, {opcode: number; layout: Layout}>;

const readings: {[S in keyof typeof sigStates]: (device: Device) => Values<(typeof sigStates)[S]['layout']>} = {
  onOff: ({isOn}) => ({onOff: Number(isOn)}),
  // `levelOf` gives 0 while the device is off or without power, so the status then says 0 though
  // the levels are kept.
  level: (device) => ({level: toWord(levelOf(device))}),
  lightness: (device) => ({lightness: toWord(levelOf(device))}),
  ctl: (device) => ({lightness: toWord(levelOf(device)), temperature: toWord(device.colorTemp ?? 100)}),
  temperature: ({colorTemp = 100}) => ({temperature: toWord(colorTemp)}),
  color: ({color: [hue, saturation, lightness] = [0, 0, FULL]}) => ({hue, saturation, lightness}),
  firmware: ({version}) => ({first: 0, count: 1, version0: version.charCodeAt(0), version1: version.charCodeAt(1)}),
};

const tell =
  (state: keyof typeof sigStates): Answer =>
  (device) => ({
    opcode: sigStates[state].opcode,
    params: writeFields(sigStates[state].layout as Layout, readings[state](device)),
  });

/**
 * Whatever is not a sensor or a gateway counts, light strings and flex modules included.
 */
const isLight = (device: Device) => !['sensor', 'gateway'].includes(kindOf(device));

/** Only lights obey; an answer follows where one is asked for. */
function set<L extends Layout>(
  layout: L,
  state: keyof typeof sigStates | undefined,
  change: (device: Device, values: Values<L>) => void,
): Answer {
  return (device, params, context) => {
    if (!isLight(device)) return undefined;
    // A refusal shows in the status alone, which goes out as usual with the old values.
    if (!context.isRefused) change(device, readFields(layout, params));
    return state && tell(state)(device, params, context);
  };
}

/** Keeps the ratio of the channels. */
function dim(device: Device, percent: number) {
  // Levels [100, 50] at 40 % become [40, 20]. The floor of 1 avoids dividing by 0 when all
  // channels are at 0. At 0 % all results are 0, which `setLevels` takes as switching off while it
  // keeps the old levels, so the ratio is still there afterwards.
  const highest = Math.max(1, ...device.levels);
  setLevels(
    device,
    device.levels.map((level) => Math.round((level * percent) / highest)),
  );
}

const switchTo = (device: Device, {onOff}: {onOff: number}) => {
  device.isOn = onOff === 1;
};
const {
  G_ONOFF_GET,
  G_ONOFF_SET,
  G_ONOFF_SET_NOACK,
  G_LEVEL_GET,
  G_LEVEL_SET,
  G_LEVEL_SET_NOACK,
  LIGHTNESS_GET,
  LIGHTNESS_SET,
  LIGHT_CTL_GET,
  LIGHT_CTL_TEMP_GET,
  LIGHT_CTL_TEMP_SET,
  LIGHT_HSL_GET,
  LIGHT_HSL_SET,
  SCENE_RECALL,
  FIRMWARE_UPDATE_INFORMATION_GET,
} = meshOpcodes;

export const sigAnswers: Record<number, Answer> = {
  [G_ONOFF_GET]: tell('onOff'),
  [G_ONOFF_SET]: set({onOff: u8}, 'onOff', switchTo),
  [G_ONOFF_SET_NOACK]: set({onOff: u8}, undefined, switchTo),
  [G_LEVEL_GET]: tell('level'),
  [G_LEVEL_SET]: set({level: u16}, 'level', (device, {level}) => dim(device, toPercent(level))),
  [G_LEVEL_SET_NOACK]: set({level: u16}, undefined, (device, {level}) => dim(device, toPercent(level))),
  [LIGHTNESS_GET]: tell('lightness'),
  [LIGHTNESS_SET]: set({level: u16}, 'lightness', (device, {level}) => dim(device, toPercent(level))),
  [LIGHT_CTL_GET]: tell('ctl'),
  [LIGHT_CTL_TEMP_GET]: tell('temperature'),
  [LIGHT_CTL_TEMP_SET]: set({temperature: u16}, 'temperature', (device, {temperature}) => {
    device.colorTemp = toPercent(temperature);
  }),
  [LIGHT_HSL_GET]: tell('color'),
  [LIGHT_HSL_SET]: set(sigStates.color.layout, 'color', (device, {hue, saturation, lightness}) => {
    // Kept as the words that came, so the status repeats them without rounding.
    device.color = [hue, saturation, lightness];
    device.isOn = lightness > 0;
    // As its effect of one colour.
    const rgb = hsv2Rgb((hue * 360) / FULL, saturation / FULL, lightness / FULL);
    if (device.string) Object.assign(device.string, {scene: 0, effect: [1, 0, ...rgb], edited: undefined});
  }),
  [SCENE_RECALL]: set({scene: u8}, undefined, (device, {scene}) => {
    // Only the number changes; speed and effect bytes stay from before.
    if (device.string) device.string.scene = scene;
    device.isOn = true;
  }),
  [FIRMWARE_UPDATE_INFORMATION_GET]: tell('firmware'),
};
