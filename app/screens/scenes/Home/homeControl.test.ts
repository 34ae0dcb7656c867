/*
 * Drives the control of the home page against simulated strings and checks what they end up
 * showing and what the user is told. `openHome` starts the app with an extra group, selects a
 * group and returns the control with the helpers. A test then presses, lets time go by with
 * `pass`, and looks at the strings themselves, since orders are carried out after the call has
 * returned.
 */
import {expect, test} from 'vitest';
import {newGroupState} from '../../../common/newGroup';
import type {MeshGroup, ProgramPart} from '../../../common/records';
import {pass, startStrings} from '../../../effects/testStrings';
import {joinGroup} from '../../../store/device/programParts';
import {createControl} from './homeControl';

/**
 * Full saturation and value are 1 here, while the parts of a scene count them up to 100.
 */
const BLUE = {h: 240, s: 1, v: 1};

async function openHome(selected: string) {
  const app = await startStrings();
  const tent = {name: 'Tent', group_address: 0xc003, ...newGroupState()} as MeshGroup;
  // Only the app knows of it.
  app.actions.saveMeshGroup(joinGroup(tent, [1, 3], app.driver()));
  // The control reads the selection at each press, so tests can also change it after the control
  // was made.
  app.actions.selectMeshGroup(app.group(selected));
  return {
    ...app,
    control: createControl(app.store.getState),
    // Asks the simulated strings and not the store, so an order that never arrived does not count.
    lit: () => [1, 2, 3].filter((address) => app.building.device(address).isOn),
  };
}

test('a group that only the app knows is switched, coloured and dimmed, and nobody else', async () => {
  const {control, lit, colors, string} = await openHome('Tent');
  control.changePower(true);
  await pass(1000);
  expect(lit()).toEqual([1, 3]);
  // All three come within the quiet time, so blue, the last, is the one that has to show.
  for (const h of [0, 120, 240]) control.changeColor({...BLUE, h});
  control.changeBrightness(100, BLUE);
  await pass(3000);
  expect([1, 2, 3].map(colors)).toEqual([['#0000ff'], ['#000000'], ['#0000ff']]);
  control.changeBrightness(50, BLUE);
  await pass(3000);
  // String 2 is not in Tent and keeps its 255.
  expect([1, 2, 3].map((address) => string(address).brightness)).toEqual([49, 255, 49]);
  control.changeScene(1, {...BLUE, h: 0});
  await pass(3000);
  expect([1, 2, 3].map((address) => string(address).scene)).toEqual([1, 0, 1]);
});

test('a string that is chosen is meant alone, until it has left the mesh', async () => {
  const {control, lit, actions, node} = await openHome('All');
  actions.selectMeshNode(node(2));
  control.changePower(true);
  await pass(1000);
  expect(lit()).toEqual([2]);
  // No node has address 99, so the choice of a single string no longer holds and the press means
  // the selected group, All.
  actions.selectMeshNode({...node(2), a: 99});
  control.changePower(true);
  await pass(1000);
  expect(lit()).toEqual([1, 2, 3]);
});

test('a press on strings is not lost with the one that links them to the phone', async () => {
  const {control, lit, building, device} = await openHome('All');
  control.changePower(true);
  await pass(1000);
  const link = device().connectMeshAddress ?? 0;
  // The string that carries the link loses its power, and the next press comes while the app may
  // still take that link for a good one.
  building.change(link, {isPowered: false});
  await pass(1000);
  control.changePower(false);
  await pass(20_000);
  // The others have heard the order over another link. The one without power could not, so it
  // still counts as lit.
  expect(lit()).toEqual([link]);
});

test('a string that turns out to be offline while it is switched off has not said that it is off, and is named', async () => {
  const {control, building, stack, shown, node} = await openHome('All');
  building.change(2, {isPowered: false});
  control.changePower(false);
  await pass(1000);
  // The report comes after the press, while the order is still waiting for an answer from string
  // 2. Being offline must not be taken for being off.
  stack.report('notificationOnlineStatus', [{meshAddress: 2, status: -1}]);
  await pass(20_000);
  expect(shown).toMatchObject([{text1: node(2).n, text2: 'Device offline'}]);
});

test('a press on strings that goes into a dead link is told of when no other link comes', async () => {
  const {control, lit, building, shown, node} = await openHome('All');
  control.changePower(true);
  await pass(10_000);
  // With every string out of reach no other link can be made, so the order has to be given up in
  // the end.
  for (const address of [1, 2, 3]) building.change(address, {isInReach: false});
  control.changePower(false);
  await pass(40_000);
  const text2 = expect.stringMatching(/^Not yet connected/);
  const text1 = [3, 2, 1].map((address) => node(address).n).join(', ');
  expect(shown).toMatchObject([{text2: 'Connecting, please wait'}, {text1, text2}]);
  for (const address of [1, 2, 3]) building.change(address, {isInReach: true});
  await pass(40_000);
  // Back in reach, the strings stay lit and no third message appears: an order that was reported
  // as failed is not sent late.
  expect([lit(), shown.length]).toEqual([[1, 2, 3], 2]);
});

const part = (a: number, more: Partial<ProgramPart> = {}): ProgramPart => ({
  a,
  o: 1,
  h: 0,
  s: 100,
  b: 100,
  t: 100,
  m: 0,
  ...more,
});

test('a scene is shown without those that are gone, and a newer press ends the rest of it', async () => {
  const {control, lit, colors, string, building} = await openHome('All');
  // String 2 starts lit, so that the `o: 0` of its part has something to switch off. Part 9 has no
  // node and is dropped.
  building.change(2, {isOn: true});
  const evening = {name: 'Evening', b_program_parts: [part(1, {h: 180, b: 50}), part(2, {o: 0}), part(9), part(3)]};
  void control.playProgram(evening);
  await pass(5000);
  expect(lit()).toEqual([1, 3]);
  // A part that is off carries no level, so string 2 is dark but still has its 255.
  expect([string(1).brightness, string(2).brightness]).toEqual([49, 255]);
  expect([colors(1), colors(3)]).toEqual([['#003131'], ['#ff0000']]);

  // Not awaited, so the power press arrives while the scene is still being sent.
  void control.playProgram({name: 'Day', b_program_parts: [part(1), part(2), part(3)]});
  control.changePower(false);
  await pass(5000);
  expect(lit()).toEqual([]);
});

test('without Bluetooth nothing is sent, now or later, and the user is told', async () => {
  const {control, lit, building, shown} = await openHome('All');
  building.setPhone({bluetooth: false, consents: false});
  await pass(10);
  control.changePower(true);
  control.changeColor(BLUE);
  await control.playProgram({name: 'Day', b_program_parts: [part(1)]});
  // Longer than the 100 ms for which a colour is held back, so its message is among the three.
  await pass(200);
  expect(shown.map(({text1}) => text1)).toEqual(Array(3).fill('Not yet connected, can be retried later'));
  await pass(1000);
  expect(lit()).toEqual([]);
});
