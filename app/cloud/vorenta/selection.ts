// The page that controls whatever is selected: the node if it is there, else the group.

import type {MeshModule} from '../../common/meshModule';
import {defaultChnCfg} from '../../common/newGroup';
import {checkNodeIsLight} from '../../common/nodeKinds';
import type {MeshGroup, MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import {command} from '../../mesh/orders/command';
import type {MeshNodeOnline} from '../../store/device/state';
import {say} from '../../utils/say';
import type {Actions} from '../actions';
import {addressOfGroup, noteGroup} from './groups';
import {lampOrder} from './levels';
import {noteLamp} from './lights';
import {messageTo} from './messages';
import {goesByCloud, mayOrder, type Road} from './roadChoice';

/**
 * Both the text that `isEmpty` shows and the value that `changeBrightness` returns, so callers can
 * compare against it.
 */
export const NO_DEVICE_IN_THIS_GROUP = 'NoDeviceInThisGroup';

interface Selection extends Road {
  meshModule: MeshModule;
  nodeSelected?: Pick<MeshNode, 'a'> | null;
  groupSelected?: MeshGroup | null;
  /** valid nodes of the current mesh */
  nodesFetched: readonly MeshNode[];
  /** members of the selected group */
  nodes: readonly MeshNode[];
}

/** Percent. */
interface ChannelValues {
  chnValue?: number;
  chn1Value?: number;
  chn2Value?: number;
  chn3Value?: number;
  chn4Value?: number;
  chn5Value?: number;
}

/**
 * The selection is matched by address alone. A node that is no longer among `nodesFetched` gives
 * undefined, and the callers then turn to the group.
 */
const selectedNode = ({nodeSelected, nodesFetched}: Selection) =>
  nodeSelected ? nodesFetched.find(({a}) => a === nodeSelected.a) : undefined;

/** A group of all has sensors too, which do not answer. */
const lightsAmong = (nodes: readonly MeshNode[]) => nodes.filter((node) => checkNodeIsLight({node}));

/**
 * Tells the user as well as answering, so it is asked just before a group is ordered. It counts
 * sensors too, unlike `lightsAmong`.
 */
function isEmpty({nodes}: Selection): boolean {
  if (!nodes.length) say(NO_DEVICE_IN_THIS_GROUP, {ms: 1000});
  return !nodes.length;
}

/**
 * Returns before the lamps have answered: the mesh command is not awaited, and the store is
 * updated through the `note` handed to it. Undefined comes back both for an order given and for a
 * missing link.
 */
export function changeBrightness(
  request: Selection & ChannelValues & {actions: Actions},
): typeof NO_DEVICE_IN_THIS_GROUP | undefined {
  const {actions, groupSelected: group, meshModule, chnValue: level, chn1Value} = request;
  const {chn2Value, chn3Value, chn4Value, chn5Value} = request;
  // A missing channel counts as dark: 40 and 30 alone become [40, 30, 0, 0, 0].
  const channels = [chn1Value, chn2Value, chn3Value, chn4Value, chn5Value].map((value) => value ?? 0);
  const node = selectedNode(request);
  // A selected node goes over the mesh even if the server knows it; just a group may go by the
  // server, and then no link is asked for.
  const isByCloud = !node && goesByCloud(request, group ?? undefined);
  if (!isByCloud && !mayOrder(request)) return undefined;
  const isOn = channels.some(Boolean);
  const shineAt = (address: number, lamps: readonly MeshNode[], note: (obeyed: MeshNode[]) => void) => {
    // The message carries all five channels, while the order remembers as many as the lamp has:
    // [40, 30, 0, 0, 0] for two channels is kept as [40, 30].
    const orderOf = (to: number, count: number) =>
      lampOrder(meshModule, channels.slice(0, count), messageTo(to, 'VD_NODE_CHANNELS_SET', {channels}));
    const order = {address, lamps: lamps.map(({a, c}) => orderOf(a, c || channels.length))};
    // All dark is off: the levels wait for the lamps to be on again.
    const ends = isOn ? {note} : {};
    void command(meshModule, {...order, messages: [orderOf(address, channels.length).send]}, lamps, ends);
  };
  // The percentages are in `cl`, cut to the lamp's channels or to five if their number is unknown,
  // beside a level of 100.
  if (node)
    shineAt(node.a, [node], () => noteLamp({actions, node: {...node, l: 100, cl: channels.slice(0, node.c || 5)}}));
  if (node || !group) return undefined;
  if (isEmpty(request)) return NO_DEVICE_IN_THIS_GROUP;
  // A call with `chnValue` 30 alone has five zeros in `channels`. Leaving `levels` undefined sends
  // the server the level 30 without them.
  const levels = chn1Value === undefined ? undefined : channels;
  if (isByCloud) actions.ctrlGroupScreen({groupId: Number(group.id), onOff: !!level, level, levels});
  else {
    const {chnCfg = defaultChnCfg()} = group;
    // `onOff` can be fixed at 1 because `shineAt` passes the note on only when some channel is
    // above 0.
    const known = {...group, onOff: 1 as const, chnCfg: {...chnCfg, chn: channels.slice(0, chnCfg.chn.length)}};
    shineAt(addressOfGroup(group, meshModule), lightsAmong(request.nodes), (obeyed) =>
      noteGroup({actions, group: known}, obeyed, 100),
    );
  }
  return undefined;
}

/** `value` 1 switches on, anything else off. */
export async function changePower(
  request: Selection & {value: number; delaySec?: number; meshOnline: readonly MeshNodeOnline[]},
): Promise<void> {
  const {delaySec, groupSelected: group, meshModule, meshOnline, nodes} = request;
  if (!mayOrder(request)) return;
  const isOn = request.value === 1;
  const value = isOn ? meshModule.NODE_STATUS_ON : meshModule.NODE_STATUS_OFF;
  const tell = (address: number, lamps: readonly MeshNode[], more?: object) => {
    // Gives a function instead of sending at once, so `command` can hold both the message to the
    // shared address and one for each lamp.
    const sendTo = (meshAddress: number) => () =>
      meshModule.changePower({meshAddress, value, delaySec, type: lamps[0]?.t, ...more});
    const orders = lamps.map(({a}) => ({address: a, isOn, send: sendTo(a)}));
    return command(meshModule, {address, lamps: orders, messages: [sendTo(address)]}, lamps);
  };
  const node = selectedNode(request);
  if (node) {
    await tell(node.a, [node], {meshAddresses: [node.a], parVer: meshModule.PAR_VER_useAddressesInsteadOfGroup});
    return;
  }
  if (!group || isEmpty(request)) return;
  const lights = lightsAmong(nodes);
  const isForAll = group.is_all_group && meshModule.defaultAllGroupAddress !== undefined;
  // One message to the group's address serves all its lights here. Otherwise each light is
  // addressed on its own, and those not online are left out.
  if (!config.swGroup || group.is_cascaded || isForAll) {
    await tell(addressOfGroup(group, meshModule), lights);
    return;
  }
  // Either the MAC or the mesh address is enough for a match, but the entry itself must be online.
  const isOnline = (member: MeshNode) =>
    meshOnline.some((entry) => entry.isOnline && (entry.macAddress === member.m || entry.meshAddress === member.a));
  await Promise.all(lights.filter(isOnline).map((member) => tell(member.a, [member])));
}
