/*
 * Turns the effect table into the scene records that the app lists, and supplies the built-in
 * pictures and texts that some effects offer as sub-scenes. For each effect, allEffects joins the
 * number and `param` of its table row with any entry in `items`. The records hold the same `param`
 * objects as the table, so code that wants to change one has to copy it first. The temp scenes at
 * the end stand apart from that list and carry a single picture each.
 */
import type {EffectScene, EffectSceneParam, EffectSubScene} from '../effectRecords';
import {rainbowColors} from './colors';
import {type EffectName, effects} from './effectTable';
import {gif9, ringsBmp} from './firstPictures';
import {embededRealGifsIdBase, embededSlideBmpsIdBase, sceneIdEmbededRealGifs, sceneIdEmbededSlideBmps} from './ids';
import {oneColor, still} from './params';

/**
 * Names carry no dot, which is how reset.ts tells built-in pictures from the user's own. It also
 * compares their number with a stored list, so a new `count` makes stored lists out of date.
 */
const builtIn = (idBase: number, kind: 'gif' | 'bmp', count: number): EffectSubScene[] =>
  Array.from({length: count}, (_, i) => ({
    sceneId: idBase + i,
    name: `${kind}${i + 1}`,
    param: {...oneColor(), ...still},
  }));

const slowGifs = ['gif7', 'gif8', 'gif9'];
/**
 * Matching is by name, so gif7 to gif9, numbers 1006 to 1008, start at speed 3 instead of 6 and
 * keep the range of 1 to 10.
 */
export const embededRealGifs = builtIn(embededRealGifsIdBase, 'gif', 11).map((item) =>
  slowGifs.includes(item.name) ? {...item, param: {...item.param, speed: 3}} : item,
);
export const embededSlideBmps = builtIn(embededSlideBmpsIdBase, 'bmp', 10);

export const embededGifs: EffectSubScene[] = ['spot', 'test1'].map((name, sceneId) => ({
  sceneId,
  name,
  param: {...oneColor(), mode: 'default'},
}));

const texts = (): EffectSubScene[] =>
  ['MERRY CHRISTMAS', 'HAPPY NEW YEAR', 'HAPPY BIRTHDAY', 'GOOD MORNING', 'GOOD EVENING'].map((name, sceneId) => ({
    sceneId,
    name,
    param: {...oneColor(), mode: 'moveLeft'},
  }));

/** The items that pictures and texts offer, and the first of them chosen. */
const items: Partial<Record<EffectName, Pick<EffectScene, 'type' | 'subScenes' | 'subSelected'>>> = {
  d2Subtitle: {subScenes: texts(), subSelected: 0},
  slideBmps: {type: '2d', subScenes: embededSlideBmps, subSelected: embededSlideBmpsIdBase},
  realGifs: {type: '2d', subScenes: embededRealGifs, subSelected: embededRealGifsIdBase},
};

/** Every effect, in the order shown. */
export const allEffects: readonly EffectScene[] = (Object.keys(effects) as EffectName[]).map((name) => {
  const {scene: sceneId, param} = effects[name];
  // Spreading the undefined entry of an effect without items adds nothing, so `subScenes` stays
  // absent there.
  return {sceneId, name, param, ...items[name]};
});

/** Shows black. */
export const blankScene: EffectScene = {
  sceneId: 0,
  name: 'normal',
  param: {...oneColor(), colorList: ['#000000', ...rainbowColors.slice(1)], colorListId: 0},
  ms: 10000,
};

const ofOnePicture = (sceneId: number, name: EffectName, picture: string, param: EffectSceneParam): EffectScene => ({
  sceneId,
  name,
  type: '2d',
  param,
  subSelected: 1000,
  subScenes: [{sceneId: 1000, name: picture, param: {...oneColor(), ...still}}],
});

export const tempGifScene = ofOnePicture(sceneIdEmbededRealGifs, 'realGifs', gif9, {
  ...oneColor(),
  mode: 'default',
});
export const tempBmpScene = ofOnePicture(sceneIdEmbededSlideBmps, 'slideBmps', ringsBmp, {...oneColor(), ...still});
