import {isUnread} from '../common/meshQueries';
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

/**
 * Before the server has told what is in a network, a group tells that it has a gateway: one whose lamps are all in there and
 * are reached through some.
 */
const hasGroupWithGateway = (mesh: MeshConfig | undefined) =>
  isUnread(mesh) &&
  !!mesh?.b_screen_groups.some(({is_all_group, totalCnt, gatewayOnlineCnt = 0, gatewayOfflineCnt = 0, ...group}) => {
    const members = group.b_program_lists[0]?.b_program_parts.length;
    return !is_all_group && !!totalCnt && members === totalCnt && gatewayOnlineCnt + gatewayOfflineCnt > 0;
  });

/** Whether the user has an account at a server, and whether lamps are controlled through it and its gateway. */
export function cloudFlags({user: {secret}, device, localPersistence}: Flagged) {
  const isCloudLogin = isWithAccount(secret);
  const mesh = currentMesh(device);
  const hasGateway = gatewaysInUse(mesh).length > 0 || hasGroupWithGateway(mesh);
  return {isCloudLogin, isCloudCtrl: isCloudLogin && hasGateway && !localPersistence.forceBtDimming};
}
