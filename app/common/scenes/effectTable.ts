/*
 * Ties each effect number to the form of its message, the pace of its delays and, for offered
 * effects, the settings a user starts with. The keys of `effects` are the names that the rest of
 * the app uses, and catalogue.ts builds its list of scenes from them in the same order. `unlisted`
 * adds numbers that need a row but no place in that list. Both parts are joined and indexed by
 * number once at load, and effectOf answers from that index.
 */
import {edition} from '../../configs/editions';
import type {TextKey} from '../../i18n';
import type {EffectSceneParam} from '../effectRecords';
import {
  sceneIdBulbsDetect,
  sceneIdComboScene,
  sceneIdData,
  sceneIdDatas,
  sceneIdEmbededGifs,
  sceneIdEmbededRealGifs,
  sceneIdEmbededSlideBmps,
  sceneIdRevolvingSkirt,
  sceneIdRevolvingSkirt1,
  sceneIdSubtitle,
} from './ids';
import {bright, color, icy, manyColors, onBackground, oneColor, still, tricolor} from './params';

/** What the message holds that plays the effect; packets/effects.ts has the layout of each form. */
export type EffectForm = 'oneColor' | 'colors' | 'twoColors' | 'text' | 'slides' | 'colorsWithMode' | 'custom';

/** Effects of the same pace share the delays of speed.ts. Without one the lamp keeps its own. */
export type Pace = 'A' | 'B' | 'C' | 'D' | 'E' | 'F' | 'G' | 'H';

/**
 * One row as the lookup by number sees it. `param` is absent because the rows of `unlisted` have
 * no settings; the `satisfies` clause on `effects` demands it for the offered ones. A caller that
 * needs the settings has to go through `effects` by name.
 */
interface Effect {
  /** the number that the lamp plays */
  scene: number;
  /**
   * Has to agree with what `param` holds: onBackground() goes with 'twoColors', and manyColors()
   * with 'colors' or, for 'addr bit index', 'colorsWithMode'. oneColor() serves 'oneColor' and
   * also the text, slide and custom forms. The row of sceneIdDatas has no form, so a caller must
   * expect undefined even for a number that has a row.
   */
  form: EffectForm | undefined;
  /**
   * The key must be written out even when its value is undefined, so a new row cannot leave the
   * pace out by accident. The subtitle effect takes its pace from the edition, so the same number
   * may run with different delays in another edition.
   */
  pace: Pace | undefined;
}

/** Shown under these names in every language. */
type Untranslated = 'combo scene' | 'addr bit index';

