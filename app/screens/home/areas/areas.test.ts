/*
 * Runs the area list, the wishes and the area control together against a scripted server, without
 * drawing anything. Each test starts a page with given areas, uses the control as a card or dialog
 * would, and then answers the recorded requests by hand, so that reports can be slipped in
 * between. Time is faked and has to be advanced for commands and waits to proceed. Toasts are
 * collected as text, so a test can check what the user reads.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {bindActions} from '../../../cloud/actions';
import {scriptServer} from '../../../cloud/scriptedServer';
import type {AreaRecord} from '../../../common/cloudRecords';
import type {LightState} from '../../../common/lightState';
import {config} from '../../../configs/config';
import {putInUse} from '../../../configs/inUse';
import {toasts} from '../../../platform/toasts';
import {configureStore} from '../../../store/configureStore';
import {sampleGroup, sampleMesh} from '../../../store/device/sampleMesh';
import {createWishes} from '../shared/wishes';
import {createAreaControl, keyOfArea} from './areaControl';
import {type AreaList, createAreaList} from './areaList';

const {locale} = config;
let shown: string[];
/**
 * What a test has opened and must close again; `startPage` adds its server here.
 */
let ends: (() => void)[];
beforeEach(() => {
  vi.useFakeTimers();
  putInUse({locale: 'en-US'});
  shown = [];
  // Each toast becomes 'title; detail', with nothing after the semicolon if there is no detail.
  ends = [toasts.host({overlay: (toast) => void (toast && shown.push(`${toast.text1}; ${toast.text2 ?? ''}`))})];
});
afterEach(() => {
  for (const end of ends) end();
  vi.useRealTimers();
  putInUse({locale});
});

/**
 * An area that passes every check before dimming: it is on, has a group, and its only gateway is
 * online. It has two channels but its group 7 has one, so channel changes have to be cut to fit.
 */
const area = (id: number, more: Partial<AreaRecord> = {}): AreaRecord => ({
  id,
  name: `Floor ${id}`,
  onOff: 1,
  level: 80,
  chnCfg: {chn: [100, 100], chnSumLimit: 200},
  transitionTime: null,
  groups: [{id: 7, name: 'Hall', onOff: 1, level: 80, chnCfg: {chn: [100], chnMaxLimit: [100], chnSumLimit: 100}}],
  gatewayOnlineCnt: 1,
  gatewayOfflineCnt: 0,
  ...more,
});

/**
 * Builds the store, list and control, and returns once the first request for the list has been
 * answered with `areas`. The server's own fields are spread into the result, so `asked` holds the
 * requests sent so far.
 */
async function startPage(...areas: AreaRecord[]) {
  const server = scriptServer();
  ends.push(server.end);
  const store = configureStore({setItem: async () => undefined} as never);
  // Has the same id as the group in `area`, which links the phone's record to the server's. With a
  // `totalCnt` of 0 the area counts no lamps, which is a reason to refuse only for areas of one
  // channel.
  const hall = sampleGroup('Hall', {id: 7, totalCnt: 0, level: 80});
  const mesh = sampleMesh(1, {b_screen_groups: [...sampleMesh(1).b_screen_groups, hall]});
  store.dispatch({type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload: {device: {ndata: [mesh], current: 0}}});
  let page: AreaList | undefined;
  let answer: (areas?: AreaRecord[]) => Promise<unknown> = async () => undefined;
  const list = createAreaList(
    () =>
      new Promise((resolve, reject) => {
        // Replaced at each load, so `answerList` always settles the latest request. Called without
        // areas it rejects, which stands for a failed request.
        answer = async (next) => {
          if (next) resolve(next);
          else reject();
          // Advancing by 0 ms lets the pending promises run, so the list has taken the answer when
          // this returns.
          await vi.advanceTimersByTimeAsync(0);
        };
      }),
    (next) => {
      page = next;
    },
  );
  const wishes = createWishes<LightState>();
  const {getState, dispatch} = store;
  const control = createAreaControl({getState, actions: bindActions(dispatch), wishes, list});
  void list.reload();
  await answer(areas);
  return {
    ...server,
    list,
    control,
    levels: () => page?.areas?.map(({level}) => level),
    hasFailed: () => page?.hasFailed,
    standing: (id: number) => wishes.of(keyOfArea({id})),
    answerList: (next?: AreaRecord[]) => answer(next),
    hall: () => getState().device.ndata[0].b_screen_groups[1],
    settle: () => vi.advanceTimersByTimeAsync(500),
  };
}

