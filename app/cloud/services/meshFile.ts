// The meshes of this phone as a file for the other phones and gateways of a peer-to-peer mesh.

import type {MeshConfig} from '../../common/records';
import type {ConfigHistory} from '../../store/device/configHistory';
import {p2pService, textToBase64} from './p2pService';

/** To the server goes the record as it is. */
export interface MeshToUpload {
  meshSettings?: MeshConfig[];
  ipfsPeer?: string;
  /** date of the configuration that the meshes follow: earlier versions of the app go by it */
  since?: number;
  /** tells the configuration from all others, and of which it is made */
  mark?: string;
  follows?: ConfigHistory;
  threadId?: string;
  name?: string;
  meshLogo?: string;
  meshName?: string;
  meshPwd?: string;
  b_screen_groups?: MeshConfig['b_screen_groups'];
  b_virtual_screens?: MeshConfig['b_virtual_screens'];
  gateways?: MeshConfig['gateways'];
  ipfsRelaysManual?: MeshConfig['ipfsRelaysManual'];
  [more: string]: unknown;
}

const given = <T extends object>(fields: T) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value)) as Partial<T>;

const withChanges = (mesh: MeshConfig, cfg: MeshToUpload): MeshConfig => ({
  ...mesh,
  ...given({
    b_screen_groups: cfg.b_screen_groups,
    b_virtual_screens: cfg.b_virtual_screens,
    gateways: cfg.gateways,
    ipfsRelaysManual: cfg.ipfsRelaysManual,
  }),
  c_client_config: {
    ...mesh.c_client_config,
    ...given({
      name: cfg.name,
      location_image: cfg.meshLogo,
      user_mesh_name: cfg.meshName,
      user_mesh_pwd: cfg.meshPwd,
    }),
  },
});

export function sharedFile(meshId: number | undefined, cfg: MeshToUpload): string {
  const ndata = (cfg.meshSettings ?? []).map((mesh) => (mesh.id === meshId ? withChanges(mesh, cfg) : mesh));
  const {ipfsPeer, since, mark, follows} = cfg;
  return textToBase64(JSON.stringify({ipfsPeer, p: 'tf', device: {ndata}, since, mark, follows}));
}

export async function writeMeshes(meshId: number | undefined, cfg: MeshToUpload): Promise<void> {
  const base64 = sharedFile(meshId, cfg);
  await p2pService.filesAddData({thread: cfg.threadId ?? '', base64, caption: 't'});
}
