// Members leave the mesh from a list: their rows show how far it is, and one that stays a member keeps its tick.

import {VorentaController} from '../../../cloud/vorenta';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {Reason} from '../../../utils/reason';
import {say} from '../../../utils/say';
import type {ListContext} from '../list/context';

const roadOf = ({view, actions}: ListContext) => {
  const {mesh, device, isCloudLogin} = view();
  const {connected, connectMeshAddress, meshModule, meshOnline} = device;
  return {
    actions,
    deviceClientConfig: mesh?.c_client_config,
    meshCloudId: mesh?.cloudId,
    connected,
    connectMeshAddress,
    meshModule,
    meshOnline,
    isCloudLogin,
  };
};

/** Resets one node over the mesh. Rejects when it stays. */
export async function unclaimMeshNode(context: ListContext, {node}: {node: MeshNode}): Promise<void> {
  const {meshModule, ...road} = roadOf(context);
  if (!meshModule) throw new Reason(t('NotConnect'));
  await VorentaController.unclaimMeshNode({...road, meshModule, node});
}

/** Releases what is ticked. */
export async function removalRun(context: ListContext): Promise<void> {
  const {meshModule, ...road} = roadOf(context);
  if (meshModule?.needRefreshMeshNodesClaimed && !context.view().deviceUI.meshClaimRefreshed)
    return say('MyDeviceClick');
  if (!meshModule) return say('NotConnect');
  await VorentaController.delMeshNodes({
    ...road,
    meshModule,
    nodes: context.selected() as readonly MeshNode[],
    mayTellLater: true,
    preOneDel: ({m}) => context.run.set({macAddressProgress: m}),
    postOneDel: ({m}) => context.deselect(m),
    notDeleted: ({m}, why) => context.fail(m, why),
  });
}
