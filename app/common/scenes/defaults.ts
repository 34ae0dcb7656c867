/*
 * Works out at load which effects each category of light string starts with in the running
 * edition. The full list is prepared first, then cut down by the edition's name lists, and only
 * the flexible strings get records of their own, because their brightness is adjusted. lists.ts
 * later adds what a user's stored lists lack from these defaults.
 */
import {appIdentity, config} from '../../configs/config';
import type {EffectScene} from '../effectRecords';
import {lightStringAttr} from './attributes';
import {adjustSceneBrightness} from './brightness';
import {allEffects} from './catalogue';
import {curtainEffects, illusionBulbsEffects, linearEffects, notOrvik, sleetEffects} from './editionEffects';

// The effects that each category of light string starts with. Lists share their records, which nobody changes: what a
// user edits is a copy in the device slice.

/** Categories by name; the others have no effects of their own. */
export type SceneLists<T> = Record<
  'linearLightPvc' | 'linearLightFlex' | 'firecrackerLight' | 'illusionBulbs' | 'curtainLight' | 'sleetLight',
  T
>;

function effectsOf(startsWithThemes: boolean): EffectScene[] {
  if (startsWithThemes) return [...allEffects];
  // Only `use` changes, in a copy, so littleFire begins with its colours but still remembers the
  // theme FIREPLACE.
  return allEffects.map((scene) => (scene.param.use ? {...scene, param: {...scene.param, use: 'colors'}} : scene));
}

/** A name without an effect is passed over. */
function byNames(scenes: readonly EffectScene[], names: readonly string[]): EffectScene[] {
  const byName = new Map(scenes.map((scene) => [scene.name, scene]));
  // The order of `names` decides the order of the result, not that of the catalogue.
  return names.flatMap((name) => byName.get(name) ?? []);
}

export function filterScenesByAppName(scenes: readonly EffectScene[], edition = appIdentity.name): EffectScene[] {
  if (edition === 'Orvik') return scenes.filter(({name}) => !(notOrvik as readonly string[]).includes(name));
  const names = linearEffects[edition];
  return names ? byNames(scenes, names) : [...scenes];
}

export function defaultScenesOf(
  edition: string,
  {startsWithThemes}: Pick<typeof config.strings, 'startsWithThemes'>,
): {all: EffectScene[]; lists: SceneLists<EffectScene[]>} {
  const all = effectsOf(startsWithThemes);
  const linear = filterScenesByAppName(all, edition);
  // The adjustment below works in place, and `linear` shares its records with `all` and two other
  // categories, so without this clone their brightness would change too.
  const linearLightFlex = structuredClone(linear);
  for (const inAndOutScene of linearLightFlex) {
    adjustSceneBrightness({inAndOutScene, brightness: lightStringAttr.linearLightFlex.brightnessMax});
  }
  const lists = {
    linearLightPvc: linear,
    linearLightFlex,
    firecrackerLight: linear,
    illusionBulbs: byNames(all, illusionBulbsEffects(edition)),
    curtainLight: byNames(all, curtainEffects(edition)),
    sleetLight: byNames(all, sleetEffects(edition)),
  };
  return {all, lists};
}

const defaults = defaultScenesOf(appIdentity.name, config.strings);

/** Every effect of this edition's strings. */
export const lightStringScenes: readonly EffectScene[] = defaults.all;
export const lightStringMscenes: Readonly<SceneLists<EffectScene[]>> = defaults.lists;

/**
 * Five categories hold this one array, so changing it in place through one of them would change
 * all five.
 */
const favorites = [0, 1, 6];
export const msceneIdsFavorite: Readonly<SceneLists<number[]>> = {
  linearLightPvc: favorites,
  linearLightFlex: favorites,
  firecrackerLight: favorites,
  illusionBulbs: favorites,
  curtainLight: [0, 1, 47],
  sleetLight: favorites,
};

export const msceneIdSelected: Readonly<SceneLists<number>> = {
  linearLightPvc: 0,
  linearLightFlex: 0,
  firecrackerLight: 0,
  illusionBulbs: 0,
  curtainLight: 0,
  sleetLight: 0,
};
