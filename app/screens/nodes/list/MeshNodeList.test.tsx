import {act} from 'react';
import {Provider} from 'react-redux';
import {beforeEach, expect, test, vi} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import {bindActions} from '../../../cloud/actions';
import type {MeshNode} from '../../../common/records';
import {Text} from '../../../shell/widgets';
import {configureStore} from '../../../store/configureStore';
import {fakePhone} from '../../../store/storage/fakePhone';
import {nameText} from '../rows/rowTexts';
import {createNodeList} from './instance';
import {MeshNodeList} from './MeshNodeList';
import type {MeshNodeListProps} from './props';
import type {ListedNode, MeshNodeListInstance} from './types';
import {useHeldRows} from './useHeldRows';

// Each row draws its name once.
vi.mock('../rows/rowTexts', async (original) => {
  const texts = await original<typeof import('../rows/rowTexts')>();
  return {...texts, nameText: vi.fn(texts.nameText)};
});

const page = await drawing();
beforeEach(() => page.draw());

const macOf = (i: number) => `A4:C1:38:00:00:${String(i).padStart(2, '0')}`;
const devices = (count: number, first = 0) =>
  Array.from({length: count}, (_, i) => ({name: macOf(first + i), macAddress: macOf(first + i), type: 0}));

async function open(props: MeshNodeListProps = {}) {
  const store = configureStore(fakePhone().start().storage);
  const actions = bindActions(store.dispatch);
  let list: MeshNodeListInstance | undefined;
  const draw = (more: MeshNodeListProps = {}) =>
    page.draw(
      <Provider store={store}>
        <MeshNodeList
          refThis={(made) => {
            list = made;
          }}
          leftTypeRightName
          {...props}
          {...more}
        />
      </Provider>,
    );
  await draw();
  if (!list) throw new Error('The list was not handed over.');
  return {store, actions, draw, list, change: (work: () => void) => act(async () => work())};
}

const rows = () =>
  [...document.querySelectorAll('[role=checkbox]')].map((row) => row.getAttribute('aria-label')).slice(0, -1);

test('a row is drawn again for itself alone, and stays where it is while others come', async () => {
  const {actions, change} = await open();
  await change(() => actions.addMeshNodesUnclaimedBatch(devices(500)));
  const before = rows();
  expect(before.length).toBeGreaterThanOrEqual(10);
  vi.mocked(nameText).mockClear();
  await page.press(`QM_T7_D0L0, ${macOf(3)}`);
  expect(vi.mocked(nameText).mock.calls.map(([{m}]) => m)).toEqual([macOf(3)]);

  vi.mocked(nameText).mockClear();
  await change(() => actions.addMeshNodesUnclaimedBatch([...devices(3), ...devices(5, 600)]));
  expect(rows().slice(0, before.length)).toEqual(before);
  expect(vi.mocked(nameText).mock.calls.filter(([{m}]) => before.some((row) => row?.endsWith(m)))).toEqual([]);
});

const named = (text: string) => [...text].map((m) => ({m}) as ListedNode);
const Rows = ({nodes, isRunning, isNew}: {nodes: string; isRunning: boolean; isNew?: boolean}) => {
  const {rows: held, isDone} = useHeldRows(named(nodes), isRunning, isNew);
  return <Text>{held.map((each) => (isDone(each) ? `(${each.m})` : each.m)).join('')}</Text>;
};

test('no row moves while those above it are claimed, nor when the run is over', async () => {
  for (const [nodes, isRunning, expected, isNew] of [
    ['abcd', false, 'abcd'],
    ['abcd', true, 'abcd'],
    ['bcd', true, '(a)bcd'],
    ['xbd', true, '(a)b(c)dx'],
    ['xbd', false, '(a)b(c)dx'],
    ['xbdy', false, '(a)b(c)dxy'],
    ['bdy', false, 'bdy'],
    ['dy', true, '(b)dy'],
    ['dy', false, 'dy', true],
    ['y', true, '(d)y'],
    ['yd', true, 'dy'],
    ['yd', false, 'dy'],
    ['yd', false, 'yd', true],
  ] as const) {
    await page.draw(<Rows {...{nodes, isRunning, isNew}} />);
    expect(page.text()).toBe(expected);
  }
});

test('a device that has joined is done when the server knows it too', async () => {
  const {store, actions, change, list} = await open();
  await change(() => actions.addMeshNodesUnclaimedBatch(devices(3)));
  await page.press('Select all');
  const isShownAsClaimed = () => !!page.root.querySelector('[aria-label$="Claim successfully"]');
  const {run, fail} = createNodeList({getState: store.getState, actions, props: () => ({})}).context;
  await change(() => run.set({configing: true, macAddressProgress: macOf(1)}));
  await change(() => actions.addMeshNodesClaimed({...devices(1, 1)[0], meshAddress: 5, dhmKey: 'AB', elementCnt: 1}));
  expect(isShownAsClaimed()).toBe(false);
  expect(list.isAllBoxChecked()).toBe(true);
  await change(() => run.set({macAddressProgress: undefined}));
  expect(isShownAsClaimed()).toBe(true);
  // It could not be told to leave again.
  await change(() => fail(macOf(1), 'The server has refused this.'));
  expect(page.text()).toContain('The server has refused this.');
  expect(isShownAsClaimed()).toBe(false);
});

test.each<[string, Record<string, boolean>, string]>([
  ['Bluetooth is off', {bluetoothEnabled: false}, 'Please enable bluetooth'],
  ['the location is off', {systemLocationEnabled: false}, 'Please enable system location'],
  ['nobody has looked yet', {}, 'Scan new device0Search'],
])('an empty list says that %s', async (_, {bluetoothEnabled = true, systemLocationEnabled = true}, text) => {
  const {actions, change} = await open();
  await change(() => {
    actions.setBluetoothStatus(bluetoothEnabled);
    actions.setSystemLocationStatus(systemLocationEnabled);
  });
  expect(page.text()).toContain(text);
});

const node = (a: number) => ({a, m: macOf(a), n: `Lamp ${a}`, t: 0, k: '', e: 1, i: ''}) as MeshNode;

test('ticks of members go when the members change, unless they are to stay', async () => {
  const {draw, list, change} = await open({isClaimed: true, nodesInGroup: [node(1), node(2)], keepSelected: true});
  await change(() => list.onCheckBox(node(2)));
  await change(() => list.onCheckBox(node(1)));
  expect(list.isAllBoxChecked()).toBe(true);
  await draw({nodesInGroup: [node(2), node(3)]});
  expect(list.getSelected().map(({a}) => a)).toEqual([2]);
  await draw({nodesInGroup: [node(2)], keepSelected: false});
  expect(list.getSelectedLength()).toBe(0);
});
