/*
 * Sends files from the phone to simulated light strings through OrvikController and compares what
 * the strings hold with what the user is told. A map plays the storage of the phone, and
 * startBurning puts a picture there and its effect into the store. Most tests then order a fault
 * from the building, start a transfer and let time pass. Faults must be ordered or scheduled
 * before burn is called, because burn gives its result only after the time of the transfer has
 * gone by. The last tests turn lists of effects and places of bulbs into files.
 */
import {beforeEach, expect, test, vi} from 'vitest';
import {createPhoneStack} from '../../simulator/radio/phoneStack';
import type {EffectScene} from '../common/effectRecords';
import {provide} from '../platform/backing';
import type {Files} from '../platform/files/types';
import type {MeshStack} from '../platform/meshStack/types';
import type {SimulatedStack, Start} from '../runtime/testPhone';
import {OrvikController} from '.';
import {pass, startStrings} from './testStrings';

/**
 * Contents by full path. The tests share it, so it is emptied before each; otherwise one could
 * read what another has written.
 */
const onPhone = new Map<string, Uint8Array>();
beforeEach(() => {
  onPhone.clear();
  const files: Partial<Files> = {
    makeFolder: async () => undefined,
    write: async (path, content) => void onPhone.set(path, content as Uint8Array),
    readBytes: async (path) => {
      const content = onPhone.get(path);
      // An unknown path rejects instead of giving undefined, so that reading a wrong path fails as
      // a read.
      if (!content) throw new Error(`${path} does not exist.`);
      return content;
    },
  };
  // Vitest awaits a promise returned here, and runs a returned function after the test.
  return provide({files});
});

/**
 * The pattern repeats after 251 bytes, out of step with parts of 200 bytes: part 0 begins with 0,
 * part 1 with 1400 % 251 = 145. Swapped parts would therefore show in a comparison.
 */
const bytes = (length: number) => Uint8Array.from({length}, (_, i) => (i * 7) % 251);
const GIFS = '/pictures/gifs';
/**
 * The string calls the picture 4.gif, after the id of its item. A request for lost parts leads
 * from 4.gif to item 4 and on to party.gif, but only while the version asked for is 3.
 */
const party: EffectScene = {
  sceneId: 162,
  name: 'realGifs',
  param: {speed: 6},
  subSelected: 4,
  subScenes: [{sceneId: 4, name: 'party.gif', param: {speed: 6, fileVersion: 3}}],
};

async function startBurning<S extends MeshStack = SimulatedStack>(length = 2450, start?: Start<S>) {
  const app = await startStrings(start);
  onPhone.set(`${GIFS}/party.gif`, bytes(length));
  const toast = vi.fn();
  // The strings ask for lost parts with the effects of the user.
  const scenes = [party];
  app.store.dispatch({type: 'SAVE_SCENE', meta: {data: {mscenes: {linearLightPvc: scenes}}}});
  // What is in `more` comes last and replaces the defaults, which burn to string 2 alone.
  const burn = async (more: object = {}, ms = 60_000) => {
    const burnt = OrvikController.saveFile2Node({
      ...app.chosen(),
      scenes,
      sceneId: 162,
      bigDataType: 1,
      file: `${GIFS}/party.gif`,
      nodeSelected: app.node(2),
      toast,
      ...more,
    });
    // The transfer itself waits for time to pass, so its promise is handed on only afterwards.
    await pass(ms);
    return burnt;
  };
  return {...app, burn, toast, told: () => toast.mock.calls.map(([text]) => text)};
}

test('a picture arrives whole though every fifth part gets lost', async () => {
  const {burn, building, string, told, store} = await startBurning();
  expect(store.getState().device.mscenes.linearLightPvc).toEqual([party]);
  building.order({kind: 'lost', of: 0x0211e6, chance: 0.2});
  expect(await burn()).toBe(true);
  expect(string(2).files).toMatchObject([{name: '4.gif', version: 3, content: [...bytes(2450)]}]);
  // 2450 bytes make 13 parts of 200, hence 13 steps: 1/13 is 8%, 2/13 is 15%. Parts that are sent
  // again add no message.
  expect(told()).toEqual([
    'Burning',
    ...['8%', '15%', '23%', '31%', '38%', '46%', '54%', '62%', '69%', '77%', '85%', '92%', '100%'],
    'Burned',
  ]);
});

