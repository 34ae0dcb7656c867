/*
 * Exercises the effects of light strings from their defaults to what is stored: lists by edition
 * name, brightness, speed as a delay, stepping and the repair of stored lists. Small builders make
 * effects and items that carry their number in the name, and items also in their speed, so an
 * expected result shows which record it came from. The functions get plain records directly; the
 * stepping cases first set the build's strings, because that code reads them from config when
 * called.
 */
import {describe, expect, it} from 'vitest';
import {config} from '../../configs/config';
import {editionOf} from '../../configs/editions';
import {buildWith} from '../../configs/testBuild';
import type {EffectScene} from '../effectRecords';
import type {MeshNode} from '../records';
import {
  changeBrightnessOfColorBgList,
  changeBrightnessOfColorList,
  changeBrightnessOfCustomData,
  changeBrightnessOfScene,
  changeBrightnessOfScenes,
} from './brightness';
import {defaultScenesOf, lightStringMscenes, lightStringScenes} from './defaults';
import {getUnionedMscenes} from './lists';
import {getLightStringTypeOfNode, getNodesOnlineWithOrWithoutProductCategory} from './nodes';
import {resetScene, resetScenesIfNeeded} from './reset';
import {fps2Speed, speed2delay, speed2delay1ByteMs} from './speed';
import {getNextOrPrevScene} from './stepping';

const names = (scenes: readonly EffectScene[]) => scenes.map(({name}) => name);
const ids = (scenes: readonly EffectScene[]) => scenes.map(({sceneId}) => sceneId);
const effect = (sceneId: number, more: Partial<EffectScene> = {}): EffectScene => ({
  sceneId,
  name: `effect ${sceneId}`,
  param: {},
  ...more,
});
/**
 * The speed repeats the number, so a `param` copied from an item tells which item it was: speed 3
 * points to item 3.
 */
const item = (sceneId: number, name = `item ${sceneId}`) => ({sceneId, name, param: {speed: sceneId}});

describe('default effects', () => {
  // pvc and firecracker, illusion bulbs, curtain, sleet: a name without an effect would make a list shorter
  it.each([
    ['Vorenta', [55, 16, 14, 28]],
    ['WiskelS', [55, 16, 14, 28]],
    ['Orvik', [32, 16, 14, 28]],
    ['Wiskel', [23, 16, 29, 27]],
    ['Quenby', [38, 16, 14, 28]],
    ['Yorsel', [33, 16, 14, 28]],
    ['Zodivar', [33, 16, 39, 37]],
    ['Fendra Dancing Lights', [27, 15, 14, 28]],
  ])('of %s', (name, lengths) => {
    const {lists} = defaultScenesOf(name, config.strings);
    // Compared in full, so the first length of a row holds for both lists.
    expect(lists.firecrackerLight).toEqual(lists.linearLightPvc);
    expect(
      [lists.linearLightPvc, lists.illusionBulbs, lists.curtainLight, lists.sleetLight].map((l) => l.length),
    ).toEqual(lengths);
  });

  it('have numbers of their own', () => {
    expect(new Set(ids(lightStringScenes)).size).toBe(55);
    for (const scene of lightStringScenes) {
      // The selected number must be that of an item, as stepping takes a number that matches none
      // for the first item.
      if (scene.subScenes) expect(ids(scene.subScenes as EffectScene[])).toContain(scene.subSelected);
    }
  });

  it('are dimmed for flexible strings alone', () => {
    const {linearLightPvc, linearLightFlex} = lightStringMscenes;
    expect(linearLightPvc[0].param).toMatchObject({wList: [0, 0, 0, 0, 0, 255]});
    expect(linearLightPvc[0].param.colorList?.[0]).toBe('#ff0000');
    expect(linearLightFlex[0].param).toMatchObject({wList: [0, 0, 0, 0, 0, 158]});
    // 0x9e is 158, so the colour and the white level are dimmed to the same value.
    expect(linearLightFlex[0].param.colorList?.[0]).toBe('#9e0000');
  });

  it('start with themes only in the editions that have them', () => {
    // An effect whose `param` has no `use` puts undefined into the set, which is why undefined is
    // expected beside 'colors' below.
    const sources = (id: string) => new Set(defaultScenesOf('', editionOf(id).strings).all.map(({param}) => param.use));
    expect(sources('vorenta')).toContain('themes');
    expect(sources('orvik')).toEqual(new Set([undefined, 'colors']));
  });
});

