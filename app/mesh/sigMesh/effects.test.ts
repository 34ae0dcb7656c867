/*
 * Sends effects to simulated nodes and compares the opcode, parameters and time of what went out.
 * A large table pairs commands with the exact bytes for a light string. The tests after it need
 * several steps: files in chunks, the choice of the reporting string, scenes collected into a
 * file, and sound frames that give way to an effect. Tests that use a driver start a phone of
 * their own, so no state of the driver passes from one to the next.
 */
import {describe, expect, test} from 'vitest';
import type {SceneCommand} from '../../common/sceneCommand';
import {meshOpcodes} from '../opcodes';
import {ledFilterBurnGreen} from './bulbColors';
import {pass, startPhone, startWithLightString} from './testPhone';

/**
 * Written as numbers, so that a changed opcode table makes these tests fail.
 */
const [SCENE, SAVE, SYNC, EDIT] = [0x0211e6, 0x0211e4, 0x0211f2, 0x0211f4];
const codes = (text: string) => Array.from(text, (letter) => letter.charCodeAt(0));

async function stringPhone() {
  const phone = await startWithLightString();
  // With parVer 1 a message ends without duration and addresses. The command comes last and may
  // also clear a value given here, as speed: undefined does.
  const show = (command: Partial<SceneCommand>) =>
    phone.driver.changeScene({meshAddress: 4, scene: 0, type: phone.device.type, speed: 6, parVer: 1, ...command});
  return {...phone, show};
}

/**
 * First the separate white byte, then red, green and blue as the bulbs take #ffffff: green is cut
 * to 216 and blue to 102.
 */
const white = [0, 255, 216, 102];
const red = [0, 255, 0, 0];
const fromRed = {color: '#ff0000'};

// Bytes of the plain colour effects: scene, speed, number of colours, four bytes a colour, and the
// tail. Under parVer 2 the tail is 2, the count and the addresses; under 3 it is 3 and the
// milliseconds in four bytes. The opcode is given only where it is not SCENE.
test.each<[string, Partial<SceneCommand>, number[], number?]>([
  [
    'one colour, some nodes',
    {scene: 5, color: '#ffffff', parVer: 2, meshAddresses: [4, 9]},
    [5, 6, 1, ...white, 2, 2, 4, 9],
  ],
  ['one colour for a while', {scene: 5, ...fromRed, parVer: 3}, [5, 6, 1, ...red, 3, 0x74, 0x27, 0, 0]],
  ['a colour of the picker as it is', {scene: 5, hue: 240, saturation: 100, value: 100}, [5, 6, 1, 0, 0, 0, 255]],
  ['the usual speed', {scene: 5, ...fromRed, speed: undefined}, [5, 0xfe, 1, ...red]],
  [
    'several colours',
    {scene: 7, colors: ['#ff0000', '#0000ff', '#ffffff'], reserves: [9], colorsLength: 3},
    [7, 6, 3, 9, 255, 0, 0, 0, 0, 0, 122, ...white],
  ],
  ['blue that stays pure', {scene: 45, colors: ['#0000ff'], colorsLength: 1}, [45, 6, 1, 0, 0, 0, 102]],
  ['colours as they are', {scene: 7, colors: ['#0000ff'], needPostProcessColor: false}, [7, 6, 1, 0, 0, 0, 255]],
  ['a list without colours', {scene: 8, ...fromRed}, [8, 6, 1, ...red]],
  ['no colours', {scene: 8, colorsLength: 0, parVer: 2}, [8, 6, 0, 2, 0]],
  ['two colours', {scene: 13, ...fromRed, colorBg: '#ffffff', reserveBg: 3}, [13, 6, 2, ...red, 3, 255, 216, 102]],
  ['a subtitle', {scene: 46, ...fromRed, text: 'Hi'}, [46, 6, 1, ...red, 1, ...codes('Hi'), 0]],
  ['slides', {scene: 163, ...fromRed, text: 'a', sceneMode: 1, sceneModeOpt: 1}, [163, 6, 1, 1, 1, ...red, 1, 0x61, 0]],
  ['detection of bulbs', {scene: 159, colors: ['#ff0000'], sceneMode: 3}, [159, 6, 1, ...red, 3, 0]],
  ['the kept custom effect', {scene: 128, data: [[1, 2, 3, 4]], parVer: 2}, [128, 6, 0, 2, 0]],
  [
    'a custom effect while it is edited',
    {
      scene: 128,
      data: [
        [1, 300, 5, 0xff0000],
        [1, 10, 5, 0xff0000],
      ],
      isEditingCustom: true,
      parVer: 2,
    },
    [128, 6, 0, 15, 0, 8, 1, 0x2c, 1, 5, 255, 0, 0, 7, 1, 10, 5, 255, 0, 0],
    EDIT,
  ],
  [
    'a run of more bulbs than a byte can count',
    {scene: 128, data: [[1, 10, 300, 0xff0000]], isEditingCustom: true, parVer: 2},
    [128, 6, 0, 15, 0, 7, 1, 10, 255, 255, 0, 0, 8, 1, 9, 1, 45, 255, 0, 0],
    EDIT,
  ],
  [
    'a stored picture',
    {scene: 161, bigDataAction: 2, bigDataType: 2, ...fromRed, text: '7', sceneMode: 8, sceneRotate: 2, sceneMirror: 1},
    [161, 2, 6, 0, ...red, 8, 0, 2, 1, 0, 0, 2, 1, 0x37, 0],
  ],
  ['a file to delete', {scene: 161, bigDataAction: 4, text: '7', parVer: 2}, [161, 4, 0, 0x37, 0, 2, 0]],
  ['the names of files', {scene: 161, bigDataAction: 5, bigDataType: 1, parVer: 3}, [161, 5, 0, 1]],
  ['an unknown step', {scene: 161, bigDataAction: 3}, [161], meshOpcodes.SCENE_RECALL],
  ['a scene of the standard', {scene: 99}, [99], meshOpcodes.SCENE_RECALL],
])('a string is told %s', async (_, command, params, opcode = SCENE) => {
  const {show, sent} = await stringPhone();
  await show(command);
  // The list must match in length too, so a second message would fail the case.
  expect(sent).toMatchObject([{opcode, address: 4, params}]);
});

