import {VorentaController} from '../../../cloud/vorenta';
import {settingsOf} from '../../../cloud/vorenta/uploadGroup';
import type {CloudGroup, CloudLight} from '../../../common/cloudRecords';
import {nameLetters} from '../../../common/nameLetters';
import type {MeshConfig, MeshGroup} from '../../../common/records';
import {asRecord, asRecords} from '../../../store/device/input';
import {isPrivate} from '../../../store/device/meshes';
import {outcome} from '../../../store/outcome';
import {say} from '../../../utils/say';
import {readGroups} from '../shared/serverReads';
import {PATIENCE, TOLD_MS, type UploadRun} from './run';
import {hasNewGroups, newGroups, newMembers} from './waiting';

const {fetchPostCreateOneGroup} = VorentaController;

const isUploaded = (mesh: MeshConfig) => isPrivate(mesh) && !!mesh.cloudId;

type Known = ReadonlyMap<number, CloudGroup>;

/** The groups of the server, by their ids. Groups of the phone are bound to those of their names in the same network. */
async function groupsOnServer(run: UploadRun): Promise<Known> {
  const {groups} = asRecord<{groups: unknown}>((await readGroups(run.actions, run.isUnasked)).data);
  // An answer without a list says nothing: all that waits has to wait on.
  if (!Array.isArray(groups)) throw new Error('The answer holds no groups.');
  return new Map(asRecords<CloudGroup>(groups).flatMap((group) => (group.id ? [[group.id, group as CloudGroup]] : [])));
}

const namesOf = (known: Known) => [...known.values()].map(({name}) => name);

let lastSecond = 0;

/** No two groups get the same. */
function spareName(): string {
  lastSecond = Math.max(Math.floor(Date.now() / 1000), lastSecond + 1);
  return `G${lastSecond}`;
}

/** The name itself, or with a number where another group has it. */
function freeName(run: UploadRun, known: Known, name: string): string {
  const onPhone = run.meshes().flatMap(({b_screen_groups}) => b_screen_groups.map((group) => group.name));
  const taken = new Set([...namesOf(known), ...onPhone]);
  for (let number = 2; ; number++) {
    const end = ` ${number}`;
    const next = `${name.slice(0, nameLetters.group - end.length)}${end}`;
    if (!taken.has(next)) return next;
  }
}

const tellNewName = (name: string, newName: string) =>
  say('GroupNameExisted', {about: `${name} → ${newName}`, ms: TOLD_MS});

async function create(
  run: UploadRun,
  known: Known,
  {name: before, is_all_group}: MeshGroup,
  meshName: string,
): Promise<void> {
  const ask = (groupName: string) => fetchPostCreateOneGroup({groupName, ...PATIENCE});
  let name = before;
  if (!is_all_group && namesOf(known).includes(name)) {
    name = freeName(run, known, name);
    run.actions.renameNewGroup({name: before, newName: name});
    tellNewName(before, name);
  }
  try {
    await ask(name);
    return;
  } catch (failure) {
    if (is_all_group) return;
    run.failed(failure, `fetchPostCreateOneGroup ${name}`);
  }
  // The answer alone may have been lost.
  if (run.isOver() || namesOf(await groupsOnServer(run)).includes(name)) return;
  const newName = spareName();
  try {
    await ask(newName);
    run.actions.renameNewGroup({name, newName});
  } catch (failure) {
    run.failed(failure, `fetchPostCreateOneGroup ${name}`, `CreateGroup ${name} InMesh ${meshName}`);
  }
}

/** Only the phone's own networks have left the group; one that has lamps of others stays with the account. */
async function remove(run: UploadRun, known: Known, groupId: number): Promise<void> {
  const {actions} = run;
  const group = known.get(groupId);
  if (!group) {
    actions.forgetDisGroup(groupId);
    return;
  }
  const left = new Set(
    run.meshes().flatMap(({uploadDeleteGroupIds, cloudId}) => (uploadDeleteGroupIds?.includes(groupId) ? cloudId : [])),
  );
  const lights = asRecords<{light: CloudLight}>(group.lights).map(({light}) => asRecord<CloudLight>(light));
  const own = lights.filter(({networkId}) => left.has(networkId));
  if (own.length === lights.length) {
    await outcome(actions.deleteDisGroup, {groupId, isNoted: true});
    return;
  }
  const offlineNodeIds = own.flatMap(({id}) => id ?? []);
  if (offlineNodeIds.length) await outcome(actions.cloudGroupRemoveNodes, {groupId, offlineNodeIds, isNoted: true});
  actions.keepDisGroup(groupId);
}

/** Another group may have got the name meanwhile; then this one gets a number. */
async function rename(run: UploadRun, known: Known, {id: groupId, name}: MeshGroup & {id: number}): Promise<void> {
  const isTaken = [...known].some(([id, group]) => id !== groupId && group.name === name);
  const groupName = isTaken ? freeName(run, known, name) : name;
  if (isTaken) tellNewName(name, groupName);
  await outcome(run.actions.updateOneGroup, {groupId, groupName, group: {id: groupId, name: groupName}, isNoted: true});
}

/** Tells the server which groups are gone, new or renamed, and then who has joined or left them. */
export async function uploadGroups(run: UploadRun): Promise<void> {
  if (run.isOver() || !run.meshes().some(hasNewGroups)) return;
  const {actions} = run;
  /** The store has shown why. */
  const failed = (failure: unknown) => run.failed(failure, 'The groups on the server stay as they were:');
  const known = await groupsOnServer(run);

  for (const groupId of new Set(run.meshes().flatMap(({uploadDeleteGroupIds}) => uploadDeleteGroupIds ?? []))) {
    if (run.isOver()) return;
    await remove(run, known, groupId).catch(failed);
  }

  const renamed = new Map(
    run
      .meshes()
      .flatMap(({b_screen_groups}) =>
        b_screen_groups.flatMap((group) =>
          group.id && group.uploadName ? [[group.id, {...group, id: group.id}]] : [],
        ),
      ),
  );
  for (const group of renamed.values()) {
    if (run.isOver()) return;
    await rename(run, known, group).catch(failed);
  }

  const made = new Set<string>();
  for (const mesh of run.meshes().filter(isUploaded)) {
    const groups = newGroups(mesh).filter(({name}) => !made.has(name));
    if (groups.length) run.show(`group: ${groups.map(({name}) => name).join(',')}`);
    for (const group of groups) {
      if (run.isOver()) return;
      made.add(group.name);
      await create(run, known, group, mesh.c_client_config.name);
    }
  }
  if (made.size) await groupsOnServer(run);

  for (const mesh of run.meshes().filter(isUploaded)) {
    for (const group of mesh.b_screen_groups) {
      const {id: groupId, group_address: groupAddress, uploadDeleteIds: offlineNodeIds} = group;
      if (!groupId) continue;
      if (run.isOver()) return;
      const offlineNodesInAs = newMembers(mesh, group).filter(({id}) => id);
      if (offlineNodesInAs.length) {
        await outcome(actions.cloudGroupAddNodes, {groupId, groupAddress, offlineNodesInAs, isNoted: true}).catch(
          failed,
        );
      }
      if (offlineNodeIds?.length) {
        await outcome(actions.cloudGroupRemoveNodes, {groupId, offlineNodeIds, isNoted: true}).catch(failed);
      }
      // Last, as its members tell the server how many channels the group has.
      if (group.uploadSettings)
        await outcome(actions.updateOneGroup, {...settingsOf(group, groupId), isNoted: true}).catch(failed);
    }
  }
}
