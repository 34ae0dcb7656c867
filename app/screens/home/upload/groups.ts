import {VorentaController} from '../../../cloud/vorenta';
import {settingsOf} from '../../../cloud/vorenta/uploadGroup';
import type {CloudGroup} from '../../../common/cloudRecords';
import type {MeshConfig, MeshGroup} from '../../../common/records';
import {asRecord, asRecords} from '../../../store/device/input';
import {outcome} from '../../../store/outcome';
import {readGroups} from '../shared/serverReads';
import {PATIENCE, type UploadRun} from './run';
import {hasNewGroups, isMadeHere, newGroups, newMembers} from './waiting';

const {fetchPostCreateOneGroup} = VorentaController;

const isUploaded = (mesh: MeshConfig) => isMadeHere(mesh) && !!mesh.cloudId;

/** The groups of the server, by their ids. Groups of the phone are bound to those of their names. */
async function namesOnServer(run: UploadRun): Promise<Map<number, string>> {
  const {groups} = asRecord<{groups: unknown}>((await readGroups(run.actions)).data);
  // An answer without a list says nothing: all that waits has to wait on.
  if (!Array.isArray(groups)) throw new Error('The answer holds no groups.');
  return new Map(asRecords<CloudGroup>(groups).flatMap(({id, name = ''}) => (id ? [[id, name]] : [])));
}

let lastSecond = 0;

/** No two groups get the same. */
function spareName(): string {
  lastSecond = Math.max(Math.floor(Date.now() / 1000), lastSecond + 1);
  return `G${lastSecond}`;
}

async function create(run: UploadRun, {name, is_all_group}: MeshGroup, meshName: string): Promise<void> {
  const ask = (groupName: string) => fetchPostCreateOneGroup({groupName, ...PATIENCE});
  try {
    await ask(name);
    return;
  } catch (failure) {
    if (is_all_group) return;
    run.failed(failure, `fetchPostCreateOneGroup ${name}`);
  }
  // The answer alone may have been lost.
  if (run.isOver() || [...(await namesOnServer(run)).values()].includes(name)) return;
  const newName = spareName();
  try {
    await ask(newName);
    run.actions.saveMeshGroup({name, newName}, true);
  } catch (failure) {
    run.failed(failure, `fetchPostCreateOneGroup ${name}`, `CreateGroup ${name} InMesh ${meshName}`);
  }
}

/** Tells the server which groups are gone and which are new, and then who has joined or left them. */
export async function uploadGroups(run: UploadRun): Promise<void> {
  if (run.isOver() || !run.meshes().some(hasNewGroups)) return;
  const {actions} = run;
  /** The store has shown why. */
  const failed = (failure: unknown) => run.failed(failure, 'The groups on the server stay as they were:');
  const known = await namesOnServer(run);

  for (const groupId of new Set(run.meshes().flatMap(({uploadDeleteGroupIds}) => uploadDeleteGroupIds ?? []))) {
    if (run.isOver()) return;
    if (known.has(groupId)) await outcome(actions.deleteDisGroup, {groupId}).catch(failed);
    else actions.forgetDisGroup(groupId);
  }

  const made = new Set<string>();
  for (const mesh of run.meshes().filter(isUploaded)) {
    const groups = newGroups(mesh).filter(({name}) => !made.has(name));
    if (groups.length) run.show(`group: ${groups.map(({name}) => name).join(',')}`);
    for (const group of groups) {
      if (run.isOver()) return;
      made.add(group.name);
      await create(run, group, mesh.c_client_config.name);
    }
  }
  if (made.size) await namesOnServer(run);

  for (const mesh of run.meshes().filter(isUploaded)) {
    for (const group of mesh.b_screen_groups) {
      const {id: groupId, group_address: groupAddress, uploadDeleteIds: offlineNodeIds} = group;
      if (!groupId) continue;
      if (run.isOver()) return;
      const offlineNodesInAs = newMembers(mesh, group).filter(({id}) => id);
      if (offlineNodesInAs.length) {
        await outcome(actions.cloudGroupAddNodes, {groupId, groupAddress, offlineNodesInAs}).catch(failed);
      }
      if (offlineNodeIds?.length) {
        await outcome(actions.cloudGroupRemoveNodes, {groupId, offlineNodeIds}).catch(failed);
      }
      // Last, as its members tell the server how many channels the group has.
      if (group.uploadSettings) await outcome(actions.updateOneGroup, settingsOf(group, groupId)).catch(failed);
    }
  }
}
