// What other pages use of this room.

export {ClaimPanel} from './claimPages/ClaimPanel';
export {NfcDialog} from './claimPages/NfcDialog';
export {findTags} from './claimPages/tagReader';
export {WayButton} from './claimPages/WayButton';
export {MeshNodeList} from './list/MeshNodeList';
export type {MeshNodeListProps} from './list/props';
export type {ListedNode, MeshNodeListInstance} from './list/types';
export {
  LightProfileDialog,
  type LightProfileDialogHandle,
} from './profile/LightProfileDialog';
