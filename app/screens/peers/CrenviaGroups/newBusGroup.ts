import {busNodeAddress, type PeerGateway, parseBusNodeAddress, shortPeer} from '../../../common/busNodes';
import {iconAfter} from '../../../common/groupIcons';
import type {MeshModule} from '../../../common/meshModule';
import {newGroupState} from '../../../common/newGroup';
import type {MeshGroup} from '../../../common/records';
import {t} from '../../../configs/t';
import {random} from '../../../platform/random';
import {allocAddress} from '../../../utils/addresses';

/** A bus that groups can be made on. */
interface BusItem {
  /** port and gateway */
  name: string;
  gatewayPeer: string;
  busPort: number;
}

export const busItems = (gateways: readonly PeerGateway[]): BusItem[] =>
  gateways.flatMap(({peer, name, buses}) =>
    buses.map(({port}) => ({name: `${port}/${name}`, gatewayPeer: peer, busPort: port})),
  );

type GroupRange = Pick<MeshModule, 'GROUP_ADDRESS_MIN' | 'GROUP_ADDRESS_MAX' | 'GROUP_ADDRESS_MASK'>;

/** Gives nothing when all numbers of the bus are in use. */
export function newBusGroup(
  groups: readonly MeshGroup[],
  {name: place, gatewayPeer, busPort}: BusItem,
  {GROUP_ADDRESS_MIN, GROUP_ADDRESS_MAX, GROUP_ADDRESS_MASK}: GroupRange,
): MeshGroup | undefined {
  const p = shortPeer(gatewayPeer);
  const used = groups
    .map((group) => parseBusNodeAddress(group.group_address))
    .flatMap((address) => (address?.p === p && address.b === busPort ? address.a : []));
  const number = allocAddress(used, GROUP_ADDRESS_MIN, GROUP_ADDRESS_MAX);
  if (number < 0) return undefined;
  // Groups are told apart by their names.
  const label = `G${number & GROUP_ADDRESS_MASK}/${place}`;
  const isTaken = groups.some(({name}) => name === label);
  return {
    ...newGroupState(),
    mark: random.uuid().slice(0, 8),
    name: isTaken ? t('Group') + random.uuid().slice(9, 13) : label,
    location_image: iconAfter(groups.at(-1)?.location_image),
    group_address: busNodeAddress(p, busPort, number) as unknown as number,
  };
}
