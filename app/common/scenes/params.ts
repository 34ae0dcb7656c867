import type {EffectSceneParam} from '../effectRecords';
import {defaultWhites, rainbowColors} from './colors';

export const defaultSpeed = 6;

// What an effect's `param` holds decides what the user can set. The lamp wants a fixed set for each effect number: one
// colour, a colour on a background, or a list of colours.

const speed = () => ({speed: defaultSpeed, speedMin: 1, speedMax: 10});

export const color = () => ({colorList: [...rainbowColors], colorListId: 2, wList: [...defaultWhites]});

/** One colour. Where the lamp takes colours of its own, this one carries the brightness. */
export const oneColor = (): EffectSceneParam => ({...color(), ...speed()});

export const onBackground = (): EffectSceneParam => ({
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
export const tricolor = ['#0003f3', '#fcf4c6', '#ff0000'];
export const icy = ['#d4ebff'];
export const bright = ['#ff0000', '#00ff00', '#0000ff', '#ffff00'];

export function manyColors(
  first: string[],
  source: Pick<EffectSceneParam, 'use' | 'theme' | 'flag'> = {},
): EffectSceneParam {
  const colorsList = [first, ...commonSets].map((colors) => [...colors]);
  const wsList = colorsList.map((colors) => colors.map(() => 0));
  return {...speed(), colorsList, colorsListId: 0, wsList, use: 'colors', ...source};
}

export const still = {mode: 'default', modeOpt: 'noPadding'};
