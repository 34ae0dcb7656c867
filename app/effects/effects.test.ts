/*
 * Plays and edits effects through the controller and checks what the strings at addresses 1 to 3
 * then show. A test that sends takes a fresh app, starts the call, lets time pass and only then
 * awaits the result, so that sending and waiting can go on in between. The effects at the top
 * level are shared between tests, which works because an edit changes a clone. Runs of bulbs are
 * checked without strings, and the sound test puts its own recorder behind the platform.
 */
import {expect, test} from 'vitest';
import type {EffectScene} from '../common/effectRecords';
import {provide} from '../platform/backing';
import {OrvikController} from '.';
import {pass, startStrings} from './testStrings';

const {readScene8SendCommand, editScene8SendCommand} = OrvikController;

/**
 * The white level of 0 matters: it lets the colour go out unchanged to strings with a white light
 * too, so that one comparison with #ff0000 fits all of them.
 */
const red: EffectScene = {
  sceneId: 0,
  name: 'normal',
  param: {colorList: ['#ff0000'], colorListId: 0, wList: [0], speed: 6},
};

// Each row gives what is chosen, the addresses that must turn red and, where there is one, the
// text that the call resolves to. A refusal is a result here and not a rejection. The first row
// has a string and a group at once: only string 2 may change.
test.each<[string, {node?: number; group?: string}, number[], string?]>([
  ['a string, whatever group is open', {node: 2, group: 'Trees'}, [2]],
  ['a cascade', {group: 'Balcony'}, [1, 2]],
  ['a group', {group: 'Trees'}, [1, 2, 3]],
  ['everything', {group: 'All'}, [1, 2, 3]],
  ['a group without strings', {group: 'Shed'}, [], 'NoDeviceInThisGroup'],
  ['nothing that is chosen', {}, []],
])('an effect reaches %s', async (_, {node, group}, reached, refusal) => {
  const app = await startStrings();
  app.actions.saveMeshGroup({
    ...app.mesh().b_screen_groups[1],
    name: 'Shed',
    group_address: 0xc009,
    b_program_lists: [],
  });
  const told = readScene8SendCommand({
    ...app.chosen(),
    scenes: [red],
    sceneId: 0,
    nodeSelected: node ? app.node(node) : undefined,
    groupSelected: group ? app.group(group) : undefined,
  });
  await pass(3000);
  expect(await told).toBe(refusal);
  expect([1, 2, 3].filter((address) => app.colors(address).join() === '#ff0000')).toEqual(reached);
});

test('white is a light of its own where a string has it', async () => {
  const app = await startStrings();
  const white = {...red, param: {...red.param, colorList: ['#ffffff'], wList: [200]}};
  const told = readScene8SendCommand({...app.chosen(), scenes: [white], sceneId: 0, groupSelected: app.group('Trees')});
  await pass(3000);
  await told;
  const [scene, ...bytes] = [app.string(2).scene, ...app.string(2).effect];
  // One colour: the white light at 200, and a dim grey beside it.
  expect([scene, bytes[0], bytes[1]]).toEqual([0, 1, 200]);
  // String 1 is in the same group but gets no white level, as only the coolWarm fashion keeps one;
  // its byte at that place is 0.
  expect(app.string(1).effect[1]).toBe(0);
  expect(Math.max(...bytes.slice(2, 5))).toBeLessThan(20);
});

/**
 * The entry in use is the last one, so deleting it has to move colorListId. The first set starts
 * with #800000, whose brightness of about a half is what a theme is scaled by.
 */
const lists: EffectScene = {
  sceneId: 7,
  name: 'fadingAdv',
  param: {
    colorList: ['#ff0000', '#00ff00', '#0000ff'],
    colorListId: 2,
    wList: [0, 1, 2],
    colorsList: [['#800000', '#ffffff'], ['#00ff00']],
    colorsListId: 0,
    wsList: [[0, 0], [0]],
    use: 'colors',
    speed: 3,
  },
};

