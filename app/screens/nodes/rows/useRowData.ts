/*
 * Gathers once for the whole list what its rows are drawn from, and returns a function that makes
 * the props of one node. Store values come through selectors compared shallowly, and the parent's
 * wishes through useLook. Statuses, versions and ticks become maps and a set, so a row looks its
 * own up instead of searching. Shared objects keep their identity while their contents stay the
 * same, and the memo around NodeRow relies on that.
 */
import {useMemo, useRef} from 'react';
import {shallowEqual, useSelector} from 'react-redux';
import {pick} from '../../../store/device/keep';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {ALL_ROWS, type ListState, type RunState} from '../list/context';
import {isRemote} from '../list/dialogs';
import type {NodeList} from '../list/instance';
import type {MeshNodeListProps} from '../list/props';
import type {ListedNode} from '../list/types';
import {looks, type NodeRowProps, type RowLook} from './NodeRow';
import {boundText} from './rowTexts';

/**
 * One shared empty array, because a fresh one in the selector would count as a change each time it
 * ran.
 */
const none = [] as const;

/** The same record until something in it differs: parents are drawn much more often than they change what they want. */
function useLook({onPressRadio, onLongPress, ...props}: MeshNodeListProps): RowLook {
  const before = useRef<RowLook>(undefined);
  // The two callbacks are reduced to whether they exist, so a new function from the parent changes
  // nothing here. NodeRow fetches the current one from context.props() when pressed.
  const look: RowLook = {...pick(props, looks), isRadio: !!onPressRadio, hasLongPress: !!onLongPress};
  // Compared field by field and by identity: an icon element that the parent makes anew does count
  // as a difference.
  if (!shallowEqual(before.current, look)) before.current = look;
  return before.current ?? look;
}

/** Gives what the row of a node is drawn from. A row whose own things stay the same is not drawn again. */
export function useRowData(
  nodeList: NodeList,
  props: MeshNodeListProps,
  {own, run, isOneLine}: {own: ListState; run: RunState; isOneLine: boolean},
): (node: ListedNode) => NodeRowProps {
  const {context} = nodeList;
  const look = useLook(props);
  const needsStates = !!(look.iconOnline || look.iconOn);
  // Lists that no row shows are replaced by none, so their changes in the store do not draw the
  // list again.
  const shared = useSelector((state: RootState) => {
    const {device, mesh, debugFwPrint} = viewOf(state);
    const {connected, connectMeshAddress} = device;
    return {
      debugFwPrint,
      groups: mesh?.b_screen_groups ?? none,
      link: connected ? connectMeshAddress : undefined,
      meshOnline: needsStates ? device.meshOnline : none,
      meshOta: look.textVersion ? device.meshOta : none,
    };
  }, shallowEqual);

  const updates = useSelector(
    ({device}: RootState) =>
      look.textVersion
        ? pick(device, ['fileVersion', 'otaSndState', 'otaRcvMasterProgress', 'otaRcvSlaveProgress'])
        : undefined,
    shallowEqual,
  ) as NodeRowProps['updates'];

  const online = useMemo(
    () => new Map(shared.meshOnline.map((entry) => [entry.macAddress, entry])),
    [shared.meshOnline],
  );
  // Keyed by mesh address, whereas statuses and ticks go by MAC. A node without an address is
  // looked up under -1.
  const ota = useMemo(() => new Map(shared.meshOta.map((entry) => [entry.meshAddress, entry])), [shared.meshOta]);
  const ticked = useMemo(() => new Set(own.selected.map(({m}) => m)), [own.selected]);
  const group = context.group();

  return (node) => {
    // Without a connection link is undefined, and so may be the address of a node; the first test
    // keeps those two from matching.
    const isLink = shared.link !== undefined && shared.link === node.a;
    const {macAddressProgress, told, failures, updates: newest} = run;
    // The object is new each time, but memo compares its fields. An object or function created
    // inline here would make each row draw again.
    return {
      node,
      isOneLine,
      look,
      nodeList,
      isTicked: ticked.has(node.m),
      isBusy: macAddressProgress === node.m || macAddressProgress === ALL_ROWS || told.has(node.m),
      failure: failures.get(node.m),
      isLink,
      debugFwPrint: shared.debugFwPrint,
      online: online.get(node.m),
      ota: ota.get(node.a ?? -1),
      updates,
      update: newest.get(node.m),
      groups: shared.groups,
      canLeaveGroup: !!group && !group.is_all_group,
      boundTo: look.isClaimed && isRemote(context, node) ? boundText(context, node) : undefined,
    };
  };
}