describe('brightness', () => {
  it('replaces that of each colour and white level', () => {
    // The brightest channel is brought to half of 255, whatever it was before: 0xff and 0x40 both
    // end at 0x80, and black becomes grey. White levels 255 and 3 both become 127, rounded down
    // where colours round up, but a white level of 0 stays 0.
    expect(
      changeBrightnessOfColorList({colorList: ['#000000', '#ff8000', '#400000'], wList: [0, 255, 3], brightness: 0.5}),
    ).toEqual({colorList: ['#808080', '#804000', '#800000'], wList: [0, 127, 127]});
    // The fourth number packs the colour as RGB. Its green byte goes from 255 to 1, which is 0x100
    // in place, and the three numbers before it stay as they are.
    expect(changeBrightnessOfCustomData({data: [[1, 2, 3, 0x00ff00]], brightness: 1 / 255})).toEqual([
      [1, 2, 3, 0x100],
    ]);
  });

  it('leaves a black background black', () => {
    // Both entries are alike, so only their place makes the difference: the first stays black and
    // loses its white level, the second is scaled like any colour up to full white.
    const scaled = changeBrightnessOfColorBgList({colorBgList: ['#000000', '#000000'], wBgList: [9, 9], brightness: 1});
    expect(scaled).toEqual({colorBgList: ['#000000', '#ffffff'], wBgList: [0, 255]});
  });

  it('of one effect is taken from its selected item', () => {
    const colors = (color: string) => ({colorList: [color], wList: [0]});
    const scene = effect(46, {
      param: colors('#ff0000'),
      subSelected: 2,
      subScenes: [
        {sceneId: 1, name: '', param: colors('#0000ff')},
        {sceneId: 2, name: '', param: colors('#00ff00')},
      ],
    });
    const scaled = changeBrightnessOfScene({sceneId: 46, scenes: [scene], brightness: 0.2});
    // 0.2 of 255 is 51, or 0x33. The effect's own red gives way to the green of selected item 2;
    // item 1 keeps its blue.
    expect(scaled?.param.colorList).toEqual(['#003300']);
    expect(scaled?.subScenes?.map(({param}) => param.colorList)).toEqual([['#0000ff'], ['#003300']]);
    // The scaled effect is a copy, and the one passed in must stay unchanged.
    expect(scene.param.colorList).toEqual(['#ff0000']);
  });

  it('of a list keeps a first colour white that is white by default', () => {
    const scene = (sceneId: number, first: string) => effect(sceneId, {param: {colorList: [first], wList: [255]}});
    const originScenes = [scene(1, '#ffffff'), scene(2, '#ff0000')];
    // Both effects are stored as red with white level 255. The first is white in `originScenes`,
    // so it comes out as grey 0x33 with white level 0; the second keeps its hue and gets 51 for
    // both.
    const scaled = changeBrightnessOfScenes({
      scenes: [scene(1, '#ff0000'), scene(2, '#ff0000')],
      originScenes,
      brightness: 0.2,
    });
    expect(scaled.map(({param}) => param)).toEqual([
      {colorList: ['#333333'], wList: [0]},
      {colorList: ['#330000'], wList: [51]},
    ]);
  });
});

