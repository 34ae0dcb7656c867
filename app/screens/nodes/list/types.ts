import type {ReactElement} from 'react';
import type {DriverDevice} from '../../../cloud/actions';
import type {CascadeLayout2d} from '../../../common/groupLayout';
import type {ClaimPayload} from '../../../common/meshModule';
import type {MeshGroup, MeshNode, ProgramList, UnclaimedNode} from '../../../common/records';
import type {TextKey} from '../../../i18n';
import type {MeshNodeOta} from '../../../store/device/state';

/** A device that a scan has found, or a member of the mesh. */
export type ListedNode = UnclaimedNode & Partial<MeshNode>;

/** A place in a picture: a status dot, an icon, a picture. */
type Picture = ReactElement;

export interface MeshNodeListProps {
  /** called once, before the first drawing */
  refThis?(list: MeshNodeListInstance): void;
  /** of the page around it: while that is out of sight, nothing is drawn */
  navigation?: {addListener(event: 'focus' | 'blur', handler: () => void): () => void};
  setCfgCallback?(config: MeshNodeListInstance['config']): void;
  setAdd2GroupCallback?(add2Group: MeshNodeListInstance['add2Group']): void;
  setDel4GroupCallback?(del4Group: MeshNodeListInstance['del4Group']): void;

  /** members of the current mesh; else what the last scan has found */
  isClaimed?: boolean;
  /** these instead of all members */
  nodesInGroup?: readonly MeshNode[];
  /** `nodesInGroup` are those outside the group */
  isNodesOut?: boolean;
  headerTitle?: TextKey;
  /** part of the name, upper and lower case apart */
  nameFilter?: string;
  /** leaves out what is not to be drawn; it can be ticked all the same */
  nodesFilter?(nodes: readonly ListedNode[]): readonly ListedNode[];
  /** what the group operations act on, instead of the group selected in the store */
  group?: MeshGroup;

  initMultiSelected?: readonly ListedNode[];
  /** of `nodesInGroup`: ticks stay when the list changes */
  keepSelected?: boolean;
  /** hears of each tick made in the list itself */
  onSelect?(selected: readonly ListedNode[]): void;
  noCheckBox?: boolean;
  topCheckAllBox?: boolean;
  ic_check_box?: Picture;
  ic_check_box_outline_blank?: Picture;

  noHeader?: boolean;
  /** It has the page for itself: while it is empty, the next step is the one main button. */
  isPage?: boolean;
  isHeaderRefreshable?: boolean;
  pullToRefresh?(): void;

  /** Takes presses on rows, with the cascaded group of the node; then nothing can be ticked. */
  onPressRadio?(node: ListedNode, cascadedGroup?: MeshGroup): void;
  /** in place of the dialog that renames */
  onLongPress?(node: ListedNode): void;
  /** meant by its address */
  nodeHighlighted?: Pick<MeshNode, 'a'> | null;
  backgroundColor?: string;
  /** what `textBrightness` shows and `setProgramPart` changes */
  program?: ProgramList;
  sceneCadenceOn?: boolean;

  textBrightness?: boolean;
  textRssi?: boolean;
  textVersion?: boolean;
  showBulbsNumber?: boolean;
  showMeshAddress?: boolean;
  showMacAddress?: boolean;
  /** picture and model at the left, the name at the right */
  leftTypeRightName?: boolean;
  isShowGroupIcon?: boolean;
  iconCloudOffline?: Picture;
  iconEditNode?: Picture;
  iconEditNodeAttr?: Picture;
  iconEditNodeAttrByUser?: Picture;
  iconDel4Group?: Picture;
  iconMove2Group?: Picture;
  moveNode2Group?(node: ListedNode): void;
  iconMoveUp?: Picture;
  iconMoveDown?: Picture;
  /** Both of a pair are needed. */
  iconOnline?: Picture;
  iconOffline?: Picture;
  iconOn?: Picture;
  iconOff?: Picture;
  iconOpen?: Picture;
  iconClose?: Picture;
  iconNavForward?: Picture;
  funcNavForward?(node: ListedNode): void;

  isSwipeRightDel?: boolean;
  isSwipeRightDel4Group?: boolean;
  isSwipeRightDelForce?: boolean;
  cbAfterDel4Group?(result: {isAllNodesRemoved: boolean}): void;
}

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