test('any other node recalls a scene that it keeps', async () => {
  const {driver, building} = await startPhone();
  // The driver does not take type 6 for a light string, so the colour is dropped and scene 5 is
  // recalled by the standard message.
  await driver.changeScene({meshAddress: 1, scene: 5, type: 6, color: '#ffffff'});
  await pass(500);
  expect(building.device(1).isOn).toBe(true);
});

test('a file reaches the string chunk by chunk, and the caller learns when nobody keeps it', async () => {
  const {show, sent, string, building} = await stringPhone();
  const file = {scene: 161, bigDataType: 2, text: '7.bmp', datasIndex: 0, datasCount: 1, chunksCount: 2};
  const chunks = [[1, 2, 3], [4]];
  // Not awaited: the chunks and the save wait in the driver's queue and leave in turns of 240 ms.
  for (const [chunksIndex, chunk] of chunks.entries()) show({...file, bigDataAction: 0, chunksIndex, chunk});
  const saved = show({...file, bigDataAction: 1, fileVersion: 3, maxChunkLength: 3});
  await pass(2000);
  await saved;
  expect(string.files).toEqual([{type: 2, version: 3, name: '7.bmp', content: [1, 2, 3, 4]}]);
  expect(sent.map(({ms, opcode}) => [ms - sent[0].ms, opcode])).toEqual([
    [0, SCENE],
    [240, SCENE],
    [480, SAVE],
  ]);
  building.change(4, {isPowered: false});
  // The expectation is attached before time passes, so the rejection is already handled when it
  // comes.
  const unsaved = expect(show({...file, bigDataAction: 1})).rejects.toThrow('time out');
  await pass(5000);
  await unsaved;
});

