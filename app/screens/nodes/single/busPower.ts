// Nodes on the wired buses of peer-to-peer gateways: the phone may be such a gateway itself, else it asks the one that has
// the bus.

import {peerNode} from '../../../cloud/services/peerNode';
import type {MeshCommand} from '../../../common/meshModule';
import {t} from '../../../configs/t';
import {parseBusNodeAddress, peerGatewaysOf, shortPeer} from '../../../store/device/busNodes';
import {say} from '../../../utils/say';
import {type ListContext, log} from '../list/context';
import type {ListedNode} from '../list/types';

export const isOnBus = ({a}: ListedNode): boolean => !!parseBusNodeAddress(a);

/** Publishes a command to the gateways of the current mesh. */
async function publish({view}: ListContext, peer: string, command: object): Promise<void> {
  const {textile, device} = view();
  await peerNode().connect(`/p2p-circuit/p2p/${peer}`);
  await peerNode().publish(String(textile.threads[device.current]?.id), JSON.stringify(command));
}

export async function changeBusPower(context: ListContext, node: ListedNode, isOn: boolean): Promise<void> {
  const {mesh, device, textile} = context.view();
  const place = parseBusNodeAddress(node.a);
  const gateway = mesh && place && peerGatewaysOf(mesh).find(({peer}) => peer && shortPeer(peer) === place.p);
  const bus = gateway?.buses.find(({port}) => port === place?.b);
  const driver = device.meshModule;
  if (!place || !gateway || !bus || !driver) return;

  const opcode = driver.opcode?.changePower;
  const toBytes = driver.opdata?.changePower as
    | ((values: {meshAddress: number; value: number}) => number[])
    | undefined;
  const value = isOn ? driver.NODE_STATUS_ON : driver.NODE_STATUS_OFF;
  const valueArray = toBytes?.({meshAddress: place.a, value}) ?? [];
  const own = shortPeer(textile.ipfsPeer);
  const {pan, chn} = bus;
  if (own === place.p) {
    const command = {bus, valueArray, meshAddress: place.a, opcode, panId: pan, channel: chn};
    return driver.sendCommand(command as unknown as MeshCommand);
  }
  const isLora = bus.type === 'lora';
  const cmd = {tim: Date.now(), src: own, gtw: place.p, bus: place.b, opd: valueArray};
  context.run.set({macAddressProgress: node.m});
  try {
    await publish(context, gateway.peer, {
      p: 'tc',
      cmd: isLora ? {...cmd, dst: place.a, opc: opcode} : cmd,
      ...(isLora && {pan, chn}),
    });
  } catch (failure) {
    log.warn('The gateway was not reached:', failure);
    say(`${t('Gateway')} ${gateway.name} ${t('NotConnect')}`);
  } finally {
    context.run.set({macAddressProgress: undefined});
  }
}
