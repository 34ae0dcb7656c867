import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {lightStringOpcodes} from '../opcodes';
import {createOthers} from './others';
import {createQueue} from './queue';
import {createSpeech} from './speech';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const {VD_LIGHT_ONOFF_SET: POWER, VD_LIGHT_SCENE_SET: EFFECT, VD_LIGHT_BRIGHTNESS_SET: LEVEL} = lightStringOpcodes;
const [EVERYBODY, OTHER_PHONE, TIMES] = [0xffff, 0x2222, 5];
const OFF = [0, 2, 0, 0xff];

test.each<[string, isGoingOn: boolean, at: number[], opcode: number, params: number[]]>([
  ['switches them off', false, [250], POWER, OFF],
  ['switches one of them off', false, [250], POWER, [0, 2, 2, 4, 9]],
  ['shows an effect on one of them', false, [250], EFFECT, [1, 0, 1, 2, 3, 4, 5, 2, 2, 4, 9]],
  ['switches others off', true, [250], POWER, [0, 2, 2, 8, 9]],
  ['dims them', true, [250], LEVEL, [7]],
  ['has pressed before, and says it again', true, [-150, 0, 150, 300], POWER, OFF],
  ['presses at the same time', true, [30, 130], POWER, OFF],
])(
  'strings that are switched on hear it again while another phone %s: %s',
  async (_, isGoingOn, at, opcode, params) => {
    const said: number[] = [];
    const speech = createSpeech({
      queue: createQueue(),
      after: (ms, run) => setTimeout(run, ms),
      isLinked: () => true,
      isBegun: () => false,
      say: async (to) => void said.push(to),
    });
    const others = createOthers(speech.overruled);
    const message = {from: OTHER_PHONE, to: EVERYBODY, opcode, params, isConfiguration: false};
    for (const ms of at) setTimeout(() => others.hear(message), 200 + ms);
    await vi.advanceTimersByTimeAsync(200);
    const manner = {topic: 'power', isUnanswered: true, times: TIMES, meant: [3, 4]};
    void speech.send(EVERYBODY, POWER, [1, 2, 2, 3, 4], manner);
    await vi.advanceTimersByTimeAsync(3000);
    expect(said.length === TIMES).toBe(isGoingOn);
  },
);