/** Every effect of light strings, in the order shown. `param`: what the user can set, and how it begins. */
export const effects = {
  normal: {scene: 0, form: 'oneColor', pace: 'B', param: oneColor()},
  demo: {scene: 39, form: 'oneColor', pace: undefined, param: color()},
  flick: {scene: 1, form: 'oneColor', pace: 'F', param: oneColor()},
  flickStep3: {scene: 3, form: 'oneColor', pace: 'F', param: oneColor()},
  randomColor: {scene: 5, form: 'oneColor', pace: 'H', param: oneColor()},
  fading: {scene: 6, form: 'oneColor', pace: 'A', param: oneColor()},
  fadingAdv: {scene: 7, form: 'colors', pace: 'A', param: manyColors(bright)},
  breatheAdd: {scene: 63, form: 'colors', pace: 'D', param: manyColors(bright)},
  colorChange1: {scene: 8, form: 'colors', pace: 'E', param: manyColors(tricolor)},
  colorChange2: {scene: 9, form: 'colors', pace: 'E', param: manyColors(bright)},
  themeRainbowFixedcolor: {
    scene: 43,
    form: 'colors',
    pace: 'D',
    param: manyColors(bright, {use: 'themes', theme: 'RAINBOW'}),
  },
  themeRainbow: {scene: 42, form: 'twoColors', pace: 'D', param: onBackground()},
  fallRainbow: {scene: 10, form: 'oneColor', pace: 'B', param: oneColor()},
  fallSnake: {scene: 11, form: 'colors', pace: 'B', param: manyColors(bright)},
  fallAnt: {scene: 12, form: 'colors', pace: 'B', param: manyColors(tricolor)},
  moonBeyondStars: {scene: 13, form: 'twoColors', pace: 'B', param: onBackground()},
  collide: {scene: 18, form: 'oneColor', pace: 'D', param: oneColor()},
  littleFire: {scene: 19, form: 'colors', pace: 'D', param: manyColors(tricolor, {use: 'themes', theme: 'FIREPLACE'})},
  randomBreath: {scene: 21, form: 'twoColors', pace: 'F', param: onBackground()},
  waveUp: {scene: 22, form: 'colors', pace: 'D', param: manyColors(tricolor)},
  wave: {scene: 23, form: 'colors', pace: 'A', param: manyColors(tricolor)},
  flag: {scene: 24, form: 'oneColor', pace: 'B', param: oneColor()},
  heapup: {scene: 25, form: 'colors', pace: 'D', param: manyColors(bright)},
  verticalWave: {scene: 26, form: 'twoColors', pace: 'A', param: onBackground()},
  snake: {scene: 27, form: 'colors', pace: 'D', param: manyColors(bright)},
  snakeBySnake: {scene: 31, form: 'colors', pace: 'D', param: manyColors(bright)},
  angryWaves: {scene: 28, form: 'colors', pace: 'D', param: manyColors(tricolor)},
  fireworks: {scene: 29, form: 'colors', pace: 'A', param: manyColors(bright)},
  glow: {scene: 30, form: 'colors', pace: 'D', param: manyColors(tricolor)},
  train: {scene: 32, form: 'colors', pace: undefined, param: manyColors(bright)},
  runaway: {scene: 33, form: 'oneColor', pace: 'D', param: oneColor()},
  sway: {scene: 34, form: 'twoColors', pace: 'D', param: onBackground()},
  snow: {scene: 35, form: 'colors', pace: 'C', param: manyColors(icy)},
  multiColors: {scene: 44, form: 'colors', pace: 'D', param: manyColors(bright)},
  heartbeat: {scene: 36, form: 'colors', pace: undefined, param: manyColors(tricolor)},
  yoYo: {scene: 38, form: 'colors', pace: 'D', param: manyColors(bright)},
  sunrise: {scene: 41, form: 'colors', pace: 'A', param: manyColors(tricolor, {use: 'themes', theme: 'SUNSET'})},
  equalizer: {scene: 40, form: 'colors', pace: 'D', param: manyColors(bright)},
  colorRandom: {scene: 45, form: 'colors', pace: 'D', param: manyColors(bright)},
  spark: {scene: 37, form: 'oneColor', pace: 'D', param: oneColor()},
  musicBeat: {scene: 49, form: 'oneColor', pace: 'B', param: oneColor()},
  spiralDown: {scene: 50, form: 'oneColor', pace: 'A', param: oneColor()},
  spiralLine: {scene: 51, form: 'colors', pace: 'A', param: manyColors(tricolor)},
  revolvingSkirt: {scene: sceneIdRevolvingSkirt, form: 'colors', pace: 'C', param: manyColors(tricolor)},
  revolvingSkirt1: {scene: sceneIdRevolvingSkirt1, form: 'colors', pace: 'C', param: manyColors(bright)},
  meteor: {scene: 60, form: 'colors', pace: 'A', param: manyColors(icy)},
  chrisLight: {
    scene: 62,
    form: 'colors',
    pace: undefined,
    param: manyColors(tricolor, {use: 'themes', theme: 'CHRISTMAS'}),
  },
  iceBlink: {scene: 61, form: 'oneColor', pace: undefined, param: {...oneColor(), colorListId: 4}},
  d2Subtitle: {
    scene: sceneIdSubtitle,
    form: 'text',
    pace: edition.strings.paceOfSubtitle,
    param: {...oneColor(), mode: 'moveLeft'},
  },
  d2Heartbeat: {scene: 47, form: 'oneColor', pace: 'A', param: oneColor()},
  'combo scene': {scene: sceneIdComboScene, form: 'oneColor', pace: undefined, param: color()},
  'addr bit index': {
    scene: sceneIdBulbsDetect,
    form: 'colorsWithMode',
    pace: undefined,
    param: {...manyColors(bright), mode: 'default'},
  },
  custom: {scene: sceneIdData, form: 'custom', pace: undefined, param: {...oneColor(), data: []}},
  slideBmps: {scene: sceneIdEmbededSlideBmps, form: 'slides', pace: 'G', param: {...oneColor(), ...still}},
  realGifs: {scene: sceneIdEmbededRealGifs, form: 'text', pace: 'G', param: {...oneColor(), mode: 'default'}},
} satisfies {[name in TextKey | Untranslated]?: Effect & {param: EffectSceneParam}};

/**
 * These are exactly the names written above, because `satisfies` checks the table without widening
 * its type. An annotation on `effects` would let in every text key here, and a misspelt name in
 * the `items` of catalogue.ts would then no longer fail to compile.
 */
export type EffectName = keyof typeof effects;

/** Lamps play these too, but no list offers them. */
const unlisted: Effect[] = [
  {scene: 2, form: 'oneColor', pace: undefined},
  {scene: 4, form: 'oneColor', pace: undefined},
  {scene: 14, form: 'oneColor', pace: undefined},
  {scene: 15, form: 'oneColor', pace: undefined},
  {scene: 16, form: 'oneColor', pace: undefined},
  {scene: 17, form: 'oneColor', pace: undefined},
  {scene: 20, form: 'colors', pace: undefined},
  {scene: sceneIdEmbededGifs, form: 'text', pace: undefined},
  {scene: sceneIdDatas, form: undefined, pace: 'G'},
  {scene: 166, form: 'oneColor', pace: undefined},
];

/**
 * Offered effects come last on purpose of the index below: should a number ever stand in both
 * parts, the offered row would win. At present no number appears twice.
 */
export const allRows: readonly Effect[] = [...unlisted, ...Object.values(effects)];
/**
 * A Map keeps the last row for a repeated number. Looking up 46 finds the row of d2Subtitle, 161
 * finds one with a pace but no form, and 48 finds nothing.
 */
const byScene = new Map(allRows.map((effect) => [effect.scene, effect]));

/** Nothing for a number that only the standard models know. */
export const effectOf = (scene: number): Effect | undefined => byScene.get(scene);
