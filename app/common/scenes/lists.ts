import type {EffectScene} from '../effectRecords';
import type {MeshNode} from '../records';
import {lightStringMscenes, type SceneLists} from './defaults';
import {getLightStringTypeOfNode} from './nodes';

type Mscenes = Partial<Record<string, EffectScene[]>>;

/** The user's lists with the effects that a newer version of the app has added. */
export function getUnionedMscenes(mscenes: Mscenes | null | undefined): SceneLists<EffectScene[]> {
  const lists = Object.entries(lightStringMscenes).map(([category, defaults]) => {
    const byId = new Map<number, EffectScene>();
    for (const scene of [...(mscenes?.[category] ?? []), ...defaults]) {
      if (!byId.has(scene.sceneId)) byId.set(scene.sceneId, scene);
    }
    return [category, [...byId.values()]];
  });
  return Object.fromEntries(lists);
}

/** Nothing for a category without effects of its own. */
export function getScenesOfNode({node, mscenes}: {node: MeshNode; mscenes: Mscenes}): EffectScene[] | undefined {
  const category = getLightStringTypeOfNode({node});
  return category && mscenes[category];
}

/** Whether the effect only shows black. */
export const isBlankScene = ({sceneId, param}: EffectScene): boolean =>
  sceneId === 0 && param.colorListId === 0 && param.colorList?.[0] === '#000000';

/** Things to choose from beside the plain light and the demonstration: effects, and the items of those that have some. */
export const countWithoutNormalAndDemo = (scenes: readonly EffectScene[]): number =>
  scenes
    .filter(({name}) => name !== 'normal' && name !== 'demo')
    .reduce((count, {subScenes}) => count + (subScenes?.length ?? 1), 0);
