import {config} from '../../../configs/config';
import type {ClaimContext} from '../../../runtime/claims/context';
import {readGroups} from '../../../runtime/claims/readBack';
import {say} from '../../../utils/say';
import type {MeshNodeListInstance} from '../list/types';

/** Fewer devices are claimed one by one. */
const AT_ONCE_FROM = 3;

/** Claims what is ticked in a list of devices in reach. */
export async function claimTicked(
  list: MeshNodeListInstance,
  context: Pick<ClaimContext, 'view' | 'actions'>,
): Promise<void> {
  if (list.configing) return;
  const {mesh, isCloudLogin, device} = context.view();
  // The server would not know them, and the next login would take them out of the mesh.
  if (!isCloudLogin && mesh && mesh.createType !== 'offlineCreated') {
    return say('ClaimDeviceInCurrentMeshNeedLoginFirst', {ms: 3000});
  }
  // A device that had an address before goes on in its groups; without an answer, those that are known will do.
  if (config.canRestoreSno && isCloudLogin) await new Promise<void>((done) => readGroups(context, done));
  const isForAll = list.isAllBoxChecked() && list.getSelectedLength() >= AT_ONCE_FROM;
  if (config.canClaimAllAtOnce && device.meshModule?.claimAllAtOnce && isForAll) return list.claimAllAtOnce();
  return list.config();
}
