/*
 * Runs the light control against a home of three lamps while the test decides when time passes and
 * when a request is answered. Lamp 1 starts on, lamp 2 off and lamp 3 offline, unless the
 * furniture says otherwise. A test gives a command, lets time pass or answers a request by its
 * index, and then compares requests, texts, wishes and the lamps' records. With `isLocal` the
 * lamps are told directly, and `told` takes the place of `requests`.
 */
import {expect, it, vi} from 'vitest';
import type {MeshModule} from '../../../common/meshModule';
import type {MeshNode} from '../../../common/records';
import {eventEmitter} from '../../../utils/eventEmitter';
import {shown, startHome} from '../shared/testHome';
import {createLightControl} from './lightControl';
import {rename} from './rename';

function startPage(furniture?: Parameters<typeof startHome>[0]) {
  const home = startHome(furniture);
  const mirrored: MeshNode[] = [];
  // Asks the home for its lamps at each call, so a command sees the records as they are by then.
  const find = (mac: string) => [1, 2, 3].map(home.lamp).find(({m}) => m === mac);
  // Mirrored records are only collected here; the store does not learn of them.
  const context = {...home.context, find, mirror: (light: MeshNode) => mirrored.push(light)};
  const control = createLightControl(context);
  return {
    ...home,
    context,
    control,
    mirrored,
    standing: (address: number) => home.context.wishes.of(home.lamp(address).m),
  };
}

it('a lamp that is off is not told its level, which is only noted', async () => {
  const {control, lamp, requests, pass, answer} = startPage();
  // 30 does not exceed the level the lamp has, so `withPower` does not turn this into switching
  // on, and the level goes out as a record instead of a command.
  control.dim(lamp(2), 30);
  await pass(500);
  expect(requests()).toEqual([['PUT /light', {lightId: 1002, level: 30, levels: [10, 20]}]]);
  expect(shown).toEqual(['Lamp 2: Current power is off']);
  await answer(0);
  expect(lamp(2).l).toBe(30);
});

it('a level noted right after the switch outlives the answer to the switch', async () => {
  const {control, lamp, answer, pass} = startPage();
  control.switchTo(lamp(1), false);
  await answer(0);
  control.dim(lamp(1), 30);
  await pass(500);
  await answer(1);
  await pass(3000);
  // Lamp 1 starts at 80, so a late answer or read that overwrote the note would show here.
  expect(lamp(1).l).toBe(30);
});

it('a switch tells its lamp at once, and says when that will stay dark all the same', async () => {
  const {control, lamp, requests, answer, isOn, pass, standing} = startPage({lamps: {l: 0}});
  control.switchTo(lamp(2), true);
  await pass(0);
  const command = {lightId: 1002, onOff: true, level: 0, levels: [10, 20], transitionTime: null};
  expect(requests()).toEqual([['POST /light/ctrl', command]]);
  // Before the answer the wish is both asked and running. After it, `running` is empty while the
  // lamp already shows as on.
  expect(standing(2)).toMatchObject({asked: {isOn: true}, running: {isOn: true}});
  await answer(0);
  expect([isOn(2), standing(2)?.running, shown]).toEqual([true, {}, ['Lamp 2: Current brightness is 0']]);
});

it('a press in the first moments after a start waits for the driver', async () => {
  const {control, context, lamp, pass, told} = startPage({isLocal: true});
  const {meshModule} = context.getState().device;
  // With no driver in the store the command is held back. It goes out once the driver is there,
  // without a second press and without a text to the user.
  context.actions.setMeshModule(undefined as never);
  control.switchTo(lamp(2), true);
  await pass(1000);
  context.actions.setMeshModule(meshModule as MeshModule);
  await pass(1000);
  expect([told(), shown]).toEqual([[2], []]);
});

it('a lamp obeys before the server has told who is online', async () => {
  const {control, lamp, answer, pass, isOn} = startPage({isJustStarted: true});
  control.switchTo(lamp(2), true);
  await answer(0);
  await pass(5000);
  expect([isOn(2), shown]).toEqual([true, []]);
});

it('an offline lamp can be switched, but not dimmed', async () => {
  const {control, lamp, requests, pass, answer, isOn, standing} = startPage();
  control.dim(lamp(3), 30);
  await pass(1000);
  expect(requests()).toEqual([]);
  control.switchTo(lamp(3), true);
  await pass(0);
  expect(requests()).toHaveLength(1);
  // The server takes the command, which says nothing of the lamp.
  await answer(0);
  // For an offline lamp `holdMs` is 0, so the wish ends with the server's answer and the lamp
  // shows as off again instead of waiting for a report.
  expect([isOn(3), standing(3)]).toEqual([false, undefined]);
  await pass(4000);
  expect(isOn(3)).toBe(false);
  expect(shown).toEqual(['Lamp 3: Device offline', 'Lamp 3: Device offline']);
});

