// What playing an effect and editing it have in common: how the effect becomes a command for the driver.

import type {EffectScene, EffectSceneParam, EffectSubScene} from '../common/effectRecords';
import type {SceneCommand} from '../common/sceneCommand';
import {datasAction} from '../common/scenes/codes';
import {colorIdsRBY} from '../common/scenes/colors';
import {flagPalettes} from '../common/scenes/flagPalettes';
import {sceneIdBulbsDetect, sceneIdComboScene, sceneIdDatas} from '../common/scenes/ids';
import {defaultBulbsNumber, speed2delay} from '../common/scenes/speed';
import {colorsThemes} from '../common/scenes/themes';
import {brightnessOf, colorToRgb, rgbToColor, wholeHsv, withBrightness} from '../utils/colors';
import {w2Rgb} from '../utils/colorTemperature';
import {pictureFileOf} from './fileKinds';
import type {Fashion, PreferredTarget, Selection} from './targets';

export interface EffectOptions extends Selection {
  scenes: readonly EffectScene[];
  sceneId?: number;
  /** item of the effect; the chosen one where absent */
  subSelected?: number;
  /** what a file command does, and with which kind of file */
  bigDataAction?: number;
  bigDataType?: number;
  bigDataLostRetry?: boolean;
  /** name and version of the file, where they are not those of the item */
  fwText?: string;
  fwFileVersion?: number;
  subSceneMode?: string;
  subSceneModeOpt?: string;
  subSceneRotateAngle?: string;
  subSceneDisplayRange?: string;
  subSceneImageResizeMode?: string;
  /** of the picker; yellow where absent */
  colorHsv?: {h: number; s: number; v: number};
  needPostProcessColor?: boolean;
  /** 1 for the nonlinear scale */
  nonlinearEffectSpeed?: number;
  parVer?: number;
  nodeFashion?: Fashion;
  /** One of the strings is to report what is shown. */
  commandSceneSyncMeshAddress?: boolean;
}

/** bytes of a file that go into one message */
export const MAX_DATA = 200;

/** A command before it has an address. */
export type EffectCommand = Omit<SceneCommand, 'meshAddress'>;

const BLACK = '#000000';
const yellow = {h: 60, s: 1, v: 1};
const withFiles = [sceneIdComboScene, sceneIdBulbsDetect];

/** Everything but colours, speed and address. */
export function baseCommand(
  {sceneId, ms}: Pick<EffectScene, 'sceneId' | 'ms'>,
  item: EffectSubScene | undefined,
  {type, particular}: PreferredTarget,
  options: EffectOptions,
): EffectCommand {
  const {bigDataAction = datasAction.show, bigDataType = 0, bigDataLostRetry = false, fwText, fwFileVersion} = options;
  const picture = item && pictureFileOf(sceneId, item);
  const isFile = picture || (withFiles.includes(sceneId) && bigDataAction !== datasAction.show);
  return {
    scene: isFile ? sceneIdDatas : sceneId,
    text: fwText || (isFile ? (picture?.name ?? '') : item?.name),
    fileVersion: fwFileVersion ?? item?.param.fileVersion,
    bigDataAction,
    bigDataType: picture?.fileType ?? bigDataType,
    bigDataLostRetry,
    ...wholeHsv(options.colorHsv ?? yellow),
    colorIds: [1, 2, 3, 4, 5],
    needPostProcessColor: options.needPostProcessColor ?? true,
    ms,
    type: type as number | undefined,
    productCategory: particular?.t,
    parVer: options.parVer,
  };
}

/** An item whose picture is gone shows nothing. */
export function blankWithoutFile(command: EffectCommand): EffectCommand {
  const isBlank = command.scene === sceneIdDatas && command.text === '' && command.bigDataAction === datasAction.show;
  return isBlank ? {...command, scene: 0, color: BLACK, reserve: undefined} : command;
}

export const delayOf = (
  speed: number | undefined,
  sceneId: number,
  {particular, fwVersion}: PreferredTarget,
  {nonlinearEffectSpeed}: EffectOptions,
) => speed2delay({speed, bulbsNumber: particular?.l ?? defaultBulbsNumber, sceneId, nonlinearEffectSpeed, fwVersion});

export const colorOfId = (colorId: number): string | undefined =>
  colorIdsRBY[colorId] && rgbToColor([...colorIdsRBY[colorId]]);

/** Strings with a white light take white as its level, and a grey beside it that is the darker the more it shines. */
export const painted = (color: string | undefined, white: number | undefined, fashion: Fashion | undefined) =>
  white && fashion === 'coolWarm' ? {color: w2Rgb({w: white}), white} : {color, white: undefined};

/** A set of colours; `whites` have the same order. */
export function paintedSet(
  colors: readonly string[],
  whites: readonly number[] | undefined,
  fashion: Fashion | undefined,
): Pick<EffectCommand, 'colors' | 'colorsLength' | 'reserves'> {
  return {
    colors: colors.map((color, i) => painted(color, whites?.[i], fashion).color ?? color),
    colorsLength: colors.length,
    ...(fashion === 'coolWarm' && whites && {reserves: [...whites]}),
  };
}

export const usesPalette = ({use}: EffectSceneParam) => use === 'themes' || use === 'flags';

/** The colours of the theme or flag, as bright as the effect's own; nothing for a name that is not known. */
export function paletteOf({use, theme, flag, colorsList}: EffectSceneParam): string[] | undefined {
  const palettes: readonly {name: string; colors: readonly string[]}[] = use === 'flags' ? flagPalettes : colorsThemes;
  const wanted = use === 'flags' ? flag : theme;
  const brightness = brightnessOf(colorToRgb(colorsList?.[0]?.[0] ?? '#ffffff'));
  return palettes
    .find(({name}) => name === wanted)
    ?.colors.map((color) => {
      const rgb = colorToRgb(color);
      return rgbToColor(withBrightness(rgb, brightnessOf(rgb) * brightness));
    });
}
