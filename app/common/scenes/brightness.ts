/*
 * Gives the colours of light string effects a new brightness, from single lists up to whole sets
 * of effects. The list functions build new lists, and the `scaled…` helpers wrap them into partial
 * parameters holding only what an effect has, which are then merged over its `param`.
 * `adjustSceneBrightness` writes into the effect it is given, whereas `changeBrightnessOfScene`
 * and `changeBrightnessOfScenes` work on deep copies and return them. Painted bulbs keep their
 * colours as packed numbers and take a path of their own.
 */
import {config} from '../../configs/config';
import {colorWithBrightness, numberToRgb, rgbToNumber, withBrightness} from '../../utils/colors';
import type {CustomDataRun, EffectScene, EffectSceneParam} from '../effectRecords';
import {lightStringAttr} from './attributes';
import {sceneIdData} from './ids';

// Brightness is a fraction 0..1 that replaces the brightness of every colour.

interface Brightness {
  /**
   * Not clamped here: 1.2 would make a white level of 306.
   */
  brightness: number;
}

/**
 * Compared as text, so a short form such as #000 does not count as black.
 */
const BLACK = '#000000';

const scaledColors = (colors: readonly string[], brightness: number) =>
  colors.map((color) => colorWithBrightness(color, brightness));
/**
 * A level that is not 0 is replaced, not multiplied: at 0.5 both 40 and 255 become 127. A 0 stays
 * 0, so once brightness 0 has been applied, a later call cannot bring the white back. A missing
 * list becomes an empty one.
 */
const scaledWhites = (whites: readonly number[] | undefined, brightness: number) =>
  (whites ?? []).map((white) => (white ? Math.trunc(brightness * 255) : 0));

export const changeBrightnessOfColorList = ({
  colorList,
  wList,
  brightness,
}: Brightness & {colorList: readonly string[]; wList?: readonly number[]}) => ({
  colorList: scaledColors(colorList, brightness),
  wList: scaledWhites(wList, brightness),
});

/** A black first colour means no background and stays black. */
export function changeBrightnessOfColorBgList({
  colorBgList,
  wBgList,
  brightness,
}: Brightness & {colorBgList: readonly string[]; wBgList?: readonly number[]}) {
  const scaled = {colorBgList: scaledColors(colorBgList, brightness), wBgList: scaledWhites(wBgList, brightness)};
  // Asks the list as it came in, since the scaled one may no longer hold black.
  if (colorBgList[0] === BLACK) {
    scaled.colorBgList[0] = BLACK;
    // Where no white levels were given, this turns the empty list into [0].
    scaled.wBgList[0] = 0;
  }
  return scaled;
}

/**
 * A black first colour gets no exception here, unlike in the background list.
 */
export const changeBrightnessOfColorsList = ({
  colorsList,
  wsList,
  brightness,
}: Brightness & {colorsList: readonly (readonly string[])[]; wsList?: readonly (readonly number[])[]}) => ({
  colorsList: colorsList.map((colors) => scaledColors(colors, brightness)),
  wsList: (wsList ?? []).map((whites) => scaledWhites(whites, brightness)),
});

/**
 * Only the colour, the fourth number of a run, changes; it is unpacked to RGB and packed again.
 */
export const changeBrightnessOfCustomData = ({
  data,
  brightness,
}: Brightness & {data: readonly CustomDataRun[]}): CustomDataRun[] =>
  data.map(([mode, start, count, rgb]) => [
    mode,
    start,
    count,
    rgbToNumber(withBrightness(numberToRgb(rgb), brightness)),
  ]);

/**
 * Without a `colorList` nothing is returned, so a `wList` on its own stays as it is.
 */
function scaledForeground({colorList, wList}: EffectSceneParam, brightness: number): Partial<EffectSceneParam> {
  return colorList ? changeBrightnessOfColorList({colorList, wList, brightness}) : {};
}