test.each<[string, object, string]>([
  ['is too large', {file: bytes(8193)}, 'Too big file'],
  ['is empty', {file: []}, 'No data to burn'],
  ['has nobody to go to', {nodesOnline: []}, 'Some device offline'],
])('a picture that %s is refused before anything is sent', async (_, more, text) => {
  const {burn, string, told} = await startBurning();
  expect(await burn(more, 1000)).toBe(false);
  expect(told()).toEqual([text]);
  expect(string(2).chunks).toEqual([]);
});

// The type of a fault is derived from the parameter of `building.order`, so the rows have to
// follow that signature.
test.each<[string, Parameters<Awaited<ReturnType<typeof startBurning>>['building']['order']>[0]]>([
  ['does not say that it has kept it', {kind: 'unanswered', of: 0x0211e4}],
  ['has got nothing', {kind: 'lost', of: 0x0211e6}],
])('a picture is not called burnt when the string %s', async (_, fault) => {
  const {burn, building, told, node} = await startBurning();
  building.order(fault);
  expect(await burn()).toBe(false);
  expect(told().at(-1)).toBe(`Upload failed: ${node(2).n}`);
});

test.each([[1], [2]])(
  'of a group all but string %i, which is silent, keep a picture that comes over the air of the standard',
  async (silent) => {
    const app = await startBurning(500, {stackIn: createPhoneStack});
    const {burn, building, string, toast, told, node} = app;
    let arrived = 0;
    const toldAt: number[] = [];
    toast.mockImplementation((text) => {
      toldAt.push(Date.now());
      // Counted at the moment of the message: a count at the end could not show that 100% was told
      // too early. The 500 bytes make 3 parts.
      if (text === '100%') arrived = string(3).chunks.filter(Boolean).length;
    });
    building.order({kind: 'lost', mac: node(silent).m, of: 0x0211e4});
    // `nodeSelected` is set to undefined explicitly, or the default of burn, string 2, would stay
    // beside the group.
    expect(await burn({nodeSelected: undefined, groupSelected: app.group('Trees')})).toBe(false);
    expect([1, 2, 3].filter((address) => string(address).files.length)).toEqual(
      [1, 2, 3].filter((each) => each !== silent),
    );
    expect(arrived).toBe(3);
    // Where it takes longer, how many have it by then.
    const steps = told().filter((text) => !/^Burning [012]\/3$/.test(text));
    expect(steps).toEqual(['Burning', '33%', '67%', '100%', `Upload failed: ${node(silent).n}`]);
    // Entry i is the gap between messages i and i + 1. 100% is at place 3 of `steps`, so the slice
    // takes the gaps after it, provided that the filtered counts come later than 100%.
    const pauses = toldAt.slice(1).map((at, i) => at - toldAt[i]);
    expect(Math.max(...pauses.slice(steps.indexOf('100%')))).toBeLessThanOrEqual(5000);
  },
);

test('a string of the group that has not been heard of late is named when it has no picture', async () => {
  const {burn, building, actions, told, node, group} = await startBurning(500);
  building.change(3, {isInReach: false});
  // The simulated string and the store of the app are changed separately; the app learns of the
  // absence only here.
  actions.addMeshNodesOnline([{macAddress: node(3).m, isOnline: false}]);
  expect(await burn({nodeSelected: undefined, groupSelected: group('Trees')})).toBe(false);
  expect(told().at(-1)).toBe(`Upload failed: ${node(3).n}`);
});

test('a string that misses as much after it was helped again and again is given up', async () => {
  const {burn, building, string, told, node} = await startBurning();
  building.order({kind: 'lost', of: 0x0211e6, chance: 0.5});
  // Scheduled before burn, so it strikes in the middle of the transfer. From then on the number of
  // missing parts cannot fall: reports of 4, 4, 4 and 4 count as 0, 1, 2 and 3 fruitless rounds,
  // and 3 exceeds MAX_FRUITLESS.
  setTimeout(() => {
    building.endFaults();
    building.order({kind: 'lost', of: 0x0211e6});
  }, 3000);
  expect(await burn()).toBe(false);
  expect(told().at(-1)).toBe(`Upload failed: ${node(2).n}`);
  expect(string(2).chunks.some((chunk) => chunk)).toBe(true);
});

