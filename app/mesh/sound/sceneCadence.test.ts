/*
 * Lets a light string follow made-up sound and looks at the commands sent, the state of the
 * simulated string and the banners shown. Permission and recorder are replaced by a `microphone`
 * whose `hear` is the callback that the recorder was started with; calling it plays a piece of
 * sound. `phone` joins a claimed string, the driver and the code under test around one `view`
 * object that a test may change at any time.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import type {MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import {provide} from '../../platform/backing';
import {toasts} from '../../platform/toasts';
import {pass, startWithLightString} from '../sigMesh/testPhone';
import {type CadenceView, createSceneCadence} from './sceneCadence';

/**
 * A square wave at full scale, so loud that its level reaches the upper limit.
 */
const loud = Int16Array.from({length: 3200}, (_, i) => (i % 32 < 16 ? 0x7fff : -0x8000));
const banners: string[] = [];
let microphone: {isAllowed: boolean; hear?: (samples: Int16Array) => void};
let takeBack: () => void;
let endHost: () => void;

beforeEach(() => {
  microphone = {isAllowed: true};
  takeBack = provide({
    permissions: {request: async () => microphone.isAllowed},
    recorder: {
      start: async (_rate, hear) => {
        microphone.hear = hear;
      },
      stop: async () => {
        microphone.hear = undefined;
      },
    },
  });
  banners.length = 0;
  // A call without a toast adds nothing to the list.
  endHost = toasts.host({banner: (toast) => toast && banners.push(toast.text)});
});
afterEach(() => {
  takeBack();
  endHost();
});

/** One light string follows, as the effect with this id. */
async function phone(sceneIdSelected: number, more: Partial<CadenceView> = {}) {
  const {driver, device, string, sent} = await startWithLightString();
  const view: CadenceView = {
    sceneCadenceOn: true,
    connected: true,
    meshModule: driver,
    meshOnline: [{isOnline: true}, {isOnline: false}],
    nodesFetched: [{t: device.type} as MeshNode],
    scenes: [
      {sceneId: 1, name: 'musicBeat', param: {}},
      {sceneId: 2, name: 'rainbow', param: {}},
    ],
    sceneIdSelected,
    ...more,
  };
  const cadence = createSceneCadence({
    // The same object is handed out at each call, so a change to it counts from the next frame on.
    view: () => view,
    // Plays the part of the screen with one target: the address comes after `param` and therefore
    // wins over one in it.
    tellSelected: ({func, param}) =>
      (driver[func] as (command: object) => unknown)({...param, meshAddress: 4, type: device.type}),
    // Like a switch that is turned back, this ends the cadence as well.
    switchOff: () => {
      view.sceneCadenceOn = false;
      cadence.stopCadence();
    },
  });
  return {cadence, view, string, sent: () => sent.map(({params}) => params)};
}

test('the bars of "musicBeat" follow the sound until it is switched off', async () => {
  const {cadence, sent, string} = await phone(1);
  await cadence.startCadence();
  microphone.hear?.(loud);
  expect(sent()[0]).toEqual([4, 1, 0]);
  // Three values come before the bars; with 20 bars that makes the length of 23.
  expect(sent()[1].slice(0, 3)).toEqual([3, 253, 20]);
  expect(sent()[1]).toHaveLength(23);
  // Stopping sleeps on a timer, so the promise is kept and awaited after time has passed.
  const end = cadence.stopCadence();
  await pass(2000);
  await end;
  expect([microphone.hear, string.brightness, sent().at(-1)]).toEqual([undefined, 255, [4, 0, 0]]);
  expect(banners).toEqual([
    config.localeGet(config.locale, 'Cadence Switched ON'),
    config.localeGet(config.locale, 'Cadence Switched OFF'),
  ]);
});

test('any other effect brightens with the sound', async () => {
  const {cadence, string} = await phone(2);
  await cadence.startCadence();
  for (const [samples, brightness] of [
    [loud, 253],
    [new Int16Array(3200), 0],
  ] as const) {
    microphone.hear?.(samples);
    await pass(300);
    expect(string.brightness).toBe(brightness);
  }
});

test('lamps are brightened within the range of their sliders', async () => {
  const {cadence, view} = await phone(2, {nodesFetched: [{t: 6} as MeshNode]});
  const levels: number[] = [];
  view.meshModule = {
    ...view.meshModule,
    // The last brightness goes straight to the driver and not through `tellSelected`, so both
    // write into the same list.
    changeBrightness: ({value}) => levels.push(value),
  } as CadenceView['meshModule'];
  const lamps = createSceneCadence({
    view: () => view,
    tellSelected: ({param}) => levels.push(param.value as number),
    switchOff: vi.fn(),
  });
  lamps.onAudioPcmData(loud);
  lamps.onAudioPcmData(new Int16Array(3200));
  await lamps.startCadence();
  const end = lamps.stopCadence();
  await pass(1000);
  await end;
  // With sliders from 42 to 100 the loudest sound, 254 of 255, gives 42 + 58 * 254 / 255 = 99.8,
  // cut to 99; silence gives 42 and the end of the cadence 100. The slice leaves out the 0 that
  // switches the histogram off, which `tellSelected` notes too.
  expect(levels.slice(0, 3)).toEqual([99, 42, 100]);
  cadence.stopCadence();
});

test('several lights take fewer frames, and none are sent when no light is there', async () => {
  const framesWith = async (online: number) => {
    const {cadence, sent} = await phone(1, {meshOnline: Array(online).fill({isOnline: true})});
    let frames = '';
    for (let i = 0; i < 7; i++) {
      const before = sent().length;
      cadence.onLiveAudioStream(loud);
      // The count is appended as a digit, so the string shows call by call whether a frame went
      // out.
      frames += sent().length - before;
      await pass(100);
    }
    return frames;
  };
  // Calls come 100 ms apart. Two lights need a gap of 240 ms, so the frames at 0, 300 and 600 ms
  // pass; a single light gets them all.
  expect([await framesWith(0), await framesWith(1), await framesWith(2)]).toEqual(['0000000', '1111111', '1001001']);
});

test('without a microphone the switch goes back, and nothing else is said or sent', async () => {
  microphone.isAllowed = false;
  const {cadence, view, sent} = await phone(1);
  await cadence.startCadence();
  await pass(1000);
  // `switchOff` does call `stopCadence`, but as following never began, that returns before any
  // banner or command.
  expect([view.sceneCadenceOn, banners, sent()]).toEqual([false, [], []]);
});
