/*
 * Runs the profile dialog of a lamp from the question to the written profile, in an app with a
 * simulated building. `open` starts the app and collects the requests that `editProfile` would
 * open a dialog with; a test then plays the user by calling `saveCb` on one of them. Time has to
 * be moved on after each step before the records, the lamp or the last text are looked at.
 */
import {expect, test} from 'vitest';
import {vorentaPackets} from '../../mesh/packets/vorenta';
import {pass, startApp} from '../../runtime/testPhone';
import {editProfile, type ProfileToEdit} from './editProfile';

const {VD_NODE_PROFILE_CFG_SET} = vorentaPackets;

async function open(address: number) {
  const app = await startApp();
  const {store, actions, node} = app;
  await pass(8000);
  const requests: ProfileToEdit[] = [];
  const show = () => {
    // Not awaited, since it settles only while time passes below; `editProfile` catches its
    // failures itself and tells them as texts.
    void editProfile({getState: store.getState, actions, node: node(address)}, (request) => requests.push(request));
    return pass(8000);
  };
  return {
    ...app,
    requests,
    show,
    last: () => app.shown.at(-1)?.text2 || app.shown.at(-1)?.text1,
    // Looks the node up anew at each call, so it shows what has been saved since.
    channels: () => node(address).c,
  };
}

test('a new profile reaches the lamp, and the app goes by its channels', async () => {
  const {building, requests, show, channels} = await open(5);
  await show();
  const [{profile, saveCb, ...look}] = requests;
  expect(look).toMatchObject({maxChannel: 5, canModifyDriverType: true, disableModifyChannel: false});
  const isSaved = saveCb({...profile, channel: 2});
  // `saveCb` resolves once the lamp has the profile, but the records follow in `followUp`, which
  // it does not wait for. This time covers both.
  await pass(3000);
  expect([await isSaved, building.device(5).levels.length, channels()]).toEqual([true, 2, 2]);
});

test('the group of the lamp follows its channels, whichever group is selected', async () => {
  const {mesh, device, requests, show} = await open(3);
  const widths = () => Object.fromEntries(mesh().b_screen_groups.map(({name, maxChannel}) => [name, maxChannel]));
  const before = widths();
  expect([before.Corridor, device().meshGroupSelected?.name]).not.toEqual([2, 'Corridor']);
  await show();
  requests[0].saveCb({...requests[0].profile, channel: 2});
  await pass(3000);
  // Comparing the whole map also proves that no other group has changed its width.
  expect(widths()).toEqual({...before, Corridor: 2});
});

test('of several lamps whose profiles are asked for the last one opens, whichever answers first', async () => {
  const {store, actions, node, building, requests, show} = await open(5);
  // Lamp 3 is asked first and answers 2 s late, after lamp 5 has replaced it in `latest`. Its
  // answer still arrives within the 8 s of `show` and must open nothing.
  building.order({kind: 'late', ms: 2000, mac: node(3).m});
  void editProfile({getState: store.getState, actions, node: node(3)}, (request) => requests.push(request));
  await show();
  expect(requests.map(({title}) => title)).toEqual([node(5).n]);
});

test('what a lamp has not taken is not what the app goes by', async () => {
  const {building, device, actions, stack, requests, show, last, channels} = await open(5);
  await show();
  const [{profile, saveCb}] = requests;
  building.order({kind: 'lost', of: VD_NODE_PROFILE_CFG_SET.opcode});
  const isSaved = saveCb({...profile, channel: 2});
  // Longer than the 7 s that `requestOf` allows for an answer over the mesh.
  await pass(8000);
  expect(await isSaved).toBe(false);
  expect([last(), channels()]).toEqual(['Timeout, please try again', 5]);

  building.change(building.device(5).mac, {isPowered: false});
  actions.setMeshConfigStatus(true);
  stack.dropLink();
  await pass(1000);
  expect(device().connected).toBe(false);
  // This callback dates from when the link was up. `save` reads the state again through
  // `requestOf`, so it notices that the link is gone.
  saveCb({...profile, channel: 3});
  await pass(16_000);
  expect([last(), channels()]).toEqual(['Not yet connected, can be retried later', 5]);
  await show();
  await pass(16_000);
  // Still one request: without a link the profile cannot be read, and no second dialog opens.
  expect([last(), requests.length]).toEqual(['Not yet connected, can be retried later', 1]);
});
