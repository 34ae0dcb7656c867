/*
 * Plays a server that can be switched off, and checks that changes to a group made meanwhile reach
 * it later. The test first creates a group and lets one lamp join without the server, then
 * exchanges that lamp for another during a second failure. After each return of the server its own
 * list of members is compared, not the records of the phone. At the end no message may have been
 * shown, and no further request may follow.
 */
import {expect, test} from 'vitest';
import {scriptServer} from '../cloud/scriptedServer';
import {newGroupState} from '../common/newGroup';
import type {MeshGroup} from '../common/records';
import {joinGroup, leaveGroup} from '../store/device/programParts';
import {startClaiming} from './claims/testClaims';
import {pass} from './testPhone';

interface CloudGroup {
  id: number;
  name: string;
  lights: {light: {id: number; networkId: number; macAddress: string; unicastAddress: number}}[];
}

test('a group that was made without the server, and who joined or left one then, is told as soon as the server answers', async () => {
  const app = await startClaiming({
    isCloudLogin: true,
    prepare(mesh) {
      // With ids equal to the mesh addresses, the members at the server can be compared directly
      // with the 1 and 2 used below.
      for (const node of mesh.b_virtual_screens) node.id = node.a;
    },
  });
  const {actions, mesh, driver, shown} = app;
  const groups: CloudGroup[] = [];
  let isThere = false;
  const lightOf = (id: number) => {
    const {m: macAddress, a: unicastAddress} = app.node(id);
    return {light: {id, networkId: 7, macAddress, unicastAddress}};
  };
  const {asked} = scriptServer(({url, method = 'GET', json, fail}) => {
    const {groupName, groupId, lightIds = []} = (json ?? {}) as Record<string, never> & {lightIds?: number[]};
    const group = groups.find(({id}) => id === groupId);
    const path = new URL(url).pathname;
    if (!isThere) return fail();
    if (path.endsWith('/groups/list')) return {data: {groups}};
    // The first group gets the id 70, the next would get 71.
    if (path.endsWith('/group')) groups.push({id: 70 + groups.length, name: groupName, lights: []});
    if (path.endsWith('/group/items') && group) {
      // The lights named are taken out first and put back only by a POST. Joining twice thus
      // leaves one entry, and another method just removes them.
      group.lights = group.lights.filter(({light}) => !lightIds.includes(light.id));
      if (method.toUpperCase() === 'POST') group.lights.push(...lightIds.map(lightOf));
    }
    return {data: {}};
  });
  actions.saveGotDataFromServer(true);
  const find = () => mesh().b_screen_groups.find(({name}) => name === 'Pergola') as MeshGroup;
  /** at the server */
  const members = () => groups.find(({name}) => name === 'Pergola')?.lights.map(({light}) => light.id);
  const join = (a: number) => actions.saveMeshGroup(joinGroup(find(), [a], driver()), true, [a]);

  actions.saveMeshGroup({name: 'Pergola', group_address: 0xc009, ...newGroupState()} as MeshGroup);
  join(1);
  await pass(15_000);
  isThere = true;
  await pass(25_000);
  expect(members()).toEqual([1]);

  isThere = false;
  join(2);
  // Both changes fall into the failure, so the server still has [1] and has to arrive at [2].
  actions.saveMeshGroup(leaveGroup(find(), new Set([1])), true, undefined, [1]);
  await pass(15_000);
  isThere = true;
  await pass(25_000);
  expect(members()).toEqual([2]);
  expect(shown).toEqual([]);
  // A minute without another request shows that nothing is still held to be owed.
  const told = asked.length;
  await pass(60_000);
  expect(asked).toHaveLength(told);
});