it('a strategy of the web console keeps lamps of its group from the user', async () => {
  const {control, lamp, requests, pass} = startPage({hall: {hasActiveLink: true}});
  control.switchTo(lamp(1), false);
  control.dim(lamp(1), 30);
  control.adjust(lamp(1), {ratios: [1, 2]});
  await pass(1000);
  expect(requests()).toEqual([]);
  // Each of the three calls is refused with its own text, before a wish is made.
  expect(shown).toEqual(Array(3).fill('(Group)Hall: Controlling by web "Strategies"'));
});

it.each<[string, unknown, number, string, number]>([
  // Whatever else the phone does not know of it is read then.
  ['a refusal', [{error: 'This light does not exist.'}], 404, 'This light does not exist.', 1],
  ['the page of a hotel', '<html>', 200, 'Network link error', 0],
])('after %s the lamp is shown as it is, with the reason', async (_, body, status, failure, reads) => {
  const {control, lamp, pass, answer, standing} = startPage();
  const read = vi.fn();
  eventEmitter.on('ReportsMissed', read);
  control.dim(lamp(1), 30);
  await pass(500);
  await answer(0, body, status);
  // The failed wish is dropped and only the reason stays, so the level shown is 80 again rather
  // than 30.
  expect(standing(1)).toEqual({asked: {}, running: {}, failure});
  expect([lamp(1).l, shown]).toEqual([80, [`Lamp 1: ${failure}`]]);
  expect(read).toHaveBeenCalledTimes(reads);
  // The emitter is shared, so a listener left behind would also be called in later tests.
  eventEmitter.off('ReportsMissed', read);
});

it('closing the dialog sends what still waits, and then keeps it as the configuration', async () => {
  const {control, lamp, requests, answer} = startPage();
  // As a step the change waits for a possible next one. No time passes before `keep`, so it is
  // `wishes.finish` that sends it.
  control.adjust(lamp(1), {ratios: [50, 60], transitionMs: 250}, true);
  // Not awaited yet, so that the first request can be answered while `keep` is under way.
  const kept = control.keep(lamp(1), 250);
  await answer(0);
  await kept;
  const chnCfg = {chn: [50, 60], chnMaxLimit: [100, 100], chnSumLimit: 200};
  expect(requests()).toEqual([
    ['POST /light/ctrl', {lightId: 1001, onOff: true, level: 80, levels: [50, 60], transitionTime: 250}],
    ['PUT /light', {lightId: 1001, chnCfg, level: 80, onOff: true, transitionTime: 250}],
  ]);
  await answer(1);
  // The transition time reaches the record only now, because `keepSettings` saves after the server
  // has agreed.
  expect(lamp(1)).toMatchObject({cl: [50, 60], d: 250});
});

it('over Bluetooth the phone notes itself what it has told a lamp', async () => {
  const {control, lamp, told, pass, isOn, standing, requests} = startPage({isLocal: true});
  control.dim(lamp(1), 40);
  control.switchTo(lamp(2), true);
  await pass(1000);
  expect(told()).toEqual([1, 2]);
  // No request went out and no report is awaited: the records are already changed and the finished
  // wish leaves no entry.
  expect([lamp(1).l, isOn(2), standing(1), requests()]).toEqual([40, true, undefined, []]);
});

it('without a link into the mesh nothing is taken for done', async () => {
  const {control, lamp, told, pass, isOn, standing} = startPage({isLocal: true, connected: false});
  control.switchTo(lamp(2), true);
  await pass(1000);
  // The wish is given up rather than held, so the lamp stays off and only the failure remains to
  // be shown.
  expect([told(), isOn(2), standing(2)?.asked]).toEqual([[], false, {}]);
  expect(standing(2)?.failure).toMatch(/^Not yet connected/);
});

it.each([
  [' ', false, ['Device name can not be empty'], 'Lamp 1'],
  ['Lamp 2', false, ['Device name already existed'], 'Lamp 1'],
  ['Desk ', true, [], 'Desk'],
])('a lamp renamed "%s"', async (typed, isDone, texts, name) => {
  const {context, lamp, mirrored} = startPage({reply: () => ({})});
  expect(await rename(context, lamp(1), typed)).toBe(isDone);
  // "Desk " is stored and mirrored without its blank, while a refused name reaches neither the
  // store nor the page.
  expect([shown, lamp(1).n, mirrored.map(({n}) => n)]).toEqual([texts, name, isDone ? [name] : []]);
});
