// Firmware of the listed nodes: which can be replaced, and the way to each node over its own connection.

import {compareFwVer} from '../../../common/firmwareVersions';
import {checkNodeIsLightString} from '../../../common/nodeKinds';
import type {MeshNode} from '../../../common/records';
import {holdRadio} from '../../../mesh/holdRadio';
import {uptime} from '../../../platform/uptime';
import type {MeshNodeOta} from '../../../store/device/state';
import {say} from '../../../utils/say';
import {sleepMs} from '../../../utils/timing';
import {type ListContext, log} from '../list/context';
import type {ListedNode} from '../list/types';

/** Stands for a version that no node has told yet. */
export const UNKNOWN_VERSION = 'Ver';

const MOST_RESTART_MS = 40_000;
const ASK_AGAIN_MS = 3000;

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

function noteFailed({actions, noteUpdate}: ListContext, {a: meshAddress, m: mac}: MeshNode): void {
  actions.addMeshNodesOta({meshAddress, status: 'failure'});
  noteUpdate(mac, {status: 'failure'});
}

/** Gives whether the node has taken the image. It starts again with it then. */
async function updateOne(context: ListContext, node: MeshNode, firmware: Uint8Array): Promise<boolean> {
  const {view, actions, noteUpdate} = context;
  const {meshModule: driver} = view().device;
  const {a: meshAddress, m: mac} = node;
  actions.saveOtaRcvMasterProgress(0);
  noteUpdate(mac, {isUnderWay: true});
  actions.setMeshConnectStatus({connected: true, connectMeshAddress: meshAddress});
  try {
    if (!driver) throw new Error('There is no driver.');
    await driver.startOta({mac, firmware});
    noteUpdate(mac, {progress: 100});
    return true;
  } catch (failure) {
    log.warn(`${mac} was not updated:`, failure);
    noteFailed(context, node);
    return false;
  }
}

/**
 * Waits until the nodes are back in the mesh and tell the new version themselves; gives those that do. Light strings alone
 * are asked: the others do not tell their version there, nor does who has no mesh yet, and the driver's word counts.
 */
async function confirm({view, props}: ListContext, nodes: readonly MeshNode[]): Promise<readonly MeshNode[]> {
  if (!props().isClaimed) return nodes;
  const isNew = (node: MeshNode) => {
    const {meshOta, fileVersion} = view().device;
    return (
      !checkNodeIsLightString({node}) ||
      meshOta.some(({meshAddress, version}) => meshAddress === node.a && version === fileVersion)
    );
  };
  for (const end = uptime() + MOST_RESTART_MS; !nodes.every(isNew) && uptime() < end; ) {
    await sleepMs(ASK_AGAIN_MS);
    const {connected, meshModule} = view().device;
    if (connected) meshModule?.getFirmwareVersion({});
  }
  return nodes.filter(isNew);
}

function noteUpdated(
  {view, actions, deselect, noteUpdate}: ListContext,
  {a: meshAddress, m: mac, i: nodeInfo}: MeshNode,
): void {
  const {fileVersion, meshModule: driver} = view().device;
  actions.addMeshNodesOta({meshAddress, version: fileVersion, status: 'success'});
  noteUpdate(mac, {status: 'success', version: fileVersion});
  if (nodeInfo && driver) {
    const info = driver.getNodeInfoWithNewFwVer({nodeInfo, newFwVer: fileVersion});
    actions.updateMeshNodeInfo({macAddress: mac, nodeInfo: info});
  }
  deselect(mac);
}

/** Updates what is ticked, one after the other; what fails keeps its tick. */
export async function directOtaNodes(context: ListContext, firmware?: Uint8Array): Promise<void> {
  const {view, actions} = context;
  const chosen = context.selected() as readonly MeshNode[];
  if (!chosen.length) return say('SelectAOrMore');
  if (!firmware) return;
  const {connectMeshAddress} = view().device;
  const isLink = ({a}: MeshNode) => a === connectMeshAddress;
  const updated: MeshNode[] = [];
  for (const {m} of chosen) context.noteUpdate(m, {});
  const stayAwake = {actions, keepAwakeTag: 'ota'};
  // A logout ends the driver, and a node that is getting its image would never be done.
  await holdRadio({...stayAwake, leavesRadio: true, holdsNetwork: 'Waiting'}, async (isStopped) => {
    await holdRadio(stayAwake, async () => {
      for (const node of [...chosen.filter(isLink), ...chosen.filter((each) => !isLink(each))]) {
        if (isStopped()) break;
        if (await updateOne(context, node, firmware)) updated.push(node);
      }
      // The phone has spoken to single nodes; its link into the mesh is gone.
      view().device.meshModule?.idleMode({disconnect: true});
      actions.setMeshConnectStatus({connected: false});
    });
    const confirmed = new Set(await confirm(context, updated));
    for (const node of updated) {
      if (confirmed.has(node)) noteUpdated(context, node);
      else noteFailed(context, node);
    }
    say(confirmed.size < chosen.length ? 'SomeUpdateFail' : 'UpdateSuccessfully');
  });
}