describe('speed', () => {
  // Effect 6 at speed 9 waits 7 ms, fewer than 10, hence 240 + 7. Effect 162 has no delay at 2.5
  // on the nonlinear scale, so the default of 190 ms gives 19. Effect 2 waits 190 ms at speed 6
  // and 110 ms at speed 10.
  it.each([
    [{sceneId: 11, speed: 6}, 5],
    [{sceneId: 11, speed: 6, nonlinearEffectSpeed: 1}, 5],
    [{sceneId: 2, speed: 6}, 19],
    [{sceneId: 2, speed: 10}, 11],
    [{sceneId: 5, speed: 9.5, nonlinearEffectSpeed: 1}, 4],
    [{sceneId: 162, speed: 2.5, nonlinearEffectSpeed: 1}, 19],
    [{sceneId: 6, speed: 9}, 247],
  ])('%o is the delay code %i', (speed, code) => expect(speed2delay1ByteMs(speed)).toBe(code));

  // A missing version and '0' count as new firmware. '100' takes the old form although '61' takes
  // the new one, so versions are not ordered as plain numbers. Old delays may be negative or
  // fractional, and one bulb above the assumed 200 already moves -2 to -4; for effect 3 even 9999
  // bulbs give 5.
  it.each([
    [{fwVersion: '61'}, 5],
    [{fwVersion: '0'}, 5],
    [{}, 5],
    [{fwVersion: '5f'}, -2],
    [{fwVersion: '100'}, -2],
    [{fwVersion: '50', bulbsNumber: 201}, -4],
    [{fwVersion: '50', bulbsNumber: 9999}, -14],
    [{fwVersion: '50', speed: 1.5}, 9.5],
    [{fwVersion: '50', sceneId: 3, bulbsNumber: 9999}, 5],
    [{fwVersion: '50', nonlinearEffectSpeed: 1, speed: 9.5}, -11],
  ])('takes the form that the firmware knows: %o', (speed, delay) => expect(speed2delay(speed)).toBe(delay));

  it('is found for a frame rate', () => {
    // 9 is the fifth linear step, so speed 5. 13 is no step: indexOf gives -1, and adding 1 makes
    // it 0.
    expect([9, 13].map((fps) => fps2Speed({fps}))).toEqual([5, 0]);
    // 25 stands at index 15 of the nonlinear rates, where the speed is 9. For 13 the index -1
    // finds nothing.
    expect([25, 13].map((fps) => fps2Speed({fps, nonlinearEffectSpeed: 1}))).toEqual([9, undefined]);
  });
});

describe('stepping', () => {
  // Covers an effect without items, one with an empty list and two whose last item is selected, so
  // that a step forward leaves them at once.
  const scenes = [
    effect(0),
    effect(7, {subScenes: [item(3), item(4)], subSelected: 4}),
    effect(8, {subScenes: []}),
    effect(9, {subScenes: [item(5), item(6)], subSelected: 6}),
  ];
  const step = (sceneId: number, isPrev: boolean) => {
    const {scene, subSelected, index} = getNextOrPrevScene({scenes, sceneId, isPrev});
    expect(scene.sceneId).toBe(scenes[index].sceneId);
    return [scene.sceneId, subSelected, scene.param.speed];
  };

  // Forward into the empty list of effect 8 reports item 0, while effect 0, which has no list,
  // reports none. With the setting off, a step forward still enters the first item, but a step
  // back leaves the effect's own `param` in place.
  it.each([
    [true, 0, false, [7, 3, 3]],
    [true, 7, false, [8, 0, undefined]],
    [true, 7, true, [7, 3, 3]],
    [true, 9, false, [0, undefined, undefined]],
    [true, 0, true, [9, 6, 6]],
    [false, 0, false, [7, 3, 3]],
    [false, 7, true, [0, undefined, undefined]],
    [false, 0, true, [9, undefined, undefined]],
  ])('through items %s from %i, back %s', (stepsItems, sceneId, isPrev, reached) => {
    buildWith({strings: {...config.strings, stepsItems}});
    expect(step(sceneId, isPrev)).toEqual(reached);
    // The cases share `scenes`, so a step that wrote its selection into the list would spoil those
    // after it.
    expect(scenes[1].subSelected).toBe(4);
  });
});

