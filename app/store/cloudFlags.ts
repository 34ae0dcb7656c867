import {gatewaysOf, isValid} from '../common/nodeStatus';
import type {MeshConfig} from '../common/records';
import {currentMesh} from './device/meshes';
import type {RootState} from './rootReducer';
import {isWithAccount} from './user';

type Flagged = Pick<RootState, 'user' | 'device' | 'localPersistence'>;

const isReported = (gateway: object) => Number((gateway as {status?: unknown}).status) > 0;

/** Gateways that are members of the mesh, or that the server hears. */
export const gatewaysInUse = (mesh: MeshConfig | undefined) =>
  gatewaysOf(mesh).filter((gateway) => isValid(gateway) || isReported(gateway));

/** Whether the user has an account at a server, and whether lamps are controlled through it and its gateway. */
export function cloudFlags({user: {secret}, device, localPersistence}: Flagged) {
  const isCloudLogin = isWithAccount(secret);
  const hasGateway = gatewaysInUse(currentMesh(device)).length > 0;
  return {isCloudLogin, isCloudCtrl: isCloudLogin && hasGateway && !localPersistence.forceBtDimming};
}
