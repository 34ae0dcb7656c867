import {gatewaysOf, isValid} from '../common/nodeStatus';
import {currentMesh} from './device/meshes';
import type {RootState} from './rootReducer';

type Flagged = Pick<RootState, 'user' | 'device' | 'localPersistence'>;

const isReported = (gateway: object) => Number((gateway as {status?: unknown}).status) > 0;

/** Whether the user has an account at a server, and whether lamps are controlled through it and its gateway. */
export function cloudFlags({user: {secret}, device, localPersistence}: Flagged) {
  const isCloudLogin = !!secret && secret.localControl !== true;
  const hasGateway = gatewaysOf(currentMesh(device)).some((gateway) => isValid(gateway) || isReported(gateway));
  return {isCloudLogin, isCloudCtrl: isCloudLogin && hasGateway && !localPersistence.forceBtDimming};
}
