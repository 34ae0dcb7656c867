/*
 * Sorts nodes by the category number in `p.t`, with or without regard to whether they are online.
 * The `categories` table is read both ways, from name to number and from number to name. The
 * functions differ in how they treat a node that reports no category: exact matches leave it out,
 * while the WithOrWithout variants and getLightStringTypeOfNode count it as a linear PVC string.
 */
import {
  particularProductCategoryLightString as categories,
  type LightStringType,
  lightStringTypes,
} from '../lightStringCategories';
import {colorType2BulbColorBitsLength} from '../lightStrings';
import {getNodesOnline, type OnlineEntry} from '../onlineQueries';
import type {MeshNode} from '../records';

// Nodes sorted by what kind of light string they are. Results are the records that are handed in.

interface Nodes {
  nodes: readonly MeshNode[];
}
interface Online extends Nodes {
  nodesOnline: readonly OnlineEntry[] | null | undefined;
}
interface OfCategory {
  productCategory: number;
}
interface OfType {
  lightStringType: LightStringType;
}

export function getLightStringTypeOfNode({node}: {node: MeshNode}): LightStringType | undefined {
  const category = node.p?.t ?? categories.default;
  // A number that the table does not know gives undefined, whereas a missing `p` or `p.t` has
  // already become the default.
  return category === categories.default ? 'linearLightPvc' : categories[category];
}

export const getNodesWithProductCategory = ({nodes, productCategory}: Nodes & OfCategory) =>
  nodes.filter(({p}) => p?.t === productCategory);
export const getNodesHasProductCategory = ({nodes}: Nodes) => nodes.filter(({p}) => p?.t !== undefined);
/**
 * A node without `p` is left out here and by getNodesHasProductCategory, so the two results
 * together may not cover every node.
 */
export const getNodesWithoutProductCategory = ({nodes}: Nodes) => nodes.filter(({p}) => p && p.t === undefined);

/**
 * Matches are exact, so a node without `p.t` appears under no name and the lengths may add up to
 * less than the number of nodes.
 */
export function getLightStringMnodes({nodes}: Nodes): Record<LightStringType, MeshNode[]> {
  const sorted = lightStringTypes.map((name) => [
    name,
    getNodesWithProductCategory({nodes, productCategory: categories[name]}),
  ]);
  return Object.fromEntries(sorted);
}

export const getLightStringMnodesLength = ({nodes}: Nodes): Record<LightStringType, number> =>
  Object.fromEntries(Object.entries(getLightStringMnodes({nodes})).map(([name, {length}]) => [name, length])) as Record<
    LightStringType,
    number
  >;

export const getNodesOnlineWithProductCategory = ({productCategory, ...lists}: Online & OfCategory) =>
  getNodesWithProductCategory({nodes: getNodesOnline(lists), productCategory});

export const getNodesOnlineWithLightStringType = ({lightStringType, ...lists}: Online & OfType) =>
  getNodesOnlineWithProductCategory({...lists, productCategory: categories[lightStringType]});

/** Strings that do not tell their category count as linear PVC strings. */
export const getNodesOnlineWithOrWithoutProductCategory = ({productCategory, ...lists}: Online & OfCategory) =>
  getNodesOnline(lists).filter(
    ({p}) => p?.t === productCategory || (p && p.t === undefined && productCategory === categories.linearLightPvc),
  );

export const getNodesOnlineWithOrWithoutLightStringType = ({lightStringType, ...lists}: Online & OfType) =>
  getNodesOnlineWithOrWithoutProductCategory({...lists, productCategory: categories[lightStringType]});

/**
 * PVC strings come first, then flexible ones. Strings that report no category are missing here.
 */
export const getNodesOnlineOfLinearLight = (lists: Online) => [
  ...getNodesOnlineWithLightStringType({...lists, lightStringType: 'linearLightPvc'}),
  ...getNodesOnlineWithLightStringType({...lists, lightStringType: 'linearLightFlex'}),
];

/** By how their bulbs take colour: strings with a white channel apart. */
export function getFashionMnodes({nodes}: Nodes): {color: MeshNode[]; coolWarm: MeshNode[]} {
  const hasWhite = ({p}: MeshNode) => colorType2BulbColorBitsLength(p?.o) === 32;
  // The two filters are opposites, so each node lands in one list, and one whose colour type does
  // not give 32 bits goes to `color`.
  return {color: nodes.filter((node) => !hasWhite(node)), coolWarm: nodes.filter(hasWhite)};
}
