import {expect, test, vi} from 'vitest';
import {makeImage, offeredImages} from '../../../../simulator/firmwareImages';
import {isLatest} from '../../../mesh/firmware/images';
import {provide} from '../../../platform/backing';
import {objectStorage} from '../../../platform/objectStorage';
import {startClaiming} from '../../../runtime/claims/testClaims';
import {pass} from '../../../runtime/testPhone';
import {createUpdates, type ListedUpdate} from './updates';

const [FIRST, SECOND] = ['A4:C1:38:00:10:01', 'A4:C1:38:00:10:02'];

const offered: typeof objectStorage.list = async (_access, _bucket, prefix) =>
  [...offeredImages.keys()].filter((key) => key.startsWith(prefix));

/** Two lamps were found by their codes, and shall get the newest firmware. `taken`: another phone is connected to this one */
async function openPage({list = offered, taken}: {list?: typeof offered; taken?: string} = {}) {
  const app = await startClaiming({isCloudLogin: true});
  const awake = new Set<string>();
  let key = '';
  vi.spyOn(objectStorage, 'list').mockImplementation(list);
  vi.spyOn(objectStorage, 'download').mockImplementation(async (_access, _bucket, asked) => {
    key = asked;
  });
  const image = () => makeImage(offeredImages.get(key) ?? {type: '', version: ''});
  vi.spyOn(objectStorage, 'size').mockImplementation(async () => image().length);
  provide({
    files: {readBytes: async () => image(), remove: async () => undefined},
    keepAwake: {activate: (tag) => awake.add(tag), deactivate: (tag) => awake.delete(tag)},
  });

  let devices: readonly ListedUpdate[] = [];
  const openAgain = () =>
    createUpdates({
      getState: app.store.getState,
      actions: app.actions,
      changed(next) {
        devices = next;
      },
    });
  const page = openAgain();
  const ticked = () => devices.flatMap(({mac, isSelected}) => (isSelected ? mac : []));
  for (const mac of [FIRST, SECOND]) {
    void page.look(mac);
    await pass(10_000);
  }
  if (taken) app.building.order({kind: 'refused', of: 'connect', mac: taken});
  void page.readVersions();
  await pass(20_000);
  for (const {mac, images} of devices) page.pick(mac, 'LIGHT_PROXY', images[0]?.latestVersion ?? '');
  return {...app, page, openAgain, awake, ticked, states: () => devices};
}

test('one lamp of two fails: it alone stays ticked, and the next run finishes it', async () => {
  const {page, building, ticked, states, awake} = await openPage();
  expect(ticked()).toEqual([FIRST, SECOND]);
  building.order({kind: 'refused', of: 'ImageInfo', mac: FIRST});
  void page.start(true);
  await pass(60_000);
  expect(ticked()).toEqual([FIRST]);
  expect(states().map(({status}) => status?.end)).toEqual(['failed', 'done']);
  expect(states().map(({isInRun}) => isInRun)).toEqual([true, true]);
  building.endFaults();
  page.toggleSelected(SECOND);
  void page.tryAgain();
  await pass(60_000);
  expect([ticked(), [...awake]]).toEqual([[], []]);
  expect(states().map(({status, isInRun}) => [status?.end, isInRun])).toEqual([
    ['done', true],
    ['done', false],
  ]);
  page.close();
});

test('while a lamp gets its image the phone connects to the next, and both start again meanwhile', async () => {
  const {page, states, building} = await openPage();
  building.setPhone({connectMs: [2000, 2000]});
  const begun = Date.now();
  void page.start(true);
  const seen = new Set<string>();
  while (!states().every(({status}) => status?.end)) {
    await pass(100);
    for (const {mac, status} of states())
      if ((status?.percent ?? 0) > 20 || status?.end) seen.add(`${mac} ${status?.end ?? 'sent'}`);
  }
  expect([...seen]).toEqual([`${FIRST} sent`, `${SECOND} sent`, `${FIRST} done`, `${SECOND} done`]);
  expect(Date.now() - begun).toBeLessThan(20_000);
  page.close();
});

test('an update of two lamps goes on while another app is in front', async () => {
  const {page, states, go} = await openPage();
  void page.start(true);
  await pass(2000);
  go('background');
  await pass(40_000);
  expect(states().map(({status}) => status?.end)).toEqual(['done', 'done']);
  page.close();
});