test('a level reaches its area alone, and what is reported meanwhile of others stays', async () => {
  const page = await startPage(area(1), area(2, {groups: [{id: 8, name: 'Attic'}]}));
  const [first, second] = [page.list.find(1), page.list.find(2)] as AreaRecord[];
  page.control.dim(first, 30);
  page.control.dim(second, 40);
  expect(page.standing(1)).toMatchObject({asked: {level: 30}, running: {level: true}});
  await page.settle();
  expect(page.asked.map(({json}) => json)).toMatchObject([
    {areaId: 1, onOff: true, level: 30},
    {areaId: 2, onOff: true, level: 40},
  ]);
  // Arrives while the command for area 2 is still unanswered.
  page.list.change(2, (each) => ({...each, level: 55}));
  page.asked[0].answer({});
  page.asked[1].answer([{error: 'No gateway'}], 409);
  await page.settle();
  // Area 1 takes the 30 that was accepted. The 40 for area 2 was refused, so the reported 55
  // stays.
  expect(page.levels()).toEqual([30, 55]);
  // The phone's record of the group follows the area once the server has accepted the level.
  expect(page.hall().level).toBe(30);
  expect(shown).toEqual(['Floor 2; No gateway']);
  expect(page.standing(2)).toMatchObject({asked: {}, failure: 'No gateway'});
});

test('a list that was asked for earlier undoes no report, and one that fails leaves the areas', async () => {
  const page = await startPage(area(1), area(2));
  void page.list.reload();
  // The answer below still has 80 for area 1. Changes made during loading are applied to it again,
  // hence 10, while area 2 takes its 20 from the answer.
  page.list.change(1, (each) => ({...each, level: 10}));
  await page.answerList([area(1), area(2, {level: 20})]);
  expect(page.levels()).toEqual([10, 20]);
  void page.list.reload();
  await page.answerList();
  expect([page.levels(), page.hasFailed()]).toEqual([[10, 20], true]);
});

/**
 * With a single channel and no counted lamps the area is treated as having no device.
 */
const oneChannel = {chn: [100], chnSumLimit: 100};
// Each row breaks one condition of the default area. Only the last, an area that is off, may still
// be switched: power being off forbids dimming but must not forbid switching on.
test.each([
  {is: {groups: []}, says: 'Floor 1; No group in this area', switches: false},
  {is: {gatewayOnlineCnt: 0}, says: 'Floor 1; No gateway in this area', switches: false},
  {
    is: {gatewayOfflineCnt: 1},
    says: 'Total gateways: 2, Online: 1, Offline: 1; Some gateways are offline; lights under them cannot be controlled this time',
    switches: false,
  },
  {is: {chnCfg: oneChannel}, says: 'Floor 1; No device in this area', switches: false},
  {is: {onOff: 0 as const}, says: 'Floor 1; Current power is off', switches: true},
])('an area is not dimmed where the user reads "$says"', async ({is, says, switches}) => {
  const page = await startPage(area(1, is));
  const [only] = [page.list.find(1)] as AreaRecord[];
  page.control.dim(only, 30);
  await page.settle();
  expect([shown, page.asked.length]).toEqual([[says], 0]);
  page.control.switchTo(only, !only.onOff);
  await page.settle();
  expect(page.asked).toHaveLength(switches ? 1 : 0);
});

test('a dialog that closes right after a press sends that first, and then keeps everything', async () => {
  const page = await startPage(area(1));
  const only = page.list.find(1) as AreaRecord;
  // As one of several presses this is held back for more to follow, so nothing has been sent yet
  // when the dialog closes.
  page.control.adjust(only, {ratios: [70, 100], transitionMs: 250}, true);
  // Not awaited here: `keep` waits for answers that the test gives only further down.
  const kept = page.control.keep(only, 250);
  await vi.advanceTimersByTimeAsync(0);
  expect(page.asked.map(({json}) => json)).toMatchObject([{areaId: 1, levels: [70, 100], transitionTime: 250}]);
  page.asked[0].answer({});
  await vi.advanceTimersByTimeAsync(0);
  expect(page.asked[1].json).toMatchObject({areaId: 1, chnCfg: {chn: [70, 100]}, transitionTime: 250});
  page.asked[1].answer({});
  // `keep` waits 1000 ms after storing, so without this step `kept` would not resolve under fake
  // timers.
  await vi.advanceTimersByTimeAsync(1000);
  await kept;
  // The area has channels 70 and 100; the group has one channel and therefore gets only the 70.
  expect(page.hall()).toMatchObject({chnCfg: {chn: [70]}, transitionTime: 250});
});

test('a report from before the last change is neither shown nor kept', async () => {
  const page = await startPage(area(1));
  const only = page.list.find(1) as AreaRecord;
  page.control.adjust(only, {ratios: [70, 100], transitionMs: null});
  await vi.advanceTimersByTimeAsync(0);
  page.asked[0].answer({});
  await page.settle();
  // An old channel value of 20 comes in after the command for 70 was answered. The wish still
  // holds 70, and `keep` lays it over the record before storing.
  page.list.change(1, (each) => ({...each, chnCfg: {chn: [20, 100], chnSumLimit: 200}}));
  expect(page.standing(1)?.asked.ratios).toEqual([70, 100]);
  void page.control.keep(only, null);
  await vi.advanceTimersByTimeAsync(0);
  expect(page.asked[1].json).toMatchObject({chnCfg: {chn: [70, 100]}});
});
