import type {DriverDevice} from '../../../cloud/actions';
import type {CascadeLayout2d} from '../../../common/groupLayout';
import type {ClaimPayload} from '../../../common/meshModule';
import type {MeshGroup, MeshNode, UnclaimedNode} from '../../../common/records';
import type {MeshNodeOta} from '../../../store/device/state';

/** A device that a scan has found, or a member of the mesh. */
export type ListedNode = UnclaimedNode & Partial<MeshNode>;

/** A node that the driver has taken in by itself. */
export type ClaimedNodeRecord = Omit<DriverDevice, 'id' | 'rssi' | 'meshName'>;

/** Where the strings of a group lie in the picture that they make together, in their order. */
export type SimpleLayout = Omit<CascadeLayout2d, 'program_parts' | 'nodes'>;

/** What a parent does with the list. All of them can be handed on as they are. */
export interface MeshNodeListInstance {
  /** A claim or a removal is under way, here or in another list. */
  readonly configing: boolean;
  /** Calls after each change of `configing` or of the selection. Returns how to end it. */
  subscribe(listener: () => void): () => void;

  /** Claims what is ticked, or releases it on a list of members. */
  config(): Promise<void>;
  /** The device in hand is claimed to the end; those that wait keep their ticks. */
  stopClaim(): void;
  claimMeshNode(request: {node: ListedNode; meshAddress: number}): Promise<Partial<ClaimPayload>>;
  unclaimMeshNode(request: {node: MeshNode}): Promise<void>;
  /** Lets the driver take in everything that it finds. */
  claimAllAtOnce(): Promise<void>;
  claimAllAtOnceSuccess(): Promise<void>;
  asyncClaimMeshNode(record: ClaimedNodeRecord): Promise<unknown>;
  /** Forgets what is ticked without a word to the devices. */
  forceDelMeshNode(): Promise<void>;
  /** The same, or a release, after a question. */
  deleteNode(request: {force: boolean}): void;

  refreshMeshNodes(): Promise<void>;
  refreshMeshNodesClaimed(): void;
  refreshMeshNodesUnclaimed(): void;
  stopScanToConnect(request: {isUser: boolean}): void;

  addNodes2Group(request: {nodes: readonly MeshNode[]; group?: MeshGroup}): Promise<void>;
  add2Group(): Promise<void>;
  /** Gives true when the group is about to be deleted and nobody is left in it. */
  del4Group(nodes?: readonly MeshNode[], isGroupDeleted?: boolean): Promise<boolean | undefined>;
  delNode4Group(node: MeshNode): void;
  /** Gives all group addresses of the node after the change. */
  setNodeGroupAddr(request: {
    node: MeshNode;
    groupAddress: number;
    toDel?: boolean;
    isCascading?: boolean;
  }): Promise<number[]>;
  moveUpDown(node: MeshNode, up: boolean): void;
  getSimpleCascadeLayout2d(request?: {nodes?: readonly ListedNode[]; direction?: 'x' | 'y'}): SimpleLayout;
  getNodesOn(request?: {nodes?: readonly ListedNode[]}): ListedNode[];
  /** The cascaded groups of these nodes, and for each of them its nodes. */
  getCascadedInfo(request?: {nodes?: readonly ListedNode[]}): {groupNames: string[]; nodesList: ListedNode[][]};
  /** `color`: hue in degrees, saturation and value from 0 to 1. */
  setProgramPart(change: {brightness: number} | {color: {h: number; s: number; v: number}}): void;

  changePowerOffOn(node: ListedNode): void;
  /** 1 switches on, 0 off. */
  changePower(node: ListedNode, on: 0 | 1): Promise<void>;
  isFwVerUpdatable(request: {version: string; newVersion: string}): boolean;
  isNodesUpdatable(request?: {nodes?: readonly ListedNode[]; meshOta?: readonly MeshNodeOta[]}): boolean;
  directOtaNodes(request: {firmware?: Uint8Array}): Promise<void>;

  showEditModal(node: ListedNode): void;
  dismissModal(): void;
  saveEditDevice(): Promise<void>;
  openTargetPicker(): void;
  closeTargetPicker(target?: BindTarget): void;
  showEditAttrModal(node: ListedNode): void;
  dismissEditAttrModal(): void;
  saveEditAttr(): void;
  showEditAttrByUserModal(node: ListedNode): void;
  dismissEditAttrByUserModal(): void;
  saveEditAttrByUser(): Promise<void>;

  getNodes(): readonly ListedNode[];
  getSelected(): readonly ListedNode[];
  clearSelected(): void;
  isAllBoxChecked(): boolean;
  getSelectedLength(): number;
  /** `callback` gets the new selection. */
  onCheckBox(node: ListedNode, callback?: (selected: readonly ListedNode[]) => void): void;
  active(): void;
  deactive(): void;
}

/** What a remote control steers. */
export interface BindTarget {
  is_group: boolean;
  name: string;
  shortId: number;
}
