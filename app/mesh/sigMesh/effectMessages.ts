// Effects of light strings as messages. What a message looks like follows from the form of its effect.

import type {CustomDataRun} from '../../common/effectRecords';
import type {SceneCommand} from '../../common/sceneCommand';
import {type EffectForm, effectOf} from '../../common/scenes/effectTable';
import {colorToRgb, hsv2Rgb, numberToRgb, type Rgb} from '../../utils/colors';
import {customRun, effectPackets} from '../packets/effects';
import {writeFields} from '../packets/fields';
import {bigDataScene, bigDataSteps, lightStringPackets as packets} from '../packets/lightString';
import {toBulbColor} from './bulbColors';
import type {SigDriver} from './core';
import {usualParVer} from './lightStringNodes';

export interface EffectMessage {
  /** the scene message where absent */
  opcode?: number;
  params: number[];
  /** `stack` where absent: at once. `queue`: in its turn. `answer`: in its turn, until the string has answered. */
  by?: 'queue' | 'answer';
  /** joins the list of scenes while one is collected */
  isCollected?: boolean;
}

/** What follows the parameters; a field without a value stays out. */
interface Tail {
  /**
   * Written as 3 and four bytes, low byte first: 10100 is 0x2774 and gives 3, 0x74, 0x27, 0, 0.
   */
  ms: number | undefined;
  /**
   * Written as 2, their number and the addresses: [4, 9] gives 2, 2, 4, 9, and an empty list 2, 0.
   * Not set together with ms.
   */
  addresses: number[] | undefined;
}

const defaults = {
  meshAddresses: [] as number[],
  sceneMode: 5,
  sceneModeOpt: 0,
  sceneRotate: 0,
  sceneMirror: 0,
  sceneDisplayRange: 0,
  sceneImageResizeMode: 0,
  fileVersion: 0,
  text: 'text',
  hue: 0,
  saturation: 0,
  value: 0,
  reserve: 0,
  reserveBg: 0,
  reserves: [] as number[],
  colors: [] as string[],
  data: [] as NonNullable<SceneCommand['data']>,
  needPostProcessColor: true,
  speed: -2,
  ms: 10_100,
  bigDataType: 0,
  datasIndex: 0,
  datasCount: 1,
  chunksIndex: 0,
  chunksCount: 1,
  chunk: [] as ArrayLike<number>,
  maxChunkLength: 200,
};

/**
 * Values of undefined are taken out first, as the spread would otherwise put them over the
 * defaults: {speed: undefined} still gets -2, sent as 0xfe.
 */
const withDefaults = (command: SceneCommand) => ({
  ...defaults,
  ...(Object.fromEntries(Object.entries(command).filter(([, value]) => value !== undefined)) as SceneCommand),
});
type Effect = Omit<SceneCommand, keyof typeof defaults> & typeof defaults;

/** `addresses` end the messages that never tell a duration. */
type Builder = (
  effect: Effect,
  paint: ReturnType<typeof painter>,
  tail: Tail,
  addresses: Tail['addresses'],
) => EffectMessage | undefined;

/** Colours as the bulbs take them. */
function painter(driver: SigDriver, effect: Effect) {
  const {needPostProcessColor, hue, saturation, value, scene} = effect;
  // The scene matters for blue: #0000ff goes out as 122 in scene 7 and as 102 in scene 45. Of the
  // functions below only list passes it on.
  const toBulb = (rgb: Rgb, ofScene?: number) => (needPostProcessColor ? toBulbColor(driver, rgb, ofScene) : rgb);
  // A missing white becomes 0, so reserves may be shorter than the colours: [9] for three colours
  // gives 9, 0, 0.
  const light = ([r, g, b]: Rgb, white = 0) => ({white, r, g, b});
  // A colour text wins over hue, saturation and value. Those three are not corrected for the
  // bulbs: hue 240 at full saturation and value goes out as 0, 0, 255.
  const foreground = () =>
    light(
      effect.color
        ? toBulb(colorToRgb(effect.color))
        : hsv2Rgb(hue, saturation / driver.SATURATION_MAX, value / driver.BRIGHTNESS_MAX),
      effect.reserve,
    );
  return {
    foreground,
    background: () => light(toBulb(colorToRgb(effect.colorBg ?? '#000000')), effect.reserveBg),
    /** the foreground alone where nothing is said of a list */
    list: () =>
      effect.colors.length || effect.colorsLength === 0
        ? effect.colors.map((color, index) => light(toBulb(colorToRgb(color), scene), effect.reserves[index]))
        : [foreground()],
    run: (rgb: number) => toBulb(numberToRgb(rgb)),
  };
}

const collected = (params: number[]): EffectMessage => ({params, isCollected: true});

/**
 * The order of the spreads matters. The tail comes last since the effect carries its default ms,
 * which must give way to undefined where no duration is told.
 */
const single: Builder = (effect, {foreground}, tail) =>
  collected(writeFields(effectPackets.colors, {...effect, count: 1, colors: [foreground()], ...tail}));

const twoColors: Builder = (effect, {foreground, background}, tail) =>
  collected(writeFields(effectPackets.colors, {...effect, count: 2, colors: [foreground(), background()], ...tail}));

