/*
 * Adds a light string without channel data to a group and checks that the record holds it within a
 * second.
 */
import {expect, test} from 'vitest';
import {getNodesInGroup} from '../../../common/groupQueries';
import {pass, startStrings} from '../../../effects/testStrings';
import {openList} from '../testList';

test('light strings join a group at once, and are asked for no channels, which they lack', async () => {
  const app = await startStrings({
    prepare(mesh) {
      // As they are after a claim.
      for (const node of mesh.b_virtual_screens) node.c = undefined;
    },
  });
  const {list, tick} = openList(app, {isClaimed: true, group: app.group('Balcony')});
  tick(app.node(3).m);
  void list.add2Group();
  await pass(1000);
  // Comparing the whole list of messages also proves that no other notice, such as a failure, came
  // between.
  expect(app.shown.map(({text1}) => text1)).toEqual(['Adding, please wait', 'Add successfully']);
  expect(getNodesInGroup({group: app.group('Balcony'), nodesFetched: [app.node(3)]})).toHaveLength(1);
});
