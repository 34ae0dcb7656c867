// A string that serves as a screen plays a list of effects by itself. It keeps the list as a file.

import type {EffectScene} from '../common/effectRecords';
import type {MeshNode} from '../common/records';
import {datasAction, datasDataType} from '../common/scenes/codes';
import {lightStringScenes} from '../common/scenes/defaults';
import {sceneIdComboScene} from '../common/scenes/ids';
import {config} from '../configs/config';
import {files} from '../platform/files';
import {LOG} from '../utils/log';
import {readScene8SendCommandVanilla} from './playScene';
import type {Fashion, Selection} from './targets';
import {saveFile2Node} from './transfer';

interface Screens
  extends Pick<Selection, 'defaultParticular' | 'defaultType' | 'lightStringType' | 'meshModule' | 'groupSelected'> {
  nodeFashion?: Fashion;
}

/** The file for one screen; nothing when the driver cannot make one. */
export function screenScenes2ParData({
  screenScenes,
  nodeSelected,
  ...screen
}: Screens & {screenScenes: readonly EffectScene[]; nodeSelected: MeshNode}): number[] | undefined {
  const driver = screen.meshModule;
  if (!driver?.startCreateScenePar || !driver.stopCreateScenePar) return undefined;
  const {swGroup: isSwGroup, nonlinearEffectSpeed} = config;
  driver.startCreateScenePar();
  // Each effect is in the list when the call returns. Whatever is awaited here would let foreign effects slip in.
  for (const scene of screenScenes) {
    readScene8SendCommandVanilla({
      ...screen,
      sceneId: scene.sceneId,
      scenes: [scene],
      bigDataAction: datasAction.show,
      bigDataType: datasDataType.scenesParData,
      nodeSelected,
      nodesFetched: [nodeSelected],
      nodesOnline: [],
      isSwGroup,
      nonlinearEffectSpeed,
    }).catch((error) => LOG.extend('EFFECTS').warn(`${scene.name} is missing in the list: ${error}`));
  }
  return driver.stopCreateScenePar();
}

/**
 * Writes the lists of all screens into a folder, then burns each to its string. Gives true when every string has its list;
 * the user knows why not.
 */
export async function saveScreensScenes({
  path,
  screensScenes,
  screens,
  toast,
  nodesOnline,
  ...screen
}: Screens & {
  path: string;
  /** the effects of each screen, in the order in which they play */
  screensScenes: readonly (readonly EffectScene[])[];
  /** the strings, in the same order */
  screens: readonly MeshNode[];
  toast(text: string, ms?: number): unknown;
  nodesOnline: Selection['nodesOnline'];
}): Promise<boolean> {
  const burns: {file: string; node: MeshNode; place: number}[] = [];
  await files.makeFolder(path);
  for (const [i, screenScenes] of screensScenes.entries()) {
    if (!screenScenes.length) continue;
    const node = {...screens[i], p: {...screens[i].p, t: 255}};
    const data = screenScenes2ParData({...screen, screenScenes, nodeSelected: node});
    if (!data) throw new Error('The driver cannot make lists of effects.');
    const file = `${path}/screen${i}.spd`;
    await files.write(file, Uint8Array.from(data));
    burns.push({file, node, place: i + 1});
  }
  for (const {file, node, place} of burns) {
    toast(`${place}/${screens.length}`, 5000);
    let told = '';
    const isBurnt = await saveFile2Node({
      ...screen,
      bigDataType: datasDataType.scenesParData,
      file,
      toast: (text) => {
        told = text;
      },
      sceneId: sceneIdComboScene,
      scenes: lightStringScenes,
      nodeSelected: node,
      nodesFetched: [node],
      nodesOnline,
      // The category that the node was given above.
      lightStringType: 'default',
    });
    if (isBurnt) continue;
    toast(told, 1000);
    return false;
  }
  return true;
}
