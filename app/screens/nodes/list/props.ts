// What a page asks of its list, by subject.

import type {ReactElement} from 'react';
import type {MeshGroup, MeshNode, ProgramList} from '../../../common/records';
import type {TextKey} from '../../../i18n';
import type {ListedNode, MeshNodeListInstance} from './types';

export interface MeshNodeListProps extends Callbacks, Nodes, Ticks, Frame, Presses, RowTexts, RowTools, Swipes {
  /** of the page around it: while that is out of sight, nothing is drawn */
  navigation?: {addListener(event: 'focus' | 'blur', handler: () => void): () => void};
  /** Lamps follow the music; that ends before a device is removed. */
  sceneCadenceOn?: boolean;
}

/** called once, before the first drawing */
interface Callbacks {
  refThis?(list: MeshNodeListInstance): void;
  setCfgCallback?(config: MeshNodeListInstance['config']): void;
  setAdd2GroupCallback?(add2Group: MeshNodeListInstance['add2Group']): void;
  setDel4GroupCallback?(del4Group: MeshNodeListInstance['del4Group']): void;
}

interface Nodes {
  /** members of the current mesh; else what the last scan has found */
  isClaimed?: boolean;
  /** these instead of all members */
  nodesInGroup?: readonly MeshNode[];
  /** `nodesInGroup` are those outside the group */
  isNodesOut?: boolean;
  /** part of the name, upper and lower case apart */
  nameFilter?: string;
  /** leaves out what is not to be drawn; it can be ticked all the same */
  nodesFilter?(nodes: readonly ListedNode[]): readonly ListedNode[];
  /** what the group operations act on, instead of the group selected in the store */
  group?: MeshGroup;
}

interface Ticks {
  initMultiSelected?: readonly ListedNode[];
  /** of `nodesInGroup`: ticks stay when the list changes */
  keepSelected?: boolean;
  /** hears of each tick made in the list itself */
  onSelect?(selected: readonly ListedNode[]): void;
  noCheckBox?: boolean;
  topCheckAllBox?: boolean;
  /** in place of the usual boxes */
  ic_check_box?: ReactElement;
  ic_check_box_outline_blank?: ReactElement;
}

interface Frame {
  noHeader?: boolean;
  headerTitle?: TextKey;
  /** It has the page for itself: while it is empty, the next step is the one main button. */
  isPage?: boolean;
  isHeaderRefreshable?: boolean;
  pullToRefresh?(): void;
}

interface Presses {
  /** Takes presses on rows, with the cascaded group of the node; then nothing can be ticked. */
  onPressRadio?(node: ListedNode, cascadedGroup?: MeshGroup): void;
  /** in place of the dialog that renames */
  onLongPress?(node: ListedNode): void;
}

interface RowTexts {
  /** meant by its address */
  nodeHighlighted?: Pick<MeshNode, 'a'> | null;
  backgroundColor?: string;
  /** what `textBrightness` shows and `setProgramPart` changes */
  program?: ProgramList;
  textBrightness?: boolean;
  textRssi?: boolean;
  textVersion?: boolean;
  showBulbsNumber?: boolean;
  showMeshAddress?: boolean;
  showMacAddress?: boolean;
  /** picture and model at the left, the name at the right */
  leftTypeRightName?: boolean;
  isShowGroupIcon?: boolean;
}

/** Buttons and signs at the end of each row. A list has those whose pictures it is given. */
interface RowTools {
  /** The server has yet to learn of the node. */
  iconCloudOffline?: ReactElement;
  /** open the dialogs for the name, and for the bulbs: all that a factory sets, or what users may change */
  iconEditNode?: ReactElement;
  iconEditNodeAttr?: ReactElement;
  iconEditNodeAttrByUser?: ReactElement;
  /** take the node out of the group, or hand it to `moveNode2Group` */
  iconDel4Group?: ReactElement;
  iconMove2Group?: ReactElement;
  moveNode2Group?(node: ListedNode): void;
  iconMoveUp?: ReactElement;
  iconMoveDown?: ReactElement;
  /** signs for how the node is: both of a pair are needed */
  iconOnline?: ReactElement;
  iconOffline?: ReactElement;
  iconOn?: ReactElement;
  iconOff?: ReactElement;
  /** switch the node on and off */
  iconOpen?: ReactElement;
  iconClose?: ReactElement;
  /** hands the node to `funcNavForward` */
  iconNavForward?: ReactElement;
  funcNavForward?(node: ListedNode): void;
}

interface Swipes {
  isSwipeRightDel?: boolean;
  isSwipeRightDel4Group?: boolean;
  isSwipeRightDelForce?: boolean;
  cbAfterDel4Group?(result: {isAllNodesRemoved: boolean}): void;
}
