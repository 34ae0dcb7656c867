import {twoWay} from '../twoWay';

// What effect commands and file transfers send for the texts in an effect's `param`. An absent text counts as the first.

export const sceneMode = {
  default: 0,
  moveRight: 1,
  moveRightDown: 2,
  moveDown: 3,
  moveLeftDown: 4,
  moveLeft: 5,
  moveLeftUp: 6,
  moveUp: 7,
  moveRightUp: 8,
} as const;

export const sceneModeOpt = {noPadding: 0, padding: 1} as const;
export const sceneRotateAngle = {'0deg': 0, '90deg': 1, '180deg': 2, '270deg': 3} as const;
export const sceneDisplayRange = {auto: 0, node: 1, cascade: 2} as const;
export const sceneImageResizeMode = {auto: 0, fill: 1, contain: 2, cover: 3, none: 4} as const;

/** What happens to a file on a string. */
export const datasAction = {transfer: 0, save: 1, show: 2, delete: 4, list: 5} as const;

export const datasDataType = twoWay({auto: 0, gif: 1, bmp: 2, bulbsShapeV1: 3, bulbsShapeV2: 4, scenesParData: 5});