/** Background and colour sets, where the effect has them. */
function scaledRest(
  {colorBgList, wBgList, colorsList, wsList}: EffectSceneParam,
  brightness: number,
): Partial<EffectSceneParam> {
  // Spreading undefined adds nothing, so the merge creates no fields for lists that the effect
  // lacks.
  return {
    ...(colorBgList && changeBrightnessOfColorBgList({colorBgList, wBgList, brightness})),
    ...(colorsList && changeBrightnessOfColorsList({colorsList, wsList, brightness})),
  };
}

const scaledData = ({data}: EffectSceneParam, brightness: number): Partial<EffectSceneParam> =>
  data ? {data: changeBrightnessOfCustomData({data, brightness})} : {};

/** Changes the effect itself, but neither its items nor painted bulbs. */
export function adjustSceneBrightness({
  inAndOutScene: {param},
  brightness,
}: Brightness & {inAndOutScene: EffectScene}): void {
  Object.assign(param, scaledForeground(param, brightness), scaledRest(param, brightness));
}

/** The effect with the colours of its selected item, scaled. */
export function changeBrightnessOfScene({
  sceneId,
  scenes,
  brightness,
}: Brightness & {sceneId: number; scenes: readonly EffectScene[]}): EffectScene | undefined {
  // An unknown id clones undefined, which gives undefined again and ends at the next line.
  const scene = structuredClone(scenes.find((scene) => scene.sceneId === sceneId));
  if (!scene) return undefined;
  const {param} = scene;
  const item = scene.subScenes?.find((item) => item.sceneId === scene.subSelected);
  if (param.colorList) {
    // The selected item's colours win over the effect's own, which serve only when no item is
    // selected.
    const source = item?.param ?? param;
    Object.assign(param, scaledForeground(source, brightness));
    // Scaled a second time so that effect and item do not share one list.
    if (item) Object.assign(item.param, scaledForeground(source, brightness));
  }
  Object.assign(param, scaledRest(param, brightness), scaledData(param, brightness));
  return scene;
}

/** White, as the strings of this edition take it. */
export const color2LightStringMaxBrightness = ({color = '#ffffff'}: {color?: string} = {}): string =>
  config.strings.dimsWhite ? colorWithBrightness(color, lightStringAttr.linearLightFlex.brightnessMax) : color;

/** `originScenes` are the defaults of the same category: where their first colour is white, it stays white. */
export function changeBrightnessOfScenes({
  scenes,
  originScenes,
  brightness,
}: Brightness & {scenes: readonly EffectScene[]; originScenes: readonly EffectScene[]}): EffectScene[] {
  const white = color2LightStringMaxBrightness();
  // An effect without defaults yields undefined here, which never equals white.
  const firstColors = new Map(originScenes.map(({sceneId, param}) => [sceneId, param.colorList?.[0]]));
  return structuredClone(scenes as EffectScene[]).map((scene) => {
    const {param, sceneId, name} = scene;
    const scaled = scaledForeground(param, brightness);
    // The effects left out here still get their own colours scaled below; they only skip the white
    // rule and the scaling of their items.
    if (scaled.colorList && sceneId !== sceneIdData && name !== 'spark') {
      // The default decides, not the present colour: a first colour changed to red becomes white
      // again.
      if (firstColors.get(sceneId) === white) {
        scaled.colorList[0] = colorWithBrightness('#ffffff', brightness);
        // The white is then made by the colour alone, with no white level beside it.
        if (scaled.wList) scaled.wList[0] = 0;
      }
      for (const item of scene.subScenes ?? []) Object.assign(item.param, scaledForeground(item.param, brightness));
    }
    Object.assign(param, scaled, scaledRest(param, brightness), scaledData(param, brightness));
    return scene;
  });
}

interface ColorAndWhite {
  color: string;
  white: number;
}
/**
 * Any colour but black counts, even red, as long as the white level is exactly 255; at 254 the
 * colour is kept.
 */
export const isDefaultColorWhite = ({color, white}: ColorAndWhite) => color !== BLACK && white === 255;
export const genColorIfDefaultColorWhite = (choice: ColorAndWhite) =>
  isDefaultColorWhite(choice) ? BLACK : choice.color;
