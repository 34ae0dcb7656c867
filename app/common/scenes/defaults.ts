import {appIdentity} from '../../configs/appIdentity';
import type {EffectScene} from '../effectRecords';
import {lightStringAttr} from './attributes';
import {adjustSceneBrightness} from './brightness';
import {allEffects} from './catalogue';
import {curtainEffects, illusionBulbsEffects, linearEffects, notOrvik, sleetEffects} from './editionEffects';

// The effects that each category of light string starts with. Users change copies of them in the device slice.

/** Categories by name; the others have no effects of their own. */
export type SceneLists<T> = Record<
  'linearLightPvc' | 'linearLightFlex' | 'firecrackerLight' | 'illusionBulbs' | 'curtainLight' | 'sleetLight',
  T
>;

const copy = (scenes: readonly EffectScene[]): EffectScene[] => structuredClone(scenes as EffectScene[]);

/** Editions that start with the colours of the effect itself where others start with a theme. */
const withoutThemes = ['Orvik', 'WiskelS', 'Wiskel', 'Fendra Dancing Lights', 'fFendra Dancing Lights'];

function effectsOf(edition: string): EffectScene[] {
  const scenes = copy(allEffects);
  if (withoutThemes.includes(edition)) for (const {param} of scenes) if (param.use) param.use = 'colors';
  return scenes;
}

/** A name without an effect is passed over. */
function byNames(scenes: readonly EffectScene[], names: readonly string[]): EffectScene[] {
  const byName = new Map(scenes.map((scene) => [scene.name, scene]));
  return copy(names.flatMap((name) => byName.get(name) ?? []));
}

export function filterScenesByAppName(scenes: readonly EffectScene[], edition = appIdentity.name): EffectScene[] {
  if (edition === 'Orvik') return copy(scenes.filter(({name}) => !(notOrvik as readonly string[]).includes(name)));
  const names = linearEffects[edition];
  return names ? byNames(scenes, names) : copy(scenes);
}

export function defaultScenesOf(edition: string): {all: EffectScene[]; lists: SceneLists<EffectScene[]>} {
  const all = effectsOf(edition);
  const linear = () => filterScenesByAppName(all, edition);
  const linearLightFlex = linear();
  for (const inAndOutScene of linearLightFlex) {
    adjustSceneBrightness({inAndOutScene, brightness: lightStringAttr.linearLightFlex.brightnessMax});
  }
  const lists = {
    linearLightPvc: linear(),
    linearLightFlex,
    firecrackerLight: linear(),
    illusionBulbs: byNames(all, illusionBulbsEffects(edition)),
    curtainLight: byNames(all, curtainEffects(edition)),
    sleetLight: byNames(all, sleetEffects(edition)),
  };
  return {all, lists};
}

const defaults = defaultScenesOf(appIdentity.name);

/** Every effect of this edition's strings. */
export const lightStringScenes: readonly EffectScene[] = defaults.all;
export const lightStringMscenes: Readonly<SceneLists<EffectScene[]>> = defaults.lists;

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
