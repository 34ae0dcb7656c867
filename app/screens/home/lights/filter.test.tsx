/*
 * Drives the filter dialog through the texts a user would press and checks what reaches its save
 * and clear callbacks. `open` mounts a dialog and shows it through its ref, then `choose` opens a
 * field and picks an option. The tests share one page, so `open` has to run first in each of them.
 */
import {act, createRef} from 'react';
import {expect, it, vi} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import {putInUse} from '../../../configs/inUse';
import {NodesFilterDialog, type NodesFilterDialogHandle, type NodesFilterRequest} from './NodesFilterDialog';

putInUse({locale: 'en-US'});
const page = await drawing();

async function open(request: Partial<NodesFilterRequest>) {
  const dialog = createRef<NodesFilterDialogHandle>();
  const [saveCb, clearCb] = [vi.fn(), vi.fn()];
  // An empty draw comes first; otherwise React could keep the previous test's dialog along with
  // its choices.
  await page.draw();
  await page.draw(<NodesFilterDialog ref={dialog} />);
  await act(async () =>
    dialog.current?.show({
      meshNames: ['Tower'],
      groupNames: ['Hall', 'Kitchen'],
      lightStatuses: [{label: 'Online', value: 'online'}],
      filterMeshName: '',
      filterGroupName: '',
      filterLightStatus: '',
      isCloudCtrl: true,
      saveCb,
      clearCb,
      ...request,
    }),
  );
  return {saveCb, clearCb};
}

/**
 * A field is found by its label and its present value, so `field` must name what stands there
 * before the press.
 */
async function choose(field: string, option: string) {
  await page.press(field);
  await page.press(option);
}

it('hands back what was chosen, with what the phone itself cannot filter by', async () => {
  const {saveCb} = await open({filterMeshName: 'Tower', isCloudCtrl: false});
  // Neither mesh nor status is offered here, yet the mesh name that was already set must come back
  // unchanged on Confirm.
  expect([page.find('Mesh name, Tower'), page.find('Status, All statuses')]).toEqual([undefined, undefined]);
  await choose('Group name, All groups', 'Kitchen');
  await page.press('Confirm');
  expect(saveCb.mock.calls).toEqual([[{filterMeshName: 'Tower', filterGroupName: 'Kitchen', filterLightStatus: ''}]]);
});

it('tells nobody of a choice that changes nothing', async () => {
  const {saveCb, clearCb} = await open({filterGroupName: 'Hall'});
  await choose('Group name, Hall', 'Kitchen');
  // The choice ends where it began, so Confirm has to compare values; noting that something was
  // pressed would not do.
  await choose('Group name, Kitchen', 'Hall');
  await page.press('Confirm');
  expect([saveCb.mock.calls, clearCb.mock.calls]).toEqual([[], []]);
});

it('clears at once and stays open; only what is chosen afterwards counts', async () => {
  const {saveCb, clearCb} = await open({filterGroupName: 'Hall'});
  await page.press('Clear');
  await page.press('Clear');
  expect(clearCb).toHaveBeenCalledTimes(1);
  expect(page.find('Group name, All groups')).toBeDefined();
  // After a clear, the empty filter is what Confirm compares with, so there is nothing to save.
  await page.press('Confirm');
  expect(saveCb).not.toHaveBeenCalled();
});