const listOf =
  (layout: typeof effectPackets.colors | typeof effectPackets.colorsWithMode): Builder =>
  (effect, {list}, tail) => {
    const colors = list();
    // A given colorsLength is told as the count even where the list has another length; without it
    // the list is counted, so a lone foreground gives 1.
    return collected(writeFields(layout, {...effect, count: effect.colorsLength ?? colors.length, colors, ...tail}));
  };

const text =
  (layout: typeof effectPackets.text | typeof effectPackets.slides): Builder =>
  (effect, {foreground}, tail) =>
    collected(writeFields(layout, {...effect, color: foreground(), ...tail}));

/** A message counts the bulbs of a run in one byte. */
const MAX_RUN = 255;
/**
 * 300 bulbs from 10 on become 255 from 10 and 45 from 265. A count of 0 gives no run at all.
 */
const inShortRuns = ([mode, start, count, color]: CustomDataRun): CustomDataRun[] =>
  Array.from({length: Math.ceil(count / MAX_RUN)}, (_, i) => [
    mode,
    start + i * MAX_RUN,
    Math.min(MAX_RUN, count - i * MAX_RUN),
    color,
  ]);

const custom: Builder = ({scene, speed, data, isEditingCustom}, {run}, tail) => {
  // Outside of editing the data is not sent; the string is only told to show the effect that it
  // keeps.
  if (!isEditingCustom) return collected(writeFields(effectPackets.custom, {scene, speed, ...tail}));
  // A start above 255 needs the long form with two bytes: 300 is 0x012c, sent as 0x2c, 1, of which
  // startLow keeps the low byte. The length below counts bytes, not runs, so a long run of 8 and a
  // short one of 7 make 15.
  const items = data
    .flatMap(inShortRuns)
    .flatMap(([mode, start, count, color]) =>
      start > 0xff
        ? writeFields(customRun.long, {mode, startLow: start, startHigh: start >> 8, count, rgb: run(color)})
        : writeFields(customRun.short, {mode, start, count, rgb: run(color)}),
    );
  const {opcode, request} = packets.customEdit;
  return {opcode, params: writeFields(request, {scene, speed, length: items.length, items})};
};

const RETRY = 0x80;

/**
 * Builders by bigDataAction. Action 3 has none, so such a command ends as a standard recall, like
 * a scene without a form.
 */
const bigData: Record<number, Builder> = {
  // Goes through the queue, so that the chunks keep their order and are out before the save that
  // follows them.
  0: (effect, {foreground}) => ({
    by: 'queue',
    params: writeFields(bigDataSteps.transfer, {
      ...effect,
      ...foreground(),
      lostRetry: effect.bigDataLostRetry ? RETRY : 0,
      fileType: effect.bigDataType,
      length: effect.chunk.length,
      chunk: Array.from(effect.chunk),
    }),
  }),
  // Waiting for the answer lets the caller learn by a rejection that no string has confirmed the
  // file.
  1: (
    {bigDataLostRetry, maxChunkLength, bigDataType: fileType, fileVersion, text: name},
    _paint,
    _tail,
    addresses,
  ) => ({
    by: 'answer',
    opcode: packets.saveData.opcode,
    params: writeFields(packets.saveData.request, {
      lostRetry: bigDataLostRetry ? RETRY : 0,
      maxChunkLength,
      fileType,
      fileVersion,
      name,
      addresses,
    }),
  }),
  2: (effect, {foreground}, tail) =>
    collected(
      writeFields(bigDataSteps.show, {
        ...effect,
        ...foreground(),
        fileType: effect.bigDataType,
        name: effect.text,
        ...tail,
      }),
    ),
  4: ({scene, text: name}, _paint, _tail, addresses) => ({
    params: writeFields(bigDataSteps.remove, {scene, name, addresses}),
  }),
  5: ({scene, bigDataType: fileType}, _paint, _tail, addresses) => ({
    params: writeFields(bigDataSteps.list, {scene, flag: 0, fileType, addresses}),
  }),
};

const byForm: Record<EffectForm, Builder> = {
  oneColor: single,
  colors: listOf(effectPackets.colors),
  twoColors,
  text: text(effectPackets.text),
  slides: text(effectPackets.slides),
  colorsWithMode: listOf(effectPackets.colorsWithMode),
  custom,
};

/** Nothing for a scene that only the standard models know. */
export function toEffectMessage(driver: SigDriver, command: SceneCommand): EffectMessage | undefined {
  const effect = withDefaults(command);
  const {parVer = usualParVer(driver)} = command;
  // Collected scenes need a duration, whatever parVer says: parVer 2 with ms 1000 still ends in 3,
  // 0xe8, 3, 0, 0.
  const isTimed = driver.isCreatingSceneParList || parVer === driver.PAR_VER_useDurationInsteadOfAddresses;
  // Worked out apart from isTimed, as the save, remove and list steps take addresses but no
  // duration.
  const addresses = parVer === driver.PAR_VER_useAddressesInsteadOfGroup ? effect.meshAddresses : undefined;
  const tail = isTimed ? {ms: effect.ms, addresses: undefined} : {ms: undefined, addresses};
  const form = effectOf(effect.scene)?.form;
  const builder = effect.scene === bigDataScene ? bigData[effect.bigDataAction ?? -1] : form && byForm[form];
  return builder?.(effect, painter(driver, effect), tail, addresses);
}
