/*
 * Runs firmware updates against a simulated building, then checks what the device holds and what
 * the user reads. openPage yields an update whose versions are read and whose images are listed; a
 * test then disturbs the building, the store or the run itself, and lets fake time pass until the
 * work ends. Work settles with true or false instead of rejecting, so the reason for a failure is
 * read from the status. The store is shared by the tests, so a lasting spy on it must be taken
 * back.
 */
import {expect, test, vi} from 'vitest';
import type {Fault} from '../../../simulator/building/building';
import type {ScenarioName} from '../../../simulator/building/scenarios';
import {makeImage, offeredImages} from '../../../simulator/firmwareImages';
import {bleCentral} from '../../platform/bleCentral';
import {listFirmware} from '../../utils/firmwareListing';
import {ends, openBuilding, pass} from '../deviceLink/testBuilding';
import {linkUses} from '../deviceLink/uses';
import {createDeviceUpdate} from './deviceUpdate';
import type {FirmwareStore} from './store';
import type {DeviceUpdateOptions, DeviceUpdateState} from './updateContext';

const LAMP = 'A4:C1:38:00:10:01';

const store: FirmwareStore = {
  bucket: 'firmware',
  // Lists only images that load can deliver, as both work from the same map of offered images.
  list: async (prefix) => listFirmware([...offeredImages.keys()].filter((key) => key.startsWith(prefix))),
  async load(fullPath) {
    const head = offeredImages.get(fullPath);
    if (!head) throw new Error(`There is no ${fullPath}.`);
    return makeImage(head);
  },
};

/** A page that has found the device and read its versions. */
async function openPage({
  scenario = 'furnished',
  ...more
}: Partial<DeviceUpdateOptions> & {scenario?: ScenarioName} = {}) {
  const {building, network} = openBuilding(scenario);
  const watch = vi.fn<(state: DeviceUpdateState) => void>();
  const update = createDeviceUpdate({
    mac: LAMP,
    use: linkUses.firmware,
    // By default the versions are not picked by hand; tests that call pick turn this on.
    isByHand: () => false,
    store: () => store,
    netKey: async () => network?.netKey,
    checkPermission: async () => undefined,
    changed: watch,
    ...more,
  });
  // Read from the simulated device itself, not from the state of the update, so it shows what was
  // really installed.
  const images = () => building.device(update.mac).images;
  const run = async <T>(work: Promise<T>) => {
    const end = ends(work);
    // Moves on second by second, for ten minutes at most. Work that hangs gives undefined, which
    // fails a check for true or false instead of blocking the test.
    for (let seconds = 0; !end.length && seconds < 600; seconds++) await pass(1000);
    return end[0];
  };
  // Each step has to end before the next begins, because work that starts while other work is busy
  // gives false at once. The argument true keeps the connection for the update.
  expect(await run(update.readVersions(true))).toBe(true);
  expect(await run(update.listImages())).toBe(true);
  return {building, update, watch, run, images};
}

test('a lamp is up to date when it says so itself after its restart', async () => {
  const {update, run, images, watch} = await openPage();
  expect(update.state().images).toMatchObject([
    {ImageType: 'LIGHT_PROXY', Version: '0.2.1.0', latestVersion: '0.2.3.0'},
    {ImageType: 'LIGHT_BASE', Version: '0.2.3.0', latestVersion: '0.2.3.0'},
  ]);
  expect(await run(update.update(true))).toBe(true);
  expect(images()).toEqual({LIGHT_PROXY: '0.2.3.0', LIGHT_BASE: '0.2.3.0'});
  const texts = watch.mock.calls.map(([{status}]) => status?.text);
  expect(texts).toContain('firmware LIGHT_PROXY V0.2.1.0-V0.2.3.0: 50%');
  expect(update.state()).toMatchObject({isBusy: false, status: {end: 'done'}, images: [{Version: '0.2.3.0'}, {}]});
  update.close();
});

const NEW = {LIGHT_PROXY: '0.2.3.0', LIGHT_BASE: '0.2.3.0'};
const TRY_AGAIN = 'OTA failed, please try again near the device';
const POWER_CYCLE = 'Can not scan the device, please let the device power off then on. ';
const NETWORK = 'Can not get versions from server, please check the network of your phone';

type Page = Awaited<ReturnType<typeof openPage>>;
/**
 * Strikes at the first status that has reached the given percentage; a status without one counts
 * as 0. The strike happens inside the change callback, so the run is caught in the middle of its
 * step.
 */
