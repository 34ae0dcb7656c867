/*
 * Brings the server's list of a network's devices in line with the phone's: removals first, then
 * new lights, new gateways and finally the phone itself. The server's detail is read at the start,
 * again after removals were asked for, and once more at the end. Refused requests are reported
 * through the run and the work goes on; only an address in the range of phones makes uploadDevices
 * return false. The mesh is fetched again through run.latest, because each reading may have
 * changed it.
 */
import {VorentaController} from '../../../cloud/vorenta';
import {withoutRefused} from '../../../cloud/vorenta/withoutRefused';
import type {NetworkDetail} from '../../../common/cloudRecords';
import {isPhoneUnregistered, phoneIdentity, registerPhone} from '../../../common/phoneRegistration';
import type {MeshConfig, MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {asRecord} from '../../../store/device/input';
import {goneIn, removedIn} from '../../../store/device/removedDevices';
import {readNetwork} from '../shared/serverReads';
import {log, PATIENCE, type UploadRun} from './run';
import {hasNewDevices, newGateways, newLights} from './waiting';

/** One request carries the keys of so many devices, since phones send slowly. */
const BATCH = 100;

const {fetchDelNodes, fetchPostAddNodes} = VorentaController;

const namesOf = (nodes: readonly MeshNode[]) => nodes.map(({n}) => n).join(',');

const detailOf = async (run: UploadRun, networkId: number) =>
  asRecord<NetworkDetail>((await readNetwork(run.actions, networkId, run.isUnasked)).data);

/** Gives the MACs of those that the server still has. */
async function uploadRemovals(
  run: UploadRun,
  mesh: MeshConfig & {cloudId: number},
  detail: Partial<NetworkDetail>,
): Promise<Set<string | undefined>> {
  const latest = run.latest(mesh);
  const removed = latest.uploadDeleteNodeIds ?? [];
  const stillThere = removedIn(detail, latest);
  if (removed.length) run.show(`light: ${removed.join(',')}`);
  // A request names a single nodeType, so each kind gets its own.
  for (const nodeType of new Set(stillThere.map(({kind}) => kind))) {
    const devices = stillThere.flatMap(({kind, device}) => (kind === nodeType ? device : []));
    // Devices without an id cannot be named to the server and are left out.
    const offlineNodeIds = devices.flatMap(({id}) => id ?? []);
    try {
      await fetchDelNodes({networkId: mesh.cloudId, nodeType, offlineNodeIds, ...PATIENCE});
    } catch (failure) {
      // Noted only, so the other kinds still get their turn.
      run.failed(failure, 'fetchDelNodes', `DelNodesInMesh ${mesh.c_client_config.name}`);
    }
  }
  // Only the network itself tells what has become of them.
  const after = stillThere.length ? await detailOf(run, mesh.cloudId) : detail;
  const gone = goneIn(after, latest);
  if (gone.length) run.actions.clearAllUploadDeleteNodeIds(gone);
  // A device without an id counts as still there, since nothing shows that it has gone.
  return new Set(stillThere.flatMap(({device: {id, macAddress}}) => (id && gone.includes(id) ? [] : macAddress)));
}

/** Tells the server which devices have left the mesh and which have joined it. False ends the whole upload. */
export async function uploadDevices(run: UploadRun, mesh: MeshConfig & {cloudId: number}): Promise<boolean> {
  if (!hasNewDevices(mesh)) return true;
  const {cloudId: networkId} = mesh;
  const {name} = mesh.c_client_config;
  // Devices that are registered already get their ids.
  const detail = await detailOf(run, networkId);

  const notRemoved = await uploadRemovals(run, mesh, detail);
  const steps = [
    {nodeType: 'light', nodes: newLights(run.latest(mesh)), about: `AddNodesInMesh ${name}`},
    {nodeType: 'gateway', nodes: newGateways(run.latest(mesh)), about: `AddGatewaysInMesh ${name}`},
  ] as const;
  for (const {nodeType, nodes: found, about} of steps) {
    // One that has come back would be taken for the one that is to be removed.
    const nodes = found.filter(({m}) => !notRemoved.has(m));
    // Checked for each kind in turn, so lights may already be uploaded when a gateway stops the
    // upload.
    const phoneLike = nodes.find(({a}) => a >= config.meshAddressMinApp);
    if (phoneLike) {
      const {m, a} = phoneLike;
      log.error(`为什么前端 uploadData ${nodeType} 即将耗尽地址池？请调试 BUG ，现已停止继续上传`, m, a);
      return false;
    }
    const add = withoutRefused<MeshNode>(
      (part) => fetchPostAddNodes({networkId, nodeType, nodes: part, ...PATIENCE}),
      (failure) => run.failed(failure, 'fetchPostAddNodes', about),
      run.isOver,
    );
    // 250 devices go as 100, 100 and 50, one batch after the other.
    for (let first = 0; first < nodes.length; first += BATCH) {
      const batch = nodes.slice(first, first + BATCH);
      run.show(`${nodeType}: ${namesOf(batch)}`);
      await add(batch);
    }
  }

  const {meshAddressOfApp: address = 0} = mesh;
  // A failed registration is noted and does not change the result.
  if (isPhoneUnregistered(run.latest(mesh)) && !run.isOver()) {
    run.show(` APP@${address}`);
    await registerPhone(VorentaController, networkId, phoneIdentity(), address).catch((failure) =>
      run.failed(failure, 'fetchPostAddNodes', `AddMobileInMesh ${name}`),
    );
  }
  if (!run.isOver()) await readNetwork(run.actions, networkId, run.isUnasked);
  return true;
}
