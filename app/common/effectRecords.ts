/** Run of bulbs of the custom effect: mode, first bulb, bulb count, colour as 0xRRGGBB. */
export type CustomDataRun = [mode: number, start: number, count: number, color: number];

/** A field is present only where the effect uses it. */
export interface EffectSceneParam {
  speed?: number;
  speedMin?: number;
  speedMax?: number;
  colorList?: string[];
  colorListId?: number;
  wList?: number[];
  colorBgList?: string[];
  colorBgListId?: number;
  wBgList?: number[];
  colorsList?: string[][];
  colorsListId?: number;
  wsList?: number[][];
  use?: 'colors' | 'themes' | 'flags';
  theme?: string;
  flag?: string;
  colorId?: number;
  colorBgId?: number;
  data?: CustomDataRun[];
  mode?: string;
  modeOpt?: string;
  rotateAngle?: string;
  displayRange?: string;
  imageResizeMode?: string;
  fileVersion?: number;
}

export interface EffectSubScene {
  sceneId: number;
  name: string;
  param: EffectSceneParam;
}

/** One effect of a light string. `name` is also the text key of its label. */
export interface EffectScene {
  sceneId: number;
  name: string;
  type?: '2d';
  param: EffectSceneParam;
  subScenes?: EffectSubScene[];
  subSelected?: number;
  /** duration in ms */
  ms?: number;
}
