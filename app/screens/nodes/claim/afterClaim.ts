// What is left to do when devices have joined: sequence numbers, and what the server has made of the claims.

import {VorentaController} from '../../../cloud/vorenta';
import {checkNodeIsGateway} from '../../../common/nodeKinds';
import type {MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {holdRadio} from '../../../mesh/holdRadio';
import {readBack} from '../../../runtime/claims/readBack';
import {say} from '../../../utils/say';
import {sleepMs} from '../../../utils/timing';
import {setNodeGroupAddr} from '../groups/slots';
import type {ListContext} from '../list/context';

const SERVER_MS = 9000;
const JOINING_MS = 10_000;
/** in no text table */
const JOINING_ALL: string = '正在加入全部分组';
/** Numbers that were used since the gateway last told. */
const SNO_MARGIN = 3;

/** The serial number of the mesh's gateway, which hears every message. */
const gatewaySnOf = ({view}: ListContext) => view().gateways[0]?.sn;

async function restoreSno(context: ListContext, {a: src}: MeshNode): Promise<void> {
  const {view, actions} = context;
  const oldSnos = view().mesh?.snos ?? [];
  const gatewaySN = gatewaySnOf(context);
  let snos = oldSnos;
  if (gatewaySN) {
    snos = await VorentaController.fetchSnos({gatewaySN, meshAddress: src, msTimeout: SERVER_MS, oldSnos});
    actions.getSnos({justSave: true, justSavePayload: {data: {snos}}});
  }
  const {meshModule} = view().device;
  const entry = snos.find((each) => each.src === src);
  if (!entry || !meshModule) return;
  await sleepMs(meshModule.DELAY_MS_AFTER_UPDATE_MESH_COMPLETED);
  VorentaController.setRplInfo({meshModule, src, old_iv: false, seq: entry.sno + SNO_MARGIN, iv_index: 0});
}

/** An address that was used before goes on from its last number, else its messages count as replays. */
async function restoreSnos(context: ListContext, claimed: readonly MeshNode[]): Promise<void> {
  await context.untilLinked();
  await holdRadio({actions: context.actions}, async () => {
    for (const node of claimed) await restoreSno(context, node);
  });
}

/** Where no address stands for all nodes, a group does, and new members have to listen to it alone. */
async function joinGroupOfAll(context: ListContext, claimed: readonly MeshNode[]): Promise<void> {
  const {meshModule: driver} = context.view().device;
  if (!driver) return;
  const {GROUP_ADDRESS_MIN: all, DELAY_MS_AFTER_UPDATE_MESH_COMPLETED: pauseMs} = driver;
  await context.untilLinked();
  say(JOINING_ALL, {ms: JOINING_MS});
  await holdRadio({actions: context.actions}, async () => {
    for (const node of claimed) {
      await sleepMs(pauseMs);
      const groups = await setNodeGroupAddr(context, {node, groupAddress: all}).catch(() => []);
      await sleepMs(pauseMs);
      const others = driver.isSetNodeGroupAddrReturnAddresses ? groups.filter((group) => group !== all) : [];
      for (const groupAddress of others) {
        await sleepMs(pauseMs);
        await setNodeGroupAddr(context, {node, groupAddress, toDel: true}).catch(() => undefined);
      }
    }
  });
}

export async function afterClaim(context: ListContext, claimed: readonly MeshNode[]): Promise<void> {
  const {view, actions} = context;
  if (config.canRestoreSno) await restoreSnos(context, claimed);
  const {isCloudLogin, isCloudCtrl, mesh, device} = view();
  if (device.meshModule?.notDefaultAllGroupByGROUP_ADDRESS_MIN) await joinGroupOfAll(context, claimed);
  if (!isCloudLogin) return;
  if (claimed.some((node) => checkNodeIsGateway({node}) || node.id === undefined)) readBack(context);
  else if (isCloudCtrl) actions.getLightTotalCnt({meshCloudId: mesh?.cloudId});
}
