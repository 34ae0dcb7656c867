import type {MeshNode} from '../../common/records';

interface Linked {
  device: {connected: boolean; connectMeshAddress?: number};
  nodesFetched: readonly MeshNode[];
  gateways: readonly MeshNode[];
}

/** Whether the phone is connected to the mesh through this very device. */
export const isMeshEntry = (mac: string | undefined, {device, nodesFetched, gateways}: Linked): boolean =>
  device.connected && [...nodesFetched, ...gateways].some(({m, a}) => m === mac && a === device.connectMeshAddress);
