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