describe('stored lists', () => {
  // The selected number 1 belongs to no item, as the items count from 1000; a reset list selects
  // 1000 instead.
  const gifs = (...items: string[]) =>
    effect(162, {subScenes: items.map((name, i) => item(1000 + i, name)), subSelected: 1});
  const origins = [effect(0), gifs('gif1', 'gif2')];

  it('stay when only own pictures are added', () => {
    expect(resetScenesIfNeeded([effect(0), gifs('gif1', 'gif2', 'mine.gif')], origins)).toBeUndefined();
  });

  // In the first row 'mine.gif' is stored under 1001, the number of 'gif2' in the defaults. It
  // must survive all the same, placed after the built-in pictures.
  it.each([
    ['a built-in picture less', [effect(0), gifs('gif1', 'mine.gif')], ['gif1', 'gif2', 'mine.gif']],
    ['another name', [effect(0, {name: 'old'}), gifs('gif1', 'gif2')], ['gif1', 'gif2']],
    ['nothing', undefined, ['gif1', 'gif2']],
  ])('go back to the defaults with %s, but for own pictures', (_, stored, pictures) => {
    const reset = resetScenesIfNeeded(stored, origins)?.resetedScenes;
    expect(reset?.[0].name).toBe('effect 0');
    expect(reset?.[1].subSelected).toBe(1000);
    expect(reset?.[1].subScenes?.map(({name}) => name)).toEqual(pictures);
  });

  it('get the effects that they lack', () => {
    // Effect 3 stands twice: the first one, with its changed name, is kept and the second dropped.
    // The defaults that are lacking follow the stored effects.
    const stored = [effect(3, {name: 'mine'}), effect(0), effect(3)];
    const {linearLightPvc, curtainLight} = getUnionedMscenes({linearLightPvc: stored, other: stored});
    expect(names(linearLightPvc).slice(0, 3)).toEqual(['mine', 'effect 0', 'demo']);
    expect(linearLightPvc).toHaveLength(55);
    expect(curtainLight).toEqual(lightStringMscenes.curtainLight);
  });

  it('keep the items of an effect that is reset', () => {
    // Speeds 9, 3, 6 and 0 tell the sources apart: the kept item takes 6 from the default effect
    // itself, not 0 from the default's item.
    const scene = effect(46, {param: {speed: 9}, subScenes: [item(3, 'mine')], subSelected: 3});
    const origin = effect(46, {param: {speed: 6}, subScenes: [item(0)]});
    expect(resetScene({scene, originScenes: [origin]})).toEqual({
      ...origin,
      subSelected: 3,
      subScenes: [{sceneId: 3, name: 'mine', param: {speed: 6}}],
    });
  });
});

it('counts strings without a category as linear ones', () => {
  const node = (m: string, p?: object) => ({m, p}) as MeshNode;
  // 'a' has a `p` without `t` and counts as category 1, 'd' has no `p` and falls into neither
  // group, and 'e' is left out because it is not among the online nodes.
  const nodes = [node('a', {}), node('b', {t: 1}), node('c', {t: 2}), node('d'), node('e', {t: 1})];
  const nodesOnline = ['a', 'b', 'c', 'd'].map((macAddress) => ({macAddress, isOnline: true}));
  const online = (productCategory: number) =>
    getNodesOnlineWithOrWithoutProductCategory({nodes, nodesOnline, productCategory}).map(({m}) => m);
  expect([online(1), online(2)]).toEqual([['a', 'b'], ['c']]);
  // A node without `p` still gets a string type here, the same as type 255; an unknown type such
  // as 99 gets none.
  expect([{t: 255}, {t: 5}, {t: 99}, undefined].map((p) => getLightStringTypeOfNode({node: node('', p)}))).toEqual([
    'linearLightPvc',
    'curtainLight',
    undefined,
    'linearLightPvc',
  ]);
});
