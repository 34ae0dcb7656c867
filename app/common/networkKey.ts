import type {MeshConfig} from './records';

type Network = Pick<MeshConfig, 'id' | 'sn' | 'c_client_config'>;

/**
 * What a network is known by in the air, wherever its record is from. Its serial is none with the phone's own network, and
 * that of a gateway with others. Records of very early versions may lack the key.
 */
export const networkKey = ({id, sn, c_client_config}: Network): string =>
  c_client_config?.user_mesh_pwd || sn || String(id);

export const isSameNetwork = (one: Network | undefined, other: Network | undefined): boolean =>
  !!one && !!other && networkKey(one) === networkKey(other);

export const placeOfNetwork = (meshes: readonly MeshConfig[], key: string | undefined): number =>
  meshes.findIndex((mesh) => networkKey(mesh) === key);
