// The files that light strings play, and where the phone keeps them.

import type {EffectScene, EffectSubScene} from '../common/effectRecords';
import {datasDataType} from '../common/scenes/codes';
import {
  sceneIdBulbsDetect,
  sceneIdComboScene,
  sceneIdEmbededRealGifs,
  sceneIdEmbededSlideBmps,
  sceneIdSubtitle,
} from '../common/scenes/ids';
import {isImageEditable} from '../common/scenes/reset';
import {config} from '../configs/config';
import {files} from '../platform/files';

interface FileKind {
  fileType: number;
  /** effect that plays it */
  sceneId: number;
  folder(): string;
  /** what the string calls the picture of an item */
  nameOfItem?(subSceneId: number): string;
}

const {documents, pictures} = files.folders;
const {gif, bmp, bulbsShapeV1, bulbsShapeV2, scenesParData} = datasDataType;
const TEXT = 'txt';

const gifs: FileKind = {
  fileType: gif,
  sceneId: sceneIdEmbededRealGifs,
  folder: () => `${pictures}/gifs`,
  nameOfItem: (id) => `${id}.gif`,
};
const texts: FileKind = {
  fileType: bmp,
  sceneId: sceneIdSubtitle,
  folder: () => `${documents}/giftext`,
  nameOfItem: (id) => `${TEXT}${id}.bmp`,
};
const slides: FileKind = {
  fileType: bmp,
  sceneId: sceneIdEmbededSlideBmps,
  folder: () => `${pictures}/bmps`,
  nameOfItem: (id) => `${id}.bmp`,
};
const shape = (fileType: number): FileKind => ({
  fileType,
  sceneId: sceneIdBulbsDetect,
  folder: () => `${documents}/bulbsShape`,
});
const sceneList: FileKind = {
  fileType: scenesParData,
  sceneId: sceneIdComboScene,
  folder: () => `${documents}/scenesParData`,
};
const kinds = [gifs, texts, slides, shape(bulbsShapeV1), shape(bulbsShapeV2), sceneList];

/** Files that belong to no item of an effect; the string calls them as the phone does. */
export const isWithoutItem = (fileType: number) => kinds.some((kind) => kind.fileType === fileType && !kind.nameOfItem);

export function getSceneIdByFileType({fileName, fileType}: {fileName: string; fileType: number}): number {
  if (fileType === bmp) return (fileName.startsWith(TEXT) ? texts : slides).sceneId;
  return (kinds.find((kind) => kind.fileType === fileType) ?? gifs).sceneId;
}

export function getDirectoryPath({fileType, sceneIdSelected}: {fileType: number; sceneIdSelected?: number}): string {
  if (fileType === bmp) return (sceneIdSelected === slides.sceneId ? slides : texts).folder();
  return kinds.find((kind) => kind.fileType === fileType)?.folder() ?? pictures;
}

/** How a message names the picture of an item; nothing for effects whose items are no files. */
export function pictureFileOf(sceneId: number, item: EffectSubScene): {fileType: number; name: string} | undefined {
  const kind = kinds.find((each) => each.sceneId === sceneId);
  if (!kind?.nameOfItem || (kind === texts && config.isAsciiSceneSubtitle)) return undefined;
  const isFile = kind === texts || isImageEditable(item.name);
  return {fileType: kind.fileType, name: isFile ? kind.nameOfItem(item.sceneId) : item.name};
}

/** The item whose picture a string calls so. */
export function getSubSceneByFwFileName({
  fileName,
  scene,
}: {
  fileName: string;
  fileType?: number;
  scene?: EffectScene;
}): EffectSubScene | undefined {
  const [stem] = fileName.replace(/^txt/, '').split('.');
  const id = Number.parseInt(stem, 10);
  return scene?.subScenes?.find(({sceneId}) => sceneId === id);
}

/** Nothing when the phone has another version of the picture by now. */
export function getFileNameOnPhone({
  fileName,
  fileType,
  fileVersion,
  scene,
  subScene,
}: {
  fileName: string;
  fileType: number;
  fileVersion: number;
  scene?: EffectScene;
  subScene?: EffectSubScene;
}): string | undefined {
  if (!subScene || subScene.param.fileVersion !== fileVersion || ![gif, bmp].includes(fileType as 1)) return undefined;
  return fileType === bmp && scene?.sceneId === texts.sceneId ? fileName : subScene.name;
}

const MAX_VERSION = 255;

/** Versions run from 1 to 255 and begin again. */
export function genNextFileVersion({oldVersion}: {oldVersion?: unknown}): number {
  const next = typeof oldVersion === 'number' ? oldVersion + 1 : 1;
  return next > 0 && next <= MAX_VERSION ? Math.trunc(next) : 1;
}
