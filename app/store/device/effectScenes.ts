// Settings of the effect screens of light strings, kept by category.

import type {EffectScene} from '../../common/effectRecords';
import type {DeviceCase, DeviceCases} from './context';
import {changeFirst, patch, pick} from './keep';
import type {DeviceState} from './state';

/**
 * The single fields go to the current category; `msceneIdSelected` and `mscenes` replace the maps
 * of all categories.
 */
export interface SceneChanges
  extends Pick<
    DeviceState,
    | 'bulbsShapeName'
    | 'lightStringType'
    | 'sceneCadenceOn'
    | 'sceneFavoriteOn'
    | 'sceneIdsFavorite'
    | 'sceneIdSelected'
    | 'msceneIdSelected'
    | 'mscenes'
  > {
  scene: EffectScene;
  scenes: EffectScene[];
}

/** Changes of wider reach come later, so that they win over the narrower ones sent with them. */
const saveScene: DeviceCase<'SAVE_SCENE'> = (state, {data: changes}) => {
  const next = patch(state, pick(changes, ['bulbsShapeName', 'lightStringType', 'sceneCadenceOn', 'sceneFavoriteOn']));
  // Read after the patch, so a category sent along already decides where the other settings go.
  const category = next.lightStringType;
  const {sceneIdsFavorite, sceneIdSelected, scene, scenes} = changes;
  let {msceneIdsFavorite, msceneIdSelected, mscenes} = next;

  // An empty list counts and clears the favourites of the category.
  if (sceneIdsFavorite) msceneIdsFavorite = patch(msceneIdsFavorite, {[category]: sceneIdsFavorite});
  // Compared with undefined, so that the id 0 can be selected too.
  if (sceneIdSelected !== undefined) msceneIdSelected = patch(msceneIdSelected, {[category]: sceneIdSelected});
  if (changes.msceneIdSelected) msceneIdSelected = changes.msceneIdSelected;
  if (scene) {
    const list = changeFirst(
      mscenes[category] ?? [],
      ({sceneId}) => sceneId === scene.sceneId,
      // The effect screens go on working on what they have sent.
      (old) => withChanges(old, structuredClone(scene)),
    );
    // One scene never creates a category: where there is no list, the result is dropped.
    if (mscenes[category]) mscenes = patch(mscenes, {[category]: list});
  }
  // The whole list wins over the single scene just written.
  if (scenes) mscenes = patch(mscenes, {[category]: structuredClone(scenes)});
  if (changes.mscenes) mscenes = changes.mscenes;
  return patch(next, {msceneIdsFavorite, msceneIdSelected, mscenes});
};

/**
 * Takes the settings and leaves the rest of the old scene, such as its name. `subScenes` goes with
 * `subSelected` and is ignored without it.
 */
const withChanges = (scene: EffectScene, {param, type, subSelected, subScenes}: EffectScene): EffectScene =>
  patch(scene, {
    param,
    ...(type && {type}),
    ...(subSelected !== undefined && {subSelected, subScenes}),
  });

export const effectSceneCases: DeviceCases = {
  SAVE_SCENE: saveScene,
  SAVE_CONTEXT_IS_3D: (state, {data}) => patch(state, pick(data, ['contextIs3d'])),
  SAVE_SHAPE_IS_2D: (state, {data}) => patch(state, pick(data, ['shapeIs2d'])),
};
