import type {NodeParticular} from './records';
import {twoWay} from './twoWay';

const categories = {
  linearLightPvc: 1,
  linearLightFlex: 2,
  illusionBulbs: 3,
  chipLightStrip: 4,
  curtainLight: 5,
  treeLight: 6,
  sleetLight: 7,
  firecrackerLight: 8,
  netLight: 9,
  themeLight: 10,
  copperWireLight: 11,
  silicaGelCopperWireLight: 12,
  default: 255,
} as const;

export type LightStringType = keyof typeof categories;

export const lightStringTypes = Object.keys(categories) as LightStringType[];

/** Product categories of light strings, by name and by the number in a node's `p.t`. The name is also the text key of the label. */
export const particularProductCategoryLightString = twoWay(categories);

/** Attributes assumed of a light string that advertises none. */
export const defaultParticular: Readonly<NodeParticular> = {
  n: 5,
  t: 1,
  u: 1,
  o: 1,
  f: 360,
  p: 80,
  l: 400,
  x: 20,
  y: 20,
  s: 1,
  h: 1,
};

/** Whether the bulbs hang in rows and columns. */
export function is2dProduct({p}: {p?: NodeParticular | null}): boolean {
  const category = p?.t;
  return category === categories.curtainLight || category === categories.sleetLight;
}
