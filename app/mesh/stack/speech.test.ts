/*
 * Checks when speech repeats a command, when it gives up and which answer settles a question.
 * Speech runs on the real queue, while the port that says something only notes address and opcode.
 * Fake time drives queue and repetitions, and answers are handed to `hear` directly. What was
 * noted, in its order, then shows what would have gone out.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {lightStringOpcodes, meshOpcodes} from '../opcodes';
import {createQueue} from './queue';
import {createSpeech} from './speech';

const [GROUP, SET, STATUS] = [0xc002, 0xc111e4, 0xc211e4];

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function start() {
  const queue = createQueue();
  const said: number[] = [];
  const opcodes: number[] = [];
  const speech = createSpeech({
    queue,
    after: (ms, run) => setTimeout(run, ms),
    isLinked: () => true,
    isBegun: () => false,
    lineMs: () => 0,
    // Resolving without a value counts as having gone out, so a question starts its wait for the
    // next try at once.
    say: async (to, opcode) => {
      said.push(to);
      opcodes.push(opcode);
    },
  });
  return {queue, said, opcodes, speech};
}

test('a group hears its command although a lamp answers an earlier one while that waits for its turn', async () => {
  const {queue, said, speech} = start();
  // This entry takes the first turn, so the question behind it has not been said when the first
  // answer comes. Taken as its answer, that would remove the question from the queue and the group
  // would hear nothing.
  queue.add({send: () => undefined, drop: () => undefined}, false);
  const answer = speech.ask({to: GROUP, opcode: SET, params: [1], answerOpcode: STATUS, isQueued: true, answers: 0});
  const hear = () => speech.hear({from: 2, to: 1, opcode: STATUS, params: [1], isConfiguration: false});
  hear();
  await vi.advanceTimersByTimeAsync(1000);
  expect(said).toContain(GROUP);
  hear();
  expect(await answer).toMatchObject({meshAddress: 2});
});

test('a question to one lamp is not settled by the answer of another', async () => {
  const {speech} = start();
  const answer = speech.ask({to: 2, opcode: meshOpcodes.G_ONOFF_GET, params: [], answerOpcode: STATUS});
  const hear = (from: number) => speech.hear({from, to: 1, opcode: STATUS, params: [from], isConfiguration: false});
  // The question is not queued and so is already said; lamp 3 is passed over only because it is
  // not the one asked.
  hear(3);
  hear(2);
  expect(await answer).toEqual({opcode: STATUS, meshAddress: 2, params: [2]});
});

// Lamp 2 is due at 0, 1280 and 2560 ms. A group command at 500 ms ends that after the first and is
// said three times itself; one to lamp 3 leaves it alone, and its own tries at about 500, 1780 and
// 3060 ms fall in between.
test.each([
  ['its group', GROUP, [2, GROUP, GROUP, GROUP]],
  ['another lamp', 3, [2, 3, 2, 3, 2, 3]],
])('a lamp that has not answered is told again, but not after a newer command to %s', async (_, to, all) => {
  const {said, speech} = start();
  void speech.send(2, meshOpcodes.G_ONOFF_SET, [1, 1]);
  await vi.advanceTimersByTimeAsync(500);
  void speech.send(to, meshOpcodes.G_ONOFF_SET, [0, 2]);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(said).toEqual(all);
});

const {VD_LIGHT_BRIGHTNESS_SET: LEVEL, VD_LIGHT_SCENE_SET: EFFECT} = lightStringOpcodes;
const strings = {isUnanswered: true};

test.each<[string, number, Parameters<ReturnType<typeof start>['speech']['send']>, boolean]>([
  ['a string that is dimmed', 2, [2, EFFECT, [1], {...strings, topic: 'effect'}], true],
  ['a string', 2, [3, LEVEL, [9], {...strings, topic: 'level'}], true],
  ['a string with an older level', 2, [GROUP, LEVEL, [9], {...strings, topic: 'level'}], false],
])(
  '%s hears its level again, as no answer tells of it, unless something newer is meant for it',
  async (_, to, newer, isGoingOn) => {
    const {said, opcodes, speech} = start();
    void speech.send(to, LEVEL, [5], {...strings, topic: 'level'});
    // Long enough for the level to go out once, and shorter than the 100 ms before its first
    // repetition.
    await vi.advanceTimersByTimeAsync(10);
    void speech.send(...newer);
    await vi.advanceTimersByTimeAsync(3000);
    // The opcode is compared too, since the effect goes to the same string and must not count as a
    // level.
    const times = said.filter((address, place) => address === to && opcodes[place] === LEVEL).length;
    // Left alone, the level goes out eight times. One that is ended may be repeated a little until
    // the newer command gets its turn, but stays below five.
    expect(times >= 5).toBe(isGoingOn);
  },
);
