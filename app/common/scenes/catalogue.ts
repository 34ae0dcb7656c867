import type {EffectScene, EffectSceneParam, EffectSubScene} from '../effectRecords';
import {defaultWhites, rainbowColors} from './colors';
import {gif9, ringsBmp} from './firstPictures';
import {
  embededRealGifsIdBase,
  embededSlideBmpsIdBase,
  sceneIdBulbsDetect,
  sceneIdComboScene,
  sceneIdData,
  sceneIdEmbededRealGifs,
  sceneIdEmbededSlideBmps,
  sceneIdRevolvingSkirt,
  sceneIdRevolvingSkirt1,
  sceneIdSubtitle,
} from './ids';

export const defaultSpeed = 6;

// What an effect's `param` holds decides what the user can set. The lamp wants a fixed set for each effect number: one
// colour, a colour on a background, or a list of colours.

const speed = () => ({speed: defaultSpeed, speedMin: 1, speedMax: 10});

const color = () => ({colorList: [...rainbowColors], colorListId: 2, wList: [...defaultWhites]});

/** One colour. Where the lamp takes colours of its own, this one carries the brightness. */
export const oneColor = (): EffectSceneParam => ({...color(), ...speed()});

const onBackground = (): EffectSceneParam => ({
  ...oneColor(),
  colorBgList: ['#000000', ...rainbowColors],
  colorBgListId: 0,
  wBgList: [0, ...defaultWhites],
});

const commonSets = [
  ['#73fc4e', '#ffffff', '#f1a93b'],
  ['#ff0000', '#ffffff', '#79f94a'],
  ['#85f549', '#ff0000', '#f7ff52'],
  ['#ffffff', '#5fb479', '#ff0000'],
  ['#ff0000', '#0500fa', '#f7e859'],
];
const tricolor = ['#0003f3', '#fcf4c6', '#ff0000'];
const icy = ['#d4ebff'];
const bright = ['#ff0000', '#00ff00', '#0000ff', '#ffff00'];

function manyColors(first: string[], source: Pick<EffectSceneParam, 'use' | 'theme' | 'flag'> = {}): EffectSceneParam {
  const colorsList = [first, ...commonSets].map((colors) => [...colors]);
  const wsList = colorsList.map((colors) => colors.map(() => 0));
  return {...speed(), colorsList, colorsListId: 0, wsList, use: 'colors', ...source};
}

export const still = {mode: 'default', modeOpt: 'noPadding'};

const builtIn = (idBase: number, kind: 'gif' | 'bmp', count: number): EffectSubScene[] =>
  Array.from({length: count}, (_, i) => ({
    sceneId: idBase + i,
    name: `${kind}${i + 1}`,
    param: {...oneColor(), ...still},
  }));

const slowGifs = ['gif7', 'gif8', 'gif9'];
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

const effects = {
  normal: [0, oneColor()],
  demo: [39, color()],
  flick: [1, oneColor()],
  flickStep3: [3, oneColor()],
  randomColor: [5, oneColor()],
  fading: [6, oneColor()],
  fadingAdv: [7, manyColors(bright)],
  breatheAdd: [63, manyColors(bright)],
  colorChange1: [8, manyColors(tricolor)],
  colorChange2: [9, manyColors(bright)],
  themeRainbowFixedcolor: [43, manyColors(bright, {use: 'themes', theme: 'RAINBOW'})],
  themeRainbow: [42, onBackground()],
  fallRainbow: [10, oneColor()],
  fallSnake: [11, manyColors(bright)],
  fallAnt: [12, manyColors(tricolor)],
  moonBeyondStars: [13, onBackground()],
  collide: [18, oneColor()],
  littleFire: [19, manyColors(tricolor, {use: 'themes', theme: 'FIREPLACE'})],
  randomBreath: [21, onBackground()],
  waveUp: [22, manyColors(tricolor)],
  wave: [23, manyColors(tricolor)],
  flag: [24, oneColor()],
  heapup: [25, manyColors(bright)],
  verticalWave: [26, onBackground()],
  snake: [27, manyColors(bright)],
  snakeBySnake: [31, manyColors(bright)],
  angryWaves: [28, manyColors(tricolor)],
  fireworks: [29, manyColors(bright)],
  glow: [30, manyColors(tricolor)],
  train: [32, manyColors(bright)],
  runaway: [33, oneColor()],
  sway: [34, onBackground()],
  snow: [35, manyColors(icy)],
  multiColors: [44, manyColors(bright)],
  heartbeat: [36, manyColors(tricolor)],
  yoYo: [38, manyColors(bright)],
  sunrise: [41, manyColors(tricolor, {use: 'themes', theme: 'SUNSET'})],
  equalizer: [40, manyColors(bright)],
  colorRandom: [45, manyColors(bright)],
  spark: [37, oneColor()],
  musicBeat: [49, oneColor()],
  spiralDown: [50, oneColor()],
  spiralLine: [51, manyColors(tricolor)],
  revolvingSkirt: [sceneIdRevolvingSkirt, manyColors(tricolor)],
  revolvingSkirt1: [sceneIdRevolvingSkirt1, manyColors(bright)],
  meteor: [60, manyColors(icy)],
  chrisLight: [62, manyColors(tricolor, {use: 'themes', theme: 'CHRISTMAS'})],
  iceBlink: [61, {...oneColor(), colorListId: 4}],
  d2Subtitle: [sceneIdSubtitle, {...oneColor(), mode: 'moveLeft'}],
  d2Heartbeat: [47, oneColor()],
  'combo scene': [sceneIdComboScene, color()],
  'addr bit index': [sceneIdBulbsDetect, {...manyColors(bright), mode: 'default'}],
  custom: [sceneIdData, {...oneColor(), data: []}],
  slideBmps: [sceneIdEmbededSlideBmps, {...oneColor(), ...still}],
  realGifs: [sceneIdEmbededRealGifs, {...oneColor(), mode: 'default'}],
} satisfies Record<string, [sceneId: number, param: EffectSceneParam]>;

export type EffectName = keyof typeof effects;

/** The items that pictures and texts offer, and the first of them chosen. */
const items: Partial<Record<EffectName, Pick<EffectScene, 'type' | 'subScenes' | 'subSelected'>>> = {
  d2Subtitle: {subScenes: texts(), subSelected: 0},
  slideBmps: {type: '2d', subScenes: embededSlideBmps, subSelected: embededSlideBmpsIdBase},
  realGifs: {type: '2d', subScenes: embededRealGifs, subSelected: embededRealGifsIdBase},
};

/** Every effect, in the order shown. */
export const allEffects: readonly EffectScene[] = (Object.keys(effects) as EffectName[]).map((name) => {
  const [sceneId, param] = effects[name];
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
