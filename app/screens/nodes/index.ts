// What other pages use of this room.

export {ClaimPanel, type ClaimPanelProps} from './claimPages/ClaimPanel';
export {learnChannels} from './groups/members';
export {MeshNodeList} from './list/MeshNodeList';
export type {ListedNode, MeshNodeListInstance, MeshNodeListProps} from './list/types';
export {
  LightProfileDialog,
  type LightProfileDialogHandle,
  type LightProfileRequest,
} from './profile/LightProfileDialog';
