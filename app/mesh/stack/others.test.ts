/*
 * Plays another phone's messages into `createOthers` while `createSpeech` repeats a command to
 * switch strings on, and checks whether the repeating stops. The two are joined by
 * `speech.rivals`, which `hear` calls for each command it recognises. Fake timers drive both
 * sides, so the moments in `at` are exact.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {lightStringOpcodes} from '../opcodes';
import {createOthers} from './others';
import {createQueue} from './queue';
import {createSpeech} from './speech';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const {VD_LIGHT_ONOFF_SET: POWER, VD_LIGHT_SCENE_SET: EFFECT, VD_LIGHT_BRIGHTNESS_SET: LEVEL} = lightStringOpcodes;
/**
 * `OWN` lies between the other two, as the higher address wins when both press together.
 */
const [EVERYBODY, OWN, LOWER, HIGHER, TIMES] = [0xffff, 0x2222, 0x2221, 0x2223, 5];
const OFF = [0, 2, 0, 0xff];

/** `at`: ms after the strings were told here */
test.each<[string, isGoingOn: boolean, at: number[], from: number, opcode: number, params: number[]]>([
  ['switches them off', false, [250], LOWER, POWER, OFF],
  ['switches one of them off', false, [250], LOWER, POWER, [0, 2, 2, 4, 9]],
  ['shows an effect on one of them', false, [250], LOWER, EFFECT, [1, 0, 1, 2, 3, 4, 5, 2, 2, 4, 9]],
  ['switches others off', true, [250], LOWER, POWER, [0, 2, 2, 8, 9]],
  ['dims them', true, [250], LOWER, LEVEL, [7]],
  ['has pressed before, and says it again', true, [-150, 0, 150, 300], LOWER, POWER, OFF],
  ['presses at the same time', true, [30, 130], LOWER, POWER, OFF],
  ['with a higher address presses at the same time, and gives way', true, [30, 130], HIGHER, POWER, OFF],
  ['with a higher address presses at the same time, and goes on', false, [30, 130, 230, 330, 380], HIGHER, POWER, OFF],
])(
  'strings that are switched on hear it again while another phone %s: %s',
  async (_, isGoingOn, at, from, opcode, params) => {
    const said: number[] = [];
    const speech = createSpeech({
      queue: createQueue(),
      after: (ms, run) => setTimeout(run, ms),
      isLinked: () => true,
      isBegun: () => false,
      lineMs: () => 0,
      say: async () => void said.push(Date.now()),
    });
    const others = createOthers({address: () => OWN, rivals: speech.rivals, told: () => undefined});
    const message = {from, to: EVERYBODY, opcode, params, isConfiguration: false};
    // Set up before the command goes out at 200 ms, so that -150 can come first, at 50 ms. Its
    // repeats count as one press, which stays the older one.
    for (const ms of at) setTimeout(() => others.hear(message), 200 + ms);
    await vi.advanceTimersByTimeAsync(200);
    const start = Date.now();
    // String 4 is also named in the rows that end in 4, 9, so those conflict with this command.
    // The row with 8 and 9 shares none.
    const manner = {topic: 'power', isUnanswered: true, times: TIMES, meant: [3, 4]};
    void speech.send(EVERYBODY, POWER, [1, 2, 2, 3, 4], manner);
    await vi.advanceTimersByTimeAsync(3000);
    // Something must still be said 400 ms after the start. Silence from the beginning counts as
    // having stopped.
    expect((said.at(-1) ?? 0) >= start + 400).toBe(isGoingOn);
  },
);
