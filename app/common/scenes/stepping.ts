/*
 * Works out where one step leads and returns a deep copy of that effect, with the `param` of the
 * chosen item, leaving the caller's list as it was.
 */
import {config} from '../../configs/config';
import type {EffectScene} from '../effectRecords';

interface SceneStep {
  scene: EffectScene;
  /** absent when the item did not change */
  subSelected?: number;
  isChangeSub: boolean;
  subIndex?: number;
  isChangeScene: boolean;
  index: number;
}

/** Steps through the items of an effect and from its last one to the next effect; backwards likewise. */
export function getNextOrPrevScene({
  scenes,
  sceneId,
  isPrev,
}: {
  /**
   * Must not be empty, as there would be no effect to land on.
   */
  scenes: readonly EffectScene[];
  sceneId: number;
  isPrev?: boolean;
}): SceneStep {
  const {stepsItems} = config.strings;
  // An unknown number gives -1, from which a step forward reaches the first effect and a step back
  // the last.
  let index = scenes.findIndex((scene) => scene.sceneId === sceneId);
  const {subScenes = [], subSelected} = scenes[index] ?? {};
  let subIndex: number | undefined;
  if (stepsItems && subScenes.length) {
    subIndex = Math.max(
      0,
      subScenes.findIndex((item) => item.sceneId === subSelected),
    );
  }

  const isChangeScene = subIndex === undefined || (isPrev ? subIndex === 0 : subIndex === subScenes.length - 1);
  let isChangeSub = !isChangeScene;
  if (subIndex !== undefined && isChangeSub) subIndex += isPrev ? -1 : 1;
  if (isChangeScene) {
    index = isPrev ? (index > 0 ? index : scenes.length) - 1 : (index + 1) % scenes.length;
    const items = scenes[index].subScenes;
    // Forward, a list of items is entered even when `stepsItems` is off; backward, only when it is
    // on and the list has items.
    isChangeSub = isPrev ? stepsItems && !!items?.length : !!items;
    if (isChangeSub) subIndex = isPrev && items ? items.length - 1 : 0;
  }

  const scene = structuredClone(scenes[index]);
  if (!isChangeSub) return {scene, isChangeSub, subIndex, isChangeScene, index};
  const item = scene.subScenes?.[subIndex ?? 0];
  scene.subSelected = item?.sceneId ?? 0;
  if (item) scene.param = structuredClone(item.param);
  return {scene, subSelected: scene.subSelected, isChangeSub, subIndex, isChangeScene, index};
}
