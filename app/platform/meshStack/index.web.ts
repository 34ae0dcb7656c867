/*
 * Hands `missingMeshStack` to `door` under the name "meshStack" and exports the result.
 */
import {door} from '../backing';
import {missingMeshStack} from './missing';

export const meshStack = door('meshStack', missingMeshStack);