const at =
  (percent: number, strike: (page: Page) => void) =>
  (page: Page): void => {
    page.watch.mockImplementation(({status}) => {
      if ((status?.percent ?? 0) < percent) return;
      // Must come before the strike, which may cause changes of its own and would otherwise strike
      // again. It also clears the calls recorded so far.
      page.watch.mockReset();
      strike(page);
    });
  };
const drop = ({building}: Page) => building.change(LAMP, {isInReach: false});
const order =
  (fault: Omit<Fault, 'mac'>) =>
  ({building}: Page) =>
    building.order({...fault, mac: LAMP});
/**
 * Only the next load gets this image. The one after it reaches the real store again, so a second
 * run can finish.
 */
const serve = (image: Uint8Array) => () => void vi.spyOn(store, 'load').mockResolvedValueOnce(image);
/**
 * The step the lamp needs: from matches the proxy version it starts with.
 */
const proxy = {type: 'LIGHT_PROXY', version: '0.2.3.0', from: '0.2.1.0'};

// Each row names a fault, the way to cause it and the sentence expected. The lamp that is gone
// after its restart drops out 800 ms after the status reaches 100 %, well within the 7000 ms that
// the update waits before it looks for the device again.
test.each<[string, (page: Page) => void, string]>([
  ...[1, 50, 99].map((percent): [string, (page: Page) => void, string] => [
    `the lamp goes out of reach at ${percent} %`,
    at(percent, drop),
    TRY_AGAIN,
  ]),
  ['Bluetooth is switched off half way', at(50, ({building}) => building.setPhone({bluetooth: false})), TRY_AGAIN],
  ['the lamp is gone after its restart', at(100, ({building}) => setTimeout(drop, 800, {building})), POWER_CYCLE],
  ['the image is cut', serve(makeImage(proxy).slice(0, 5000)), TRY_AGAIN],
  ['the image is of another device', serve(makeImage({...proxy, type: 'GW_MAIN'})), TRY_AGAIN],
  ['the file is none', serve(Uint8Array.of(1)), TRY_AGAIN],
  ['the file is too large for any device', serve(new Uint8Array(44_000_001)), '!! header size 51>50'],
  ['the store does not answer', () => vi.spyOn(store, 'load').mockRejectedValueOnce(new Error()), NETWORK],
  ['the announcement is refused', order({kind: 'refused', of: 'ImageInfo'}), TRY_AGAIN],
  ['the announcement is answered after 40 s', order({kind: 'late', of: 'ImageInfo', ms: 40_000}), TRY_AGAIN],
  ['a frame is refused', order({kind: 'refused', of: 'ImageSend'}), TRY_AGAIN],
  ['frames are answered after 40 s', order({kind: 'late', of: 'ImageSend', ms: 40_000}), TRY_AGAIN],
])('when %s, the user learns what to do, and the next run finishes', async (_, strike, text) => {
  const page = await openPage();
  strike(page);
  expect(await page.run(page.update.update(true))).toBe(false);
  expect(page.update.state()).toMatchObject({isBusy: false, status: {end: 'failed', text}});

  // Takes back whatever any of the rows may have changed; for rows that did not touch the phone or
  // the reach, this alters nothing.
  page.building.endFaults();
  page.building.setPhone({bluetooth: true});
  page.building.change(LAMP, {isInReach: true});
  // The same update object goes on, so a failed run must leave neither a busy state nor a dead
  // link behind. Where images had gone out before the failure, this run reads the versions first.
  expect(await page.run(page.update.update(true))).toBe(true);
  expect(page.images()).toEqual(NEW);
  page.update.close();
  // As long as the latest answer in the rows takes, so late ones have come in by now. A timer that
  // is still counted is one that close did not stop.
  await pass(40_000);
  expect(vi.getTimerCount()).toBe(0);
});

const MODULE = 'A4:C1:38:00:20:09';

test.each<[string, Partial<Fault>[]]>([
  ['that says when it keeps up', []],
  ['that never says how it goes', [{kind: 'unanswered', of: 'ImageSend'}]],
])('a newer device %s gets its signed image', async (_, faults) => {
  const {building, update, run, images} = await openPage({scenario: 'fresh', mac: MODULE});
  // Ordered only after openPage, so reading the versions and listing the images go undisturbed.
  for (const fault of faults) building.order({...fault, mac: MODULE} as Fault);
  expect(await run(update.update(true))).toBe(true);
  expect(images()).toEqual({FLEX_BASE: '0.3.0.0'});
  update.close();
});