test('a phone that makes no second link updates one lamp after the other', async () => {
  const {page, states, building} = await openPage();
  building.order({kind: 'refused', of: 'connect', mac: SECOND, times: 2});
  void page.start(true);
  await pass(60_000);
  expect(states().map(({status}) => status?.end)).toEqual(['done', 'done']);
  page.close();
});

test.each<[string, () => Promise<string[]>]>([
  ['is out of reach', () => Promise.reject(new Error('offline'))],
  ['hangs', () => new Promise(() => undefined)],
])('a store that %s calls no lamp up to date, and is asked again without the lamps', async (_, list) => {
  const {page, building, states} = await openPage({list});
  await pass(20_000);
  const latest = () => states().map(({images}) => images.map(isLatest));
  expect(states().map(({images}) => images.map(({Version}) => Version))).toEqual(Array(2).fill(['0.2.1.0', '0.2.3.0']));
  expect(latest()).toEqual(Array(2).fill([false, false]));
  for (const mac of [FIRST, SECOND]) building.change(mac, {isPowered: false});
  vi.mocked(objectStorage.list).mockImplementation(offered);
  void page.listAgain();
  await pass(1000);
  expect(latest()).toEqual(Array(2).fill([false, true]));
  expect(states().map(({images}) => images[0].latestVersion)).toEqual(['0.2.3.0', '0.2.3.0']);
  page.close();
});

test('why a lamp was not read stays on its card when the others are updated', async () => {
  const {page, states} = await openPage({taken: FIRST});
  void page.start(true);
  await pass(1000);
  expect(states()[0].status?.text).toMatch(/^The device accepts no connection/);
  page.close();
});

test('each device without a version is named, and says so itself', async () => {
  const {page, states, shown} = await openPage();
  for (const {mac} of states()) page.pick(mac, 'LIGHT_PROXY', '');
  void page.start(true);
  await pass(1000);
  expect(states().map(({status}) => status)).toEqual(
    [FIRST, SECOND].map(() => ({end: 'failed', text: 'Please select a version first'})),
  );
  expect(shown.at(-1)?.text1).toBe('BLE-LIGHT-001001, BLE-LIGHT-001002');
  // Nothing was begun that could have failed, and the reason goes when it does not hold any more.
  page.pick(FIRST, 'LIGHT_PROXY', '0.2.3.0');
  expect(states().map(({status, isInRun}) => [status?.end, isInRun])).toEqual([
    [undefined, false],
    ['failed', false],
  ]);
  page.close();
});

test('when the page closed during a run, the next one asks who is updated, and finishes the others with one press', async () => {
  const {page, openAgain, building, ticked, states} = await openPage();
  void page.start(true);
  // The first one has its new firmware by then, but has not said so.
  while ((states()[1].status?.percent ?? 0) < 80) await pass(100);
  page.close();
  await pass(20_000);
  expect([FIRST, SECOND].map((mac) => building.device(mac).images?.LIGHT_PROXY)).toEqual(['0.2.3.0', undefined]);
  // Again it closes too early.
  let next = openAgain();
  next.takeUnfinished();
  await pass(1000);
  next.close();
  await pass(5000);
  next = openAgain();
  next.takeUnfinished();
  const told = new Set<string | undefined>();
  for (let s = 0; s < 20; s++) {
    told.add(states()[0].status?.text);
    await pass(1000);
  }
  expect([...told]).not.toContain('The update was broken off');
  expect(ticked()).toEqual([SECOND]);
  expect(states().map(({status}) => status?.text)).toEqual(['OTA successful', 'The update was broken off']);
  void next.tryAgain();
  await pass(60_000);
  expect(states().map(({status, isInRun}) => [status?.end, isInRun])).toEqual([
    ['done', false],
    ['done', true],
  ]);
  expect(building.device(SECOND).images?.LIGHT_PROXY).toBe('0.2.3.0');
  next.close();
  next = openAgain();
  next.takeUnfinished();
  expect(ticked()).toEqual([]);
  next.close();
});

test('a page that closes half way gives the radio back, and lets the phone sleep', async () => {
  const {page, building, device, states, awake} = await openPage();
  void page.start(true);
  while ((states()[0].status?.percent ?? 0) < 50) await pass(100);
  expect([device().meshConfiging, [...awake]]).toEqual([true, ['otaDevices']]);
  page.close();
  await pass(60_000);
  expect([device().meshConfiging, [...awake]]).toEqual([false, []]);
  expect([FIRST, SECOND].map((mac) => building.device(mac).images)).toEqual([undefined, undefined]);
});
