import {particularProductCategoryLightString} from '../../common/lightStringCategories';
import type {MeshNode} from '../../common/records';
import {config} from '../../configs/config';

/** The two kinds of linear string share their screens, so the app follows the kind that the user has. */
const linear: readonly unknown[] = ['linearLightPvc', 'linearLightFlex'];

/** The category that the effect screens work with, after `node` has joined. */
export function followLightStringType(current: string, node: MeshNode | undefined): string {
  const category = categoryOf(node);
  return category && linear.includes(category) && linear.includes(current) ? category : current;
}

export const categoryOf = (node: MeshNode | undefined): string | undefined =>
  node?.p?.t === undefined ? undefined : particularProductCategoryLightString[node.p.t];

const defaultBulbsShapeName = () => (config.project === 'Orvik' ? 'tree_frame_light200' : 'bulbs150_tree_2d');

/** Name of the built-in picture of a bulb layout. */
export const getBulbsShapeName = ({oldBulbsShapeName}: {oldBulbsShapeName?: string}): string =>
  oldBulbsShapeName || defaultBulbsShapeName();

/** Every light of a mesh counts as a colour light. */
export const getNodeFashion = () => 'color' as const;