// Only the fields named in a row are compared, but a list must match in full. Deleting entry 2 of
// three leaves two, so the id 2 equals the new length and falls to 1. Place 5 is beyond the end:
// the colour is appended as entry 3 with a white level of 0.
test.each<[string, Partial<Parameters<typeof editScene8SendCommand>[0]>, EffectScene['param']]>([
  [
    'the entry in use is deleted',
    {modifyColorListValue: -1, modifyListId: 2},
    {colorList: ['#ff0000', '#00ff00'], colorListId: 1, wList: [0, 1]},
  ],
  [
    'a colour beyond the end joins the list',
    {modifyColorListValue: '#123456', modifyListId: 5},
    {colorList: ['#ff0000', '#00ff00', '#0000ff', '#123456'], colorListId: 3, wList: [0, 1, 2, 0]},
  ],
  [
    'a colour takes the place of another, whose white stays',
    {modifyColorListValue: '#123456', modifyListId: 1},
    {colorList: ['#ff0000', '#123456', '#0000ff'], colorListId: 1, wList: [0, 1, 2]},
  ],
  ['a set is chosen', {colorsListId: 1}, {colorsListId: 1, use: 'colors'}],
  ['a theme is chosen', {theme: 'ICE'}, {theme: 'ICE', use: 'themes'}],
  ['a colour is tried out', {tempColorListValue: '#123456'}, lists.param],
  ['the speed stays when nothing is said of it', {colorListId: 0}, {speed: 3, colorListId: 0}],
  ['the speed changes', {speed: 9}, {speed: 9}],
])('an effect is edited: %s', async (_, edit, param) => {
  const app = await startStrings();
  const edited = editScene8SendCommand({
    ...app.chosen(),
    scenes: [lists],
    sceneId: 7,
    nodeSelected: app.node(1),
    ...edit,
  });
  await pass(1000);
  expect((await edited)?.scene.param).toMatchObject(param);
  // The edit must leave the caller's effect as it was; otherwise later rows would start from
  // changed lists.
  expect(lists.param).toMatchObject({colorListId: 2, speed: 3});
});

test('an effect with items plays at the speed of the one that is chosen, which a new speed is for as well', async () => {
  const app = await startStrings();
  const play = async (scene: EffectScene, speed?: number) => {
    const edited = editScene8SendCommand({
      ...app.chosen(),
      scenes: [scene],
      sceneId: 7,
      nodeSelected: app.node(1),
      speed,
    });
    await pass(1000);
    return {scene: (await edited)?.scene, sent: app.string(1).speed};
  };
  const item = {sceneId: 1, name: 'item', param: {...lists.param, speed: 8}};
  const withItem = {...lists, subScenes: [item], subSelected: 1};
  // The effect's own speed is 3, so these are the values sent for 3 and for 8. They must differ,
  // or the comparisons below would prove nothing.
  const [slow, fast] = [(await play(lists)).sent, (await play(lists, 8)).sent];
  expect(slow).not.toBe(fast);
  expect((await play(withItem)).sent).toBe(fast);
  // The new speed is written to the effect and to its item. Changing the effect alone would still
  // send the item's 8, since the item's speed goes first.
  const {scene, sent} = await play(withItem, 3);
  expect([scene?.subScenes?.[0].param.speed, sent]).toEqual([3, slow]);
});

test('a theme shines as bright as the colours of the effect, and an unknown one changes nothing', async () => {
  const app = await startStrings();
  const edit = (theme: string) =>
    editScene8SendCommand({
      ...app.chosen(),
      needPostProcessColor: false,
      scenes: [lists],
      sceneId: 7,
      nodeSelected: app.node(1),
      theme,
    });
  const edited = edit('ICE');
  await pass(1000);
  await edited;
  // The brightest channel of each colour is 0x80, the level of #800000, and not 0xff.
  expect(app.colors(1)).toEqual(['#808080', '#008077', '#005780', '#003c80']);
  // An unknown name gives no palette, so the edit ends before anything is sent and no time has to
  // pass.
  expect(await edit('SOUP')).toBeUndefined();
});

