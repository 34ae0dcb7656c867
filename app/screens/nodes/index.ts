// What other pages use of this room.

export {MeshNodeList} from './list/MeshNodeList';
export type {ListedNode, MeshNodeListInstance, MeshNodeListProps} from './list/types';
