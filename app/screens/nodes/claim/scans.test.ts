/*
 * Opens a list of new lamps while a removal still holds the radio, and checks that its scan hears
 * a lamp after that removal is over.
 */
import {expect, test} from 'vitest';
import {takeRadio, whileLeaving} from '../../../mesh/holdRadio';
import {openSite} from '../../../runtime/claims/testSite';
import {pass} from '../../../runtime/testPhone';
import {sleepMs} from '../../../utils/timing';
import {openList} from '../testList';

test('a list of new lamps that is opened while another one leaves goes on when that has left', async () => {
  const {building, actions, device, macs, ...site} = await openSite(1);
  // The lamp is dark for the first second and the removal takes 300 ms, so it can be heard only by
  // a scan that outlasts the removal.
  building.change(macs[0], {isPowered: false});
  void whileLeaving({actions}, () => sleepMs(300));
  // As the page does it.
  const page = takeRadio({actions, driver: device().meshModule, newcomer: ''});
  const {list} = openList({actions, ...site});
  void list.refreshMeshNodes();
  await pass(1000);
  building.change(macs[0], {isPowered: true});
  await pass(5000);
  expect(list.getNodes().map(({m}) => m)).toContain(macs[0]);
  page.giveBack();
});
