// A picture for ten light strings, while a tenth of the packets is lost.

import {expect, test} from 'vitest';
import {OrvikController} from '../../app/effects';
import {pass} from '../../app/effects/testStrings';
import {provide} from '../../app/platform/backing';
import type {Phone} from '../building/building';
import {loseTenth, openGarden, timesUntil} from './testGarden';

/**
 * The step of 7 modulo the prime 251 gives 251 different octets before they repeat: 0, 7, 14 and
 * so on up to 245, then 1. Parts that are swapped or missing therefore change the content.
 */
const picture = Uint8Array.from({length: 2450}, (_, i) => (i * 7) % 251);
const partyOf = (fileVersion: number) => ({
  sceneId: 162,
  name: 'realGifs',
  param: {speed: 6},
  subSelected: 4,
  subScenes: [{sceneId: 4, name: 'party.gif', param: {speed: 6, fileVersion}}],
});

/**
 * Starts the picture for all of Trees and returns while it is still being sent. With a first
 * picture given, that one gets a head start of its own number of milliseconds without the added
 * loss, and is not stopped when the second begins.
 */
async function startBurning(first: {content: Uint8Array; group: string; ms: number} | undefined = undefined) {
  // The reader below looks at this variable at each call, so a new value given to it later changes
  // what the same path yields.
  let content = first?.content ?? picture;
  provide({files: {readBytes: async () => content}});
  const garden = await openGarden({trouble: () => undefined});
  const start = Date.now();
  const told: {text: string; at: number}[] = [];
  const calledOff = new AbortController();
  let endedAt = 0;
  // The scene is stored and the group chosen before the upload starts, because the upload takes
  // its targets from what is chosen at that moment.
  const burn = (group: string, fileVersion: number) => {
    const scenes = [partyOf(fileVersion)];
    garden.store.dispatch({type: 'SAVE_SCENE', meta: {data: {mscenes: {linearLightPvc: scenes}}}});
    garden.choose(group);
    return OrvikController.saveFile2Node({
      ...garden.chosen(),
      scenes,
      sceneId: 162,
      bigDataType: 1,
      file: '/pictures/gifs/party.gif',
      // Times count from the opening of the garden, on the same scale as the end, so the two can
      // be subtracted.
      toast: (text) => told.push({text, at: Date.now() - start}),
      signal: calledOff.signal,
    }).finally(() => {
      // Runs for a failed upload too, so there is an end time whatever the outcome.
      endedAt = Date.now() - start;
    });
  };
  if (first) {
    // Nobody awaits this one; its file version 3 sets it apart from the 4 of the picture that the
    // tests look for.
    void burn(first.group, 3);
    await pass(first.ms);
    content = picture;
  }
  loseTenth(garden.building);
  // One side is a plain array and the other a typed one, so they are compared as joined text.
  const isPicture = ({content: kept}: {content: number[]}) => kept.join() === picture.join();
  return {
    ...garden,
    burnt: burn('Trees', 4),
    told,
    // Both uploads share this one signal, so a first picture would be called off as well.
    callOff: () => calledOff.abort(),
    endedAt: () => endedAt,
    withIt: () => garden.strings.filter((at) => garden.string(at).files.some(isPicture)),
  };
}

test('all have it within two minutes, and the user reads all the time how far it is', async () => {
  const {burnt, told, endedAt, withIt, strings} = await startBurning();
  await pass(120_000);
  expect([await burnt, withIt()]).toEqual([true, strings]);
  // Each pause lasts until the next message, and the last one until the end: messages at 1000 and
  // 4000 with an end at 4500 give 3000 and 500.
  const pauses = told.map(({at}, place) => (told[place + 1]?.at ?? endedAt()) - at);
  expect(Math.max(...pauses)).toBeLessThan(12_000);
  expect(told.at(-1)?.text).toBe('Burned');
});

test('strings that have heard another picture, which was for some of them, do not keep that one', async () => {
  const {burnt, withIt, strings} = await startBurning({
    content: picture.map((octet) => 255 - octet),
    group: 'Hedge',
    ms: 40_000,
  });
  await pass(150_000);
  expect([await burnt, withIt()]).toEqual([true, strings]);
});

test('effects that somebody chooses meanwhile show on all strings within a second, and the picture arrives all the same', async () => {
  const {burnt, control, string, strings, withIt} = await startBurning();
  for (const scene of [1, 2, 3, 4, 5]) {
    await pass(6000);
    control.changeScene(scene, {h: 0, s: 1, v: 1});
    // A string that does not show the effect within the limit yields undefined in place of its
    // time.
    expect(await timesUntil(strings, (at) => string(at).scene === scene, 1000)).not.toContain(undefined);
  }
  await pass(120_000);
  expect([await burnt, withIt()]).toEqual([true, strings]);
});

test('one that loses its power meanwhile is named, and the others have it', async () => {
  const {burnt, told, building, node, withIt, strings} = await startBurning();
  building.change(3, {isPowered: false});
  await pass(180_000);
  // One string without the picture makes the whole result false, though the others keep theirs.
  expect([await burnt, withIt()]).toEqual([false, strings.filter((at) => at !== 3)]);
  expect(told.at(-1)?.text).toBe(`Upload failed: ${node(3).n}`);
});

test.each<[string, Partial<Phone>, Partial<Phone>]>([
  ['Bluetooth is switched off', {bluetooth: false}, {bluetooth: true}],
  ['the phone is out of reach', {place: 50}, {place: undefined}],
])('where %s for some seconds when all has been said, all have it soon', async (_, gone, back) => {
  const {burnt, told, building, withIt, strings} = await startBurning();
  // Waits in steps of 100 ms until the user has read 100%, so the interruption falls after the
  // sending and before the result. The limit of 60 s keeps the loop from running on if that text
  // does not come.
  for (let ms = 0; ms < 60_000 && told.at(-1)?.text !== '100%'; ms += 100) await pass(100);
  building.setPhone(gone);
  await pass(3000);
  building.setPhone(back);
  await pass(120_000);
  expect(withIt()).toEqual(strings);
  expect(await burnt).toBe(true);
});

test.each([5, 40])('called off after %i s, nothing more of it goes out', async (seconds) => {
  const {burnt, told, callOff, stack, withIt} = await startBurning();
  await pass(seconds * 1000);
  callOff();
  await pass(12_000);
  expect([await burnt, withIt()]).toEqual([false, []]);
  // Counted only 12 s after calling off, which leaves time for what was already on its way. In the
  // 4 s that follow a few packets may still go out, but no message to the user.
  const [packets, words] = [stack.packets(), told.length];
  await pass(4000);
  expect(stack.packets() - packets).toBeLessThan(20);
  expect(told).toHaveLength(words);
});
