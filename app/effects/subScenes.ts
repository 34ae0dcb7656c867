// The items of an effect that the user makes: texts, still pictures and animated ones.

import type {EffectScene, EffectSubScene} from '../common/effectRecords';
import type {NodeParticular} from '../common/records';
import {datasDataType} from '../common/scenes/codes';
import {pixelShapeInitialSize} from '../common/scenes/colors';
import {
  sceneIdEmbededGifs,
  sceneIdEmbededRealGifs,
  sceneIdEmbededSlideBmps,
  sceneIdSubtitle,
  subsceneIdEmbededRealGifsMax,
  subsceneIdEmbededRealGifsMin,
  subsceneIdEmbededSlideBmpsMax,
  subsceneIdEmbededSlideBmpsMin,
  subsceneIdSubtitleMax,
  subsceneIdSubtitleMin,
} from '../common/scenes/ids';
import {oneColor, still} from '../common/scenes/params';
import {embeddedBmpImages, embeddedGifImages, embeddedRealGifImages} from '../common/scenes/pictures';
import {isImageEditable} from '../common/scenes/reset';
import {config} from '../configs/config';
import type {MeshNodeFiles, NodeFile} from '../store/device/runtimeRecords';
import {allocAddress} from '../utils/addresses';
import {getDirectoryPath} from './fileKinds';

interface OldScene {
  oldScene: EffectScene;
}

/**
 * Effects that are not listed here take their numbers from the subtitle range.
 */
const ownIds: Record<number, [min: number, max: number] | undefined> = {
  [sceneIdEmbededSlideBmps]: [subsceneIdEmbededSlideBmpsMin, subsceneIdEmbededSlideBmpsMax],
  [sceneIdEmbededRealGifs]: [subsceneIdEmbededRealGifsMin, subsceneIdEmbededRealGifsMax],
};

/** The lowest free number for an item; -1 when the effect has no more room. */
export function genNewSubSceneId({oldScene}: OldScene): number {
  const [min, max] = ownIds[oldScene.sceneId] ?? [subsceneIdSubtitleMin, subsceneIdSubtitleMax];
  const used = (oldScene.subScenes ?? []).map(({sceneId}) => sceneId);
  return allocAddress(used, min, max);
}

/**
 * Gives the wished name unchanged while it is free, and otherwise appends digits until no item has
 * it.
 */
export function genUniqueSubSceneName({oldScene, newNameTry = 'hello'}: OldScene & {newNameTry?: string}): string {
  const taken = new Set(oldScene.subScenes?.map(({name}) => name));
  if (!taken.has(newNameTry)) return newNameTry;
  let name = `${newNameTry}${genNewSubSceneId({oldScene})}`;
  // Digits pile up instead of being replaced: if "hello3" is taken, "hello30" is tried and then
  // "hello301". The name grows with each round and the taken names are finite, so the loop ends.
  for (let i = 0; taken.has(name); i++) name += i;
  return name;
}

export function genNewSubScene({oldScene, newName}: OldScene & {newName: string}): EffectSubScene {
  const ofEffect: Partial<EffectSubScene['param']> =
    oldScene.sceneId === sceneIdSubtitle
      ? {mode: 'moveLeft', fileVersion: 1}
      : ownIds[oldScene.sceneId]
        ? {fileVersion: 1}
        : {};
  // The fields of the effect come last so that the mode of a subtitle wins over the defaults. The
  // number is -1 when the effect is full, so callers have to check for room before they add the
  // item.
  return {sceneId: genNewSubSceneId({oldScene}), name: newName, param: {...oneColor(), ...still, ...ofEffect}};
}

/** `cache` "web": the file may have changed since it was last shown. */
interface ImageSource {
  uri: string;
  cache?: 'web';
}

type Images = Readonly<Record<string, {source: ImageSource}>>;
/**
 * Only own keys count, so an item called "constructor" does not pick up an inherited member. A
 * name that the table lacks shows the spot picture, which comes from embeddedGifImages for each of
 * the tables.
 */
const builtIn = (images: Images, name: string): ImageSource =>
  (Object.hasOwn(images, name) ? images[name] : embeddedGifImages.spot).source;
const onPhone = (fileType: number, sceneIdSelected: number, name: string): ImageSource => ({
  uri: `${getDirectoryPath({fileType, sceneIdSelected})}/${name}`,
  cache: 'web',
});

/** What the phone shows for an item; nothing for effects without pictures. */
export function subScene2ImageSource({
  sceneIdSelected,
  subScene,
}: {
  sceneIdSelected: number;
  subScene?: Pick<EffectSubScene, 'sceneId' | 'name'>;
}): ImageSource | undefined {
  const name = subScene?.name ?? 'foobar';
  switch (sceneIdSelected) {
    case sceneIdEmbededGifs:
      return builtIn(embeddedGifImages, name);
    case sceneIdSubtitle:
      if (config.isAsciiSceneSubtitle) return undefined;
      // The file is named after the number of the item and not its text: item 3 is shown from
      // txt3.bmp, also after it has been renamed.
      return onPhone(datasDataType.bmp, sceneIdSelected, `txt${subScene?.sceneId ?? 'bar'}.bmp`);
    case sceneIdEmbededSlideBmps:
      // A picture that is carried in the name itself has to be caught before the name is taken for
      // a file or a built-in picture.
      if (name.startsWith('data:image/')) return {uri: name};
      return isImageEditable(name)
        ? onPhone(datasDataType.bmp, sceneIdSelected, name)
        : builtIn(embeddedBmpImages, name);
    case sceneIdEmbededRealGifs:
      if (/^(data:image|https?:\/)\//.test(name)) return {uri: name};
      return isImageEditable(name)
        ? onPhone(datasDataType.gif, sceneIdSelected, name)
        : builtIn(embeddedRealGifImages, name);
    default:
      return undefined;
  }
}

/** Bulbs across and down; sizes that no string has count as unknown. */
export function particular2Wh({
  particular: {x, y} = {},
  defaultWidth = pixelShapeInitialSize.width,
  defaultHeight = pixelShapeInitialSize.height,
}: {
  particular?: NodeParticular;
  defaultWidth?: number;
  defaultHeight?: number;
}): {width: number; height: number} {
  // Both bounds are exclusive: with a maximum of 160, the values 6 to 159 pass, while 5 and 160
  // give the default.
  const between = (value: number, max: number, otherwise: number) => (value > 5 && value < max ? value : otherwise);
  // If either size is missing or 0, both defaults apply. Otherwise each is judged by itself: 200
  // across and 20 down give the default width and a height of 20.
  return x && y
    ? {width: between(x, 160, defaultWidth), height: between(y, 120, defaultHeight)}
    : {width: defaultWidth, height: defaultHeight};
}

/** Whether a string that has told its files lacks this one. */
export function isNeedBurnFile({
  nodesFiles,
  type,
  name,
  version,
}: {
  nodesFiles: readonly MeshNodeFiles[];
  type: string;
  name: string;
  version: number;
}): boolean {
  if (type !== 'bmp' && type !== 'gif') return false;
  // Name and version must both match, so a string that holds version 1 lacks version 2 of the same
  // file.
  const lacksIt = (files: NodeFile[]) => !files.some((file) => file.name === name && file.version === version);
  // An entry without a list for this type is passed over, while an empty list counts as lacking
  // the file. One string that lacks it is enough for true, and without entries the answer is
  // false.
  return nodesFiles.some(({[type]: files}) => Array.isArray(files) && lacksIt(files));
}
