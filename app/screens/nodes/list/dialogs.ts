// What stands in the dialogs of a list. Attributes are those typed last, whichever node they were for.

import {is2dProduct} from '../../../common/lightStringCategories';
import type {ListContext} from './context';
import type {BindTarget, ListedNode} from './types';

export interface AttributeInputs {
  nodeBulbs: string;
  bulbsWidth: string;
  bulbsHeight: string;
  bulbTimeSequence: string;
  collideCenter: string;
  flagPercent: string;
  rgbSequence: string;
}

export interface Inputs extends AttributeInputs {
  /** renames */
  modalVisible: boolean;
  /** all attributes, or the size alone */
  modalAttr: boolean;
  modalAttrByUser: boolean;
  modalRemoteTarget: boolean;
  node2Edit?: ListedNode;
  node2EditAttr?: ListedNode;
  nodeName: string;
  remoteTarget?: BindTarget;
}

export const firstInputs: Inputs = {
  modalVisible: false,
  modalAttr: false,
  modalAttrByUser: false,
  modalRemoteTarget: false,
  nodeName: '',
  nodeBulbs: '200',
  bulbsWidth: '20',
  bulbsHeight: '20',
  bulbTimeSequence: '1',
  collideCenter: '40',
  flagPercent: '100',
  rgbSequence: 'rgb',
};

export const targetsOf = ({view}: Pick<ListContext, 'view'>): BindTarget[] =>
  (view().mesh?.b_screen_groups ?? []).map(({name, group_address: shortId}) => ({is_group: true, name, shortId}));

export const isRemote = ({view}: Pick<ListContext, 'view'>, {t: type}: ListedNode): boolean =>
  !!view().device.meshModule?.remote?.includes(type);

/** The width and height that the node has; those typed for another one would bend its picture. */
function sizeOf(node: ListedNode): Partial<AttributeInputs> {
  const {x, y} = node.p ?? {};
  return is2dProduct(node) && x && y ? {bulbsWidth: String(x), bulbsHeight: String(y)} : {};
}

export function createDialogs(context: ListContext) {
  const {own} = context;
  return {
    showEditModal(node: ListedNode): void {
      const remoteTarget = targetsOf(context).find(({shortId}) => shortId === node.g?.[0]);
      own.set({modalVisible: true, node2Edit: node, nodeName: node.n, remoteTarget});
    },
    dismissModal: () => own.set({modalVisible: false}),
    openTargetPicker: () => own.set({modalRemoteTarget: true}),
    closeTargetPicker: (target?: BindTarget) =>
      own.set({modalRemoteTarget: false, ...(target && {remoteTarget: target})}),
    showEditAttrModal: (node: ListedNode) => own.set({modalAttr: true, node2EditAttr: node, ...sizeOf(node)}),
    dismissEditAttrModal: () => own.set({modalAttr: false}),
    showEditAttrByUserModal: (node: ListedNode) =>
      own.set({modalAttrByUser: true, node2EditAttr: node, ...sizeOf(node)}),
    dismissEditAttrByUserModal: () => own.set({modalAttrByUser: false}),
  };
}