test('painted bulbs are shown while they are tried out, and the caller can stop that', async () => {
  const app = await startStrings();
  const custom: EffectScene = {sceneId: 128, name: 'custom', param: {data: [[1, 0, 5, 0xff0000]]}};
  const edit = (more: object) =>
    editScene8SendCommand({
      ...app.chosen(),
      needPostProcessColor: false,
      scenes: [custom],
      sceneId: 128,
      groupSelected: app.group('Balcony'),
      ...more,
    });
  // Both runs end at bulb 200. The later one repaints bulbs 190 to 199, which cuts the red run
  // from 200 bulbs to 190.
  const edited = edit({
    modifyData: [
      [1, 0, 200, 0xff0000],
      [1, 190, 10, 0x00ff00],
    ],
  });
  await pass(5000);
  expect((await edited)?.scene.param.data).toEqual([
    [1, 0, 190, 0xff0000],
    [1, 190, 10, 0x00ff00],
  ]);
  expect([1, 2, 3].map(app.colors)).toEqual([['#ff0000', '#00ff00'], ['#ff0000'], ['#000000']]);
  const stopped = edit({modifyData: [[1, 0, 200, 0x0000ff]], verifyData: () => OrvikController.STOP_CALLER});
  expect(await stopped).toBeUndefined();
  // Time passes so that a blue command sent in spite of the stop would show up on string 2.
  await pass(1000);
  expect(app.colors(2)).toEqual(['#ff0000']);
});

// A run is mode, start, count and colour. Erasing bulb 2 of the run 0 to 4 splits it into two
// bulbs from 0 and two from 3; with keepErased the gap stays as a run of mode 0 and colour 0.
test.each<[string, [number, number, number, number][], boolean, [number, number, number, number][]]>([
  [
    'later runs cover earlier ones',
    [
      [1, 0, 5, 9],
      [0, 2, 1, 0],
    ],
    false,
    [
      [1, 0, 2, 9],
      [1, 3, 2, 9],
    ],
  ],
  [
    'erased bulbs can stay',
    [
      [1, 0, 5, 9],
      [0, 2, 1, 0],
    ],
    true,
    [
      [1, 0, 2, 9],
      [0, 2, 1, 0],
      [1, 3, 2, 9],
    ],
  ],
  [
    'neighbours of one colour join',
    [
      [2, 4, 2, 8],
      [2, 6, 1, 8],
    ],
    false,
    [[2, 4, 3, 8]],
  ],
  ['nothing is left of erased bulbs', [[0, 0, 3, 0]], false, []],
])('runs of bulbs: %s', (_, runs, keepErased, joined) => {
  expect(OrvikController.regenerateData(runs, keepErased)).toEqual(joined);
});

test('the strings of the group that is open follow the sound', async () => {
  const app = await startStrings();
  // Stands in until the recorder is started, when start puts the listener of the app here.
  let hear = (_: Int16Array) => {};
  const start = async (_: number, chunk: typeof hear) => {
    hear = chunk;
  };
  const takeBack = provide({
    recorder: {start, stop: async () => undefined},
    permissions: {request: async () => true},
    keepAwake: {activate: async () => undefined, deactivate: async () => undefined},
  });
  app.actions.selectMeshGroup(app.group('Balcony'));
  app.actions.saveScene({sceneCadenceOn: true});
  // Lets the recorder start first; a chunk heard earlier would go to the empty function and be
  // lost.
  await pass(0);
  // A new Int16Array holds zeros, so this is silence: the two strings of Balcony go dark, while
  // string 3 keeps 255.
  hear(new Int16Array(3200));
  await pass(1000);
  expect([1, 2, 3].map((address) => app.string(address).brightness)).toEqual([0, 0, 255]);
  app.actions.saveScene({sceneCadenceOn: false});
  await pass(1000);
  takeBack();
});