test('no string can ask for another file of the phone', async () => {
  const app = await startBurning();
  // The file does exist under the path that the name would lead to. The request must therefore
  // fail because of the slash in the name, not because there is nothing to read.
  onPhone.set('/pictures/gifs/../secret', bytes(10));
  const changeScene = vi.spyOn(app.driver(), 'changeScene');
  const ended = OrvikController.changeSceneDatasLostChunks({
    ...app.chosen(),
    scenes: [party],
    fileName: '../secret',
    fileType: 1,
    fileVersion: 3,
    maxChunkLength: 200,
    lostChunks: [0],
    nodeSelected: app.node(2),
  });
  // A round that has failed still waits twice the pause between commands before it settles.
  await pass(1000);
  await ended;
  expect(changeScene).not.toHaveBeenCalled();
});

test('paced transfers leave room between the parts, and end when they are cancelled', async () => {
  const app = await startBurning();
  const changeScene = vi.spyOn(app.driver(), 'changeScene');
  const begin = (datas: Uint8Array[]) =>
    OrvikController.changeSceneDatasLoop({
      ...app.chosen(),
      scenes: [party],
      sceneId: 162,
      nodeSelected: app.node(2),
      datas,
    });
  const places = () =>
    changeScene.mock.calls.map(([{datasIndex, chunksIndex, chunksCount}]) => [datasIndex, chunksIndex, chunksCount]);
  const whole = begin([bytes(200), bytes(401)]);
  await pass(350);
  // 200 bytes fit into one part, 401 need three. After 350 ms only the first part of each file is
  // out.
  expect(places()).toEqual([
    [0, 0, 1],
    [1, 0, 3],
  ]);
  await pass(800);
  await whole;
  expect(places()).toHaveLength(4);
  const cancelled = begin([bytes(1000), bytes(1000)]);
  // Of the ten parts of this transfer one has gone out before the cancel, which makes 4 + 1 calls
  // below.
  OrvikController.chunksTimer?.cancel();
  await cancelled;
  expect(places()).toHaveLength(5);
});

test('each screen gets the list of its effects as a file', async () => {
  const app = await startStrings();
  const scene = (sceneId: number, ms?: number): EffectScene => ({sceneId, name: 'x', param: {}, ms});
  const toast = vi.fn();
  const saved = OrvikController.saveScreensScenes({
    ...app.chosen(),
    path: '/documents/scenesParData',
    screensScenes: [[scene(5, 1000), scene(6)], [], [scene(5)]],
    screens: [1, 2, 3].map(app.node),
    toast,
  });
  await pass(20_000);
  expect(await saved).toBe(true);
  // The second screen has no effects and gets neither file nor message. File names count screens
  // from 0, messages from 1.
  expect([...onPhone.keys()].map((path) => path.split('/').pop())).toEqual(['screen0.spd', 'screen2.spd']);
  const [file] = app.string(1).files;
  expect([file.name, ...file.content.slice(0, 10)]).toEqual(['screen0.spd', 2, 0, 10, 0, 12, 0, 22, 0, 12, 0]);
  expect(file.content.slice(-5)).toEqual([3, 0x74, 0x27, 0, 0]);
  expect(toast.mock.calls.map(([text]) => text)).toEqual(['1/3', '3/3']);
});

test('the places of bulbs outlive their file', () => {
  const at = (bulbsX: number, bulbsY: number, left = 0) => ({bulbsX, bulbsY, left, top: 0});
  // Two of the four bulbs come back. The second one at the same place returns moved by about 0.01
  // both ways, so the two stay distinct; 3 and 4 return as twentieths, 0.15 and 0.2.
  const file = OrvikController.genBulbsShapeV2({bulbsRaw: [at(3, 4), at(0, 0, -1), at(3, 4), at(20, 0)]});
  expect([file.length, ...file.slice(334, 338)]).toEqual([2004, 0, 0, 0, 2]);
  const read = OrvikController.deGenBulbsShapeV2({bulbsShapeArray: file});
  expect(read).toEqual([
    {bulbsX: 3, bulbsY: 4, left: 0.15, top: 0.2},
    {bulbsX: 3, bulbsY: 4, left: expect.closeTo(0.16), top: expect.closeTo(0.21)},
  ]);
  // The older form is a flat list of x and y, and keeps the bulb at 20 that the other one drops.
  expect(OrvikController.genBulbsShapeV1({bulbsRaw: [at(3, 4), at(20, 0)]})).toEqual([3, 4, 20, 0]);
});
