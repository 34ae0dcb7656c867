import {config} from '../../configs/config';
import type {EffectScene, EffectSubScene} from '../effectRecords';
import {embededGifs} from './catalogue';
import {embededRealGifsIdBase, embededSlideBmpsIdBase, sceneIdEmbededRealGifs, sceneIdEmbededSlideBmps} from './ids';

type Scenes = readonly EffectScene[];

const find = (scenes: Scenes, sceneId: number) => scenes.find((scene) => scene.sceneId === sceneId);

/** A picture of the user's own is named by its file, a built-in one by a word. */
export const isImageEditable = (name: string) => name.includes('.');

/** The effect as it was at first; items that the user made stay, with their own colours unless selected. */
export function resetScene({scene, originScenes}: {scene: EffectScene; originScenes: Scenes}): EffectScene {
  const origin = find(originScenes, scene.sceneId);
  if (!origin) return structuredClone(scene);
  const reset = structuredClone(origin);
  if (!origin.subScenes || !scene.subScenes?.length) return reset;
  reset.subScenes = structuredClone(scene.subScenes);
  reset.subSelected = scene.subSelected;
  const selected = reset.subScenes.find(({sceneId}) => sceneId === scene.subSelected);
  if (selected) {
    const originItem = origin.subScenes.find(({sceneId}) => sceneId === selected.sceneId);
    selected.param = structuredClone((originItem ?? origin).param);
  }
  return reset;
}

export function resetScenes({sceneId, scenes, originScenes}: {sceneId: number; scenes: Scenes; originScenes: Scenes}): {
  resetedScenes: EffectScene[];
  resetedScene: EffectScene | undefined;
} {
  const scene = find(scenes, sceneId);
  const resetedScene = scene && resetScene({scene, originScenes});
  const resetedScenes = scenes.map((old) => (resetedScene && old === scene ? resetedScene : structuredClone(old)));
  return {resetedScenes, resetedScene};
}

/** The picture effects, whose built-in items may change between versions of the app. */
const pictureScenes = [
  {id: sceneIdEmbededSlideBmps, idBase: embededSlideBmpsIdBase},
  {id: sceneIdEmbededRealGifs, idBase: embededRealGifsIdBase},
];

const builtIn = (scene: EffectScene) => (scene.subScenes ?? []).filter(({name}) => !isImageEditable(name));
const ownItems = (scene: EffectScene | undefined) => (scene?.subScenes ?? []).filter(({name}) => isImageEditable(name));

function isOutOfDate(stored: Scenes, origins: Scenes): boolean {
  if (stored.length !== origins.length || stored.some(({name}, i) => name !== origins[i].name)) return true;
  return pictureScenes.some(({id}) => {
    const [scene, origin] = [find(stored, id), find(origins, id)];
    return scene && origin && builtIn(scene).length !== (origin.subScenes?.length ?? 0);
  });
}

/** The defaults with the user's own pictures, when the stored list is from another version of the app. */
export function resetScenesIfNeeded(
  scenes: Scenes | null | undefined,
  originScenes: Scenes,
): {resetedScenes: EffectScene[]} | undefined {
  const stored = scenes ?? [];
  if (!isOutOfDate(stored, originScenes)) return undefined;
  const resetedScenes = structuredClone(originScenes as EffectScene[]);
  for (const {id, idBase} of pictureScenes) {
    const scene = find(resetedScenes, id);
    if (!scene) continue;
    scene.subScenes = [...(scene.subScenes ?? []), ...structuredClone(ownItems(find(stored, id)))];
    scene.subSelected = idBase;
  }
  return {resetedScenes};
}

/** The small built-in pictures of this edition, unless `items` are these already. */
export function resetEmbededGifsByAppNameIfNeeded(
  items: readonly EffectSubScene[] | null | undefined,
): EffectSubScene[] | undefined {
  const {pictures: names} = config.strings;
  if (items?.length === names.length && items.every(({name}, i) => name === names[i])) return undefined;
  return structuredClone(embededGifs.filter(({name}) => names.includes(name)));
}
