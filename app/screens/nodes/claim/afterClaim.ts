// What is left to do when devices have joined: sequence numbers, and what the server has made of the claims.

import {checkNodeIsGateway} from '../../../common/nodeKinds';
import type {MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {readBack} from '../../../mesh/claims/readBack';
import {holdRadio} from '../../../mesh/holdRadio';
import {sleepMs} from '../../../utils/timing';
import type {ListContext} from '../list/context';

const CONNECTING_SECONDS = 10;
const SERVER_MS = 9000;
/** Numbers that were used since the gateway last told. */
const SNO_MARGIN = 3;

/** The serial number of the mesh's gateway, which hears every message. */
const gatewaySnOf = ({view}: ListContext) => view().gateways[0]?.sn;

async function restoreSno(context: ListContext, {a: src}: MeshNode): Promise<void> {
  const {view, actions, controller} = context;
  const oldSnos = view().mesh?.snos ?? [];
  const gatewaySN = gatewaySnOf(context);
  let snos = oldSnos;
  if (gatewaySN) {
    snos = await controller.fetchSnos({gatewaySN, meshAddress: src, msTimeout: SERVER_MS, oldSnos});
    actions.getSnos({justSave: true, justSavePayload: {data: {snos}}});
  }
  const {meshModule} = view().device;
  const entry = snos.find((each) => each.src === src);
  if (!entry || !meshModule) return;
  await sleepMs(meshModule.DELAY_MS_AFTER_UPDATE_MESH_COMPLETED);
  controller.setRplInfo({meshModule, src, old_iv: false, seq: entry.sno + SNO_MARGIN, iv_index: 0});
}

/** An address that was used before goes on from its last number, else its messages count as replays. */
async function restoreSnos(context: ListContext, claimed: readonly MeshNode[]): Promise<void> {
  for (let seconds = 0; seconds < CONNECTING_SECONDS && !context.view().device.connected; seconds++) {
    await sleepMs(1000);
  }
  await holdRadio({actions: context.actions}, async () => {
    for (const node of claimed) await restoreSno(context, node);
  });
}

export async function afterClaim(context: ListContext, claimed: readonly MeshNode[]): Promise<void> {
  const {view, actions} = context;
  if (config.canRestoreSno) await restoreSnos(context, claimed);
  const {isCloudLogin, isCloudCtrl, mesh} = view();
  if (!isCloudLogin) return;
  if (claimed.some((node) => checkNodeIsGateway({node}) || node.id === undefined)) readBack(context);
  else if (isCloudCtrl) actions.getLightTotalCnt({meshCloudId: mesh?.cloudId});
}
