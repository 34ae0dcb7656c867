// Firmware of the listed nodes: which can be replaced, and the way to each node over its own connection.

import {compareFwVer} from '../../../common/firmwareVersions';
import type {MeshNode} from '../../../common/records';
import {holdRadio} from '../../../mesh/holdRadio';
import type {MeshNodeOta} from '../../../store/device/state';
import {say} from '../../../utils/say';
import {type ListContext, log} from '../list/context';
import type {ListedNode} from '../list/types';

/** Stands for a version that no node has told yet. */
export const UNKNOWN_VERSION = 'Ver';

/** Test firmware can always be replaced. */
export const isFwVerUpdatable = (
  {view}: Pick<ListContext, 'view'>,
  {version, newVersion}: {version: string; newVersion: string},
): boolean => !!view().device.meshModule?.isTestFw({fwVer: version}) || compareFwVer(newVersion, version) > 0;

export function isNodesUpdatable(
  context: ListContext,
  nodes: readonly ListedNode[] = context.listed(),
  meshOta: readonly MeshNodeOta[] = context.view().device.meshOta,
): boolean {
  const {fileVersion} = context.view().device;
  const entries = new Map(meshOta.map((entry) => [entry.meshAddress, entry]));
  return nodes.some(({a}) => {
    const entry = a === undefined ? undefined : entries.get(a);
    if (!entry) return false;
    const {version = UNKNOWN_VERSION, newVersion = fileVersion} = entry;
    return isFwVerUpdatable(context, {version, newVersion});
  });
}

async function updateOne(context: ListContext, node: MeshNode, firmware: Uint8Array): Promise<boolean> {
  const {view, actions} = context;
  const {meshModule: driver, fileVersion} = view().device;
  const {a: meshAddress, m: mac, i: nodeInfo} = node;
  // The runtime takes the end of one update for the end of all.
  actions.setMeshConfigStatus(true);
  actions.setMeshConnectStatus({connected: true, connectMeshAddress: meshAddress});
  try {
    if (!driver) throw new Error('There is no driver.');
    await driver.startOta({mac, firmware});
  } catch (failure) {
    log.warn(`${mac} was not updated:`, failure);
    actions.addMeshNodesOta({meshAddress, status: 'failure'});
    return false;
  }
  actions.addMeshNodesOta({meshAddress, version: fileVersion, status: 'success'});
  if (nodeInfo) {
    const info = driver.getNodeInfoWithNewFwVer({nodeInfo, newFwVer: fileVersion});
    actions.updateMeshNodeInfo({macAddress: mac, nodeInfo: info});
  }
  context.deselect(mac);
  return true;
}

/** Updates what is ticked, one after the other; what fails keeps its tick. */
export async function directOtaNodes(context: ListContext, firmware?: Uint8Array): Promise<void> {
  const {view, actions} = context;
  const chosen = context.selected() as readonly MeshNode[];
  if (!chosen.length) return say('SelectAOrMore');
  if (!firmware) return;
  const {connectMeshAddress} = view().device;
  const isLink = ({a}: MeshNode) => a === connectMeshAddress;
  let failed = 0;
  await holdRadio({actions, keepAwakeTag: 'ota'}, async () => {
    for (const node of [...chosen.filter(isLink), ...chosen.filter((each) => !isLink(each))]) {
      if (!(await updateOne(context, node, firmware))) failed++;
    }
    // The phone has spoken to single nodes; its link into the mesh is gone.
    view().device.meshModule?.idleMode({disconnect: true});
    actions.setMeshConnectStatus({connected: false});
  });
  actions.saveOtaRcvMasterComplete(true);
  say(failed ? 'SomeUpdateFail' : 'UpdateSuccessfully');
}
