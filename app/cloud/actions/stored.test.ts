import {expect, it, vi} from 'vitest';
import {configureStore} from '../../store/configureStore';
import {macOf, sampleGroup, sampleMesh, sampleNode} from '../../store/device/sampleMesh';
import {type Actions, bindActions} from '.';

const lamp = {m: macOf(5)};
const hall = {name: 'Hall'};
const edits: ((actions: Actions) => void)[] = [
  (actions) => actions.saveMeshNode({...lamp, n: 'Desk'}),
  (actions) => actions.saveMeshNodes([{...lamp, n: 'Window'}]),
  (actions) => actions.setNodeSwGroupAddr({macAddress: lamp.m, groupAddresses: [0xc001]}),
  (actions) => actions.setNodeParticular({macAddress: lamp.m, particular: {l: 100}}),
  (actions) => actions.alignSomeNodes([sampleNode(6), sampleNode(5)]),
  (actions) => actions.saveMeshGroup({...hall, location_image: 'garden'}),
  (actions) => actions.noteOneGroup({group: {...hall, level: 7}}),
  (actions) => actions.renameNewGroup({...hall, newName: 'Foyer'}),
  (actions) => actions.delMeshGroup({name: 'Foyer'}),
  (actions) => actions.saveMisc({joining: {m: macOf(9), a: 9}}),
  (actions) => actions.addMeshNodesClaimed({macAddress: macOf(9), meshAddress: 9, dhmKey: 'key', name: 'New', type: 7}),
  (actions) => actions.forceDelMeshNode(sampleNode(5), false),
  (actions) => actions.clearAllUploadDeleteNodeIds(),
  (actions) => actions.saveMeshConfig({meshId: 1, meshConfig: {name: 'Office'}}),
];

it('stores each edit of lamps, groups and networks at once', async () => {
  vi.useFakeTimers();
  let stored: unknown;
  const setItem = async (_: string, {ndata}: {ndata: unknown}) => {
    stored = ndata;
  };
  const store = configureStore({setItem} as never);
  const mesh = sampleMesh(1, {
    createType: 'offlineCreated',
    b_screen_groups: [...sampleMesh(1).b_screen_groups, sampleGroup('Hall')],
    b_virtual_screens: [sampleNode(5), sampleNode(6)],
  });
  store.dispatch({type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload: {device: {ndata: [mesh], current: 0}}} as never);
  const actions = bindActions(store.dispatch);
  for (const edit of edits) {
    const before = store.getState().device.ndata;
    edit(actions);
    await vi.advanceTimersByTimeAsync(100);
    const {ndata} = store.getState().device;
    expect(ndata, `${edit} changes something`).not.toBe(before);
    expect(stored === ndata, `${edit} is stored`).toBe(true);
  }
  vi.useRealTimers();
});
