import {getFwHeadFileNumberByDriverType, isDriverTypeSelectable} from '../../../common/driverTypes';
import {getModelIdStringType, modelOf} from '../../../common/nodeKinds';
import type {MeshNode} from '../../../common/records';
import type {MeshView} from '../../../store/view';

type Members = Pick<MeshView, 'nodesFetched' | 'gateways'>;

export function findDevice({nodesFetched, gateways}: Members, mac: string) {
  const isIt = ({m}: MeshNode) => m === mac;
  const node = nodesFetched.find(isIt);
  const gateway = node ? undefined : gateways.find(isIt);
  return {found: node ?? gateway, isGateway: !!gateway};
}

/** Of a device that the mesh does not hold (any more) the MAC alone is known. */
export const stranger = (m: string) => ({m, n: '', a: 0, p: {}}) as MeshNode;

export const deviceOf = (members: Members, mac: string): MeshNode => findDevice(members, mac).found ?? stranger(mac);

/** Names the layout in which the device tells its readings. Some lamps tell them as their driver wants it. */
export function headFileOf(node: MeshNode, driverType?: number): string {
  const kind = getModelIdStringType({node});
  // Sensors have a single one.
  if (kind === 'sensor') return 'sensor2';
  const number = isDriverTypeSelectable({node})
    ? getFwHeadFileNumberByDriverType({driverType})
    : Number(modelOf(node).at(-1)) + 1;
  return `${kind}${number || ''}`;
}