test('what the user picks goes out as it is, older versions too; without the key of its mesh a device takes nothing', async () => {
  // netKey reads this variable on each call, so the key set further down reaches the same update
  // without a new page.
  let key: string | undefined;
  const {building, update, run, images} = await openPage({
    isByHand: () => true,
    isPlain: true,
    netKey: async () => key,
  });
  expect(update.obstacle()).toBe('PleaseSelectAVersionFirst');
  update.pick('LIGHT_PROXY', '0.2.0.4');
  // The image is picked, so the missing key is all that stops this run. The pick outlives the
  // failure, and the next run needs no new one.
  expect(await run(update.update(false))).toBe(false);
  expect(update.state().status?.text).toBe('Please use this APP add this device first');
  key = building.device(LAMP).membership?.netKey;
  expect(await run(update.update(false))).toBe(true);
  expect(images()).toMatchObject({LIGHT_PROXY: '0.2.0.4'});
  // The lamp runs this version by now. With mayDelta true the run ends with a message of its own
  // instead of sending the image again.
  update.pick('LIGHT_PROXY', '0.2.0.4');
  expect(await run(update.update(true))).toBe(false);
  expect(update.state().status?.text).toBe('Delta OTA: ignore same version');
  update.close();
});

test('after a refusal that nobody waits for, no further frame goes out', async () => {
  const {building, update, run} = await openPage({scenario: 'fresh', mac: MODULE});
  const write = vi.spyOn(bleCentral, 'write');
  // The first ImageSend passes and the second is refused, once. Two frames are therefore expected
  // below; a third would mean that sending went on after the refusal.
  building.order({kind: 'refused', of: 'ImageSend', mac: MODULE, skip: 1, times: 1});
  expect(await run(update.update(true))).toBe(false);
  // The fourth argument of write holds the bytes; frames of other kinds are left out of the count.
  const frames = write.mock.calls.filter(([, , , bytes]) => new TextDecoder().decode(bytes).includes('ImageSend'));
  expect(frames).toHaveLength(2);
  update.close();
});

test('an image that the device refuses only when it has all of it does not count', async () => {
  const {update, run} = await openPage({isByHand: () => true, isPlain: true});
  // The lamp already runs this version, so comparing versions after the restart would call the run
  // a success. Only the refusal of the image can make it fail.
  update.pick('LIGHT_BASE', '0.2.3.0');
  serve(makeImage({type: 'GW_MAIN', version: '0.2.3.0'}))();
  expect(await run(update.update(false))).toBe(false);
  expect(update.state().status?.text).toBe(TRY_AGAIN);
  update.close();
});

test.each<[string, (page: Page) => void, string]>([
  ['is refused as a whole', () => undefined, TRY_AGAIN],
  ['is announced in vain', order({kind: 'unanswered', of: 'ImageInfo', times: 1}), TRY_AGAIN],
])('an image that %s does not keep the next one back, and the user learns of it', async (_, strike, text) => {
  const page = await openPage({isByHand: () => true, isPlain: true});
  const {building, update, run, images} = page;
  // Changed behind the back of the page, so versions and images have to be read again before
  // anything is picked.
  building.device(LAMP).images = {LIGHT_MAIN: '0.2.1.0', LIGHT_BASE: '0.2.1.0'};
  const listing = listFirmware(['LIGHT_V0.2.3.0.bin']);
  const list = vi.spyOn(store, 'list').mockResolvedValue(listing);
  // Every load gives a LIGHT_BASE image, also the one for LIGHT_MAIN. That one does not fit its
  // place and is refused, while the second is right. In the other row the first announcement gets
  // no answer, with the same outcome for both images.
  const load = vi.spyOn(store, 'load').mockResolvedValue(makeImage({type: 'LIGHT_BASE', version: '0.2.3.0'}));
  await run(update.readVersions(true));
  await run(update.listImages());
  for (const type of ['LIGHT_MAIN', 'LIGHT_BASE']) update.pick(type, '0.2.3.0');
  strike(page);
  // False although one image has arrived: the failure is kept while the rest goes out, and is
  // raised after the restart.
  expect(await run(update.update(false))).toBe(false);
  expect(images()).toEqual({LIGHT_MAIN: '0.2.1.0', LIGHT_BASE: '0.2.3.0'});
  expect(update.state().status?.text).toBe(text);
  // These spies answer every call, unlike those of serve, and would reach into later tests.
  list.mockRestore();
  load.mockRestore();
  update.close();
});

test('leaving the page ends the run, and the device works on', async () => {
  const page = await openPage();
  // The watcher closes the update from within its own change callback, at half way.
  at(50, ({update}) => update.close())(page);
  const end = ends(page.update.update(true));
  await pass(60_000);
  // The run ends once, with false and without an error. No timer is left, and the device's own
  // record of images is still unset, so the half that was sent has replaced nothing.
  expect([end, vi.getTimerCount(), page.images()]).toEqual([[false], 0, undefined]);
});