test('the string that reports is chosen before the effect, and once a connection', async () => {
  const {driver, show, sent} = await stringPhone();
  await show({scene: 5, sceneSyncMeshAddress: 4});
  await show({scene: 6, sceneSyncMeshAddress: 4});
  expect(sent.map(({opcode, params}) => [opcode, params[0]])).toEqual([
    [SYNC, 4],
    [SCENE, 5],
    [SCENE, 6],
  ]);
  // A new connection makes the driver forget the choice, and the string is told again.
  driver.postConnected({type: 1});
  await show({scene: 5, sceneSyncMeshAddress: 4});
  expect(sent.filter(({opcode}) => opcode === SYNC)).toHaveLength(2);
});

test('scenes are collected at once and become a file', async () => {
  const {driver, show, sent} = await stringPhone();
  // A busy cadence would make changeScene wait. While scenes are collected it must not: nothing is
  // awaited here before the file is taken.
  driver.isSceneCadenceBusy = true;
  driver.startCreateScenePar();
  show({scene: 5, ...fromRed, parVer: 2, ms: 1000});
  show({scene: 7, colors: ['#ff0000', '#ff0000'], ms: 2000});
  const file = driver.stopCreateScenePar();
  expect(sent).toEqual([]);
  const first = [5, 6, 1, ...red, 3, 0xe8, 3, 0, 0];
  const second = [7, 6, 2, ...red, ...red, 3, 0xd0, 7, 0, 0];
  // The number of scenes, then offset and length of each, all in two bytes with the low byte
  // first. The head takes 2 + 2 * 4 = 10 bytes, so the first scene of 12 bytes lies at 10 and the
  // second of 16 at 22.
  expect(file).toEqual([2, 0, 10, 0, 12, 0, 22, 0, 16, 0, ...first, ...second]);
  expect(driver.stopCreateScenePar()).toEqual([0, 0]);
});

describe('sound frames', () => {
  test.each([
    ['an effect', 5],
    ['a scene of the standard', 99],
  ])('pause while %s begins', async (_, scene) => {
    const {driver, show, sent} = await stringPhone();
    const frame = () => driver.setAudioFrequencyHistogram({loudness: 254, immediate: true});
    frame();
    const shown = show({scene, ...fromRed});
    const frames = [];
    for (let turn = 0; turn < 6; turn++) {
      frame();
      // A running total: a number that repeats means that no frame went out in that turn.
      frames.push(sent.filter(({opcode}) => opcode === 0x0211fa).length);
      await pass(240);
    }
    await shown;
    // One turn before the effect, and three after it.
    expect(frames).toEqual([1, 1, 1, 1, 2, 3]);
    expect(sent[0].params).toEqual([3, 253, 8, 10, 90, 40, 90, 10, 0, 0, 1]);
  });

  test('end with the histogram', async () => {
    const {driver, sent} = await stringPhone();
    driver.setAudioFrequencyHistogram({value: [1, 2]});
    driver.onOffAudioFrequencyHistogram({value: 0});
    driver.setAudioFrequencyHistogram({value: [3, 4]});
    await pass(1000);
    expect(sent.map(({params}) => params)).toEqual([
      [3, 0, 2, 1, 2],
      [4, 0, 0],
    ]);
    expect(driver.allowSceneCadence).toBe(true);
  });
});

// The first row fits a factor of 0.85 with the fraction dropped: 300 becomes 255, 10 becomes 8 and
// 20 becomes 17. Blue alone is raised, 100 to 122, but not in scene 45.
test.each([
  [
    {r: 10, g: 300, b: 20},
    {r: 8, g: 255, b: 17},
  ],
  [
    {r: 0, g: 0, b: 40},
    {r: 0, g: 0, b: 80},
  ],
  [
    {r: 0, g: 0, b: 100},
    {r: 0, g: 0, b: 122},
  ],
  [
    {r: 0, g: 0, b: 100, scene: 45},
    {r: 0, g: 0, b: 100},
  ],
])('bulbs are spared green and given blue: %o', (given, shown) => {
  expect(ledFilterBurnGreen(given)).toEqual(shown);
});
