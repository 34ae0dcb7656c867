// Nodes on the buses of peer-to-peer gateways.

import {wiredBuses} from '../../../cloud/peers/busSender';
import {topicOfHouse} from '../../../cloud/peers/messages';
import {parseBusNodeAddress, peerGatewaysOf} from '../../../common/busNodes';
import {say} from '../../../utils/say';
import type {ListContext} from '../list/context';
import type {ListedNode} from '../list/types';

/** The press that the list shows as under way. */
let newest: object | undefined;

export const isOnBus = ({a}: ListedNode): boolean => !!parseBusNodeAddress(a);

export async function changeBusPower(context: ListContext, node: ListedNode, isOn: boolean): Promise<void> {
  const {mesh, device} = context.view();
  const {meshModule: driver} = device;
  const meshAddress = parseBusNodeAddress(node.a)?.a;
  if (!driver || meshAddress === undefined) return;
  const toBytes = driver.opdata?.changePower as ((values: object) => number[]) | undefined;
  const value = isOn ? driver.NODE_STATUS_ON : driver.NODE_STATUS_OFF;
  const press = {};
  const sender = wiredBuses({
    gateways: peerGatewaysOf(mesh),
    get ownPeer() {
      return context.view().textile.ipfsPeer;
    },
    get topic() {
      return topicOfHouse(context.view());
    },
    driver,
    setBusy(isBusy) {
      if (isBusy) newest = press;
      // An older one ends when this one takes its place.
      if (newest === press) context.run.set({macAddressProgress: isBusy ? node.m : undefined});
    },
    notReached: (text) => say(text),
  });
  await sender.toOne(node.a, {valueArray: toBytes?.({meshAddress, value}) ?? [], opcode: driver.opcode?.changePower});
}
