import type {MeshConfig} from '../../common/records';

/** Tells the networks of all servers apart. */
export const networkName = ({appServerAddr, cloudId}: Pick<MeshConfig, 'appServerAddr' | 'cloudId'>) =>
  `${appServerAddr}/${cloudId}`;
