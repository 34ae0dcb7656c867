/*
 * Measures how fast and how completely strings follow the phone over the simulated radio, and
 * prints the figures without judging them. One part chooses several effects in quick succession
 * and times the last. The other repeats four kinds of press on gardens with different trouble:
 * none, a tenth of the packets lost, a slow relay, or both. Each press gives a check that
 * `timesUntil` asks for each string, and from those times come the medians, the 95th percentiles
 * and the number of packets.
 */
import {test} from 'vitest';
import {OrvikController} from '../../app/effects';
import {pass, startStrings} from '../../app/effects/testStrings';
import type {Building} from '../building/building';
import {createPhoneStack} from './phoneStack';
import {type Garden, loseTenth, openGarden, timesUntil} from './testGarden';
import {hideBehindRelay} from './testHome';

/** of each effect, which takes several packets by that */
const COLORS = 8;
const QUIET_MS = 20_000;
const colors = ['#00ff00', '#0000ff', '#ffff00', '#00ffff', '#ff00ff', '#ffffff', '#ff0000'];
const BETWEEN_MS = 570;

/** ms from the last of several choices until all strings show it. */
async function lastEffect() {
  // Only the last colour counts as shown: whatever the strings show on the way there is ignored.
  const app = await startStrings({stackIn: createPhoneStack});
  const isShown = () => [1, 2, 3].every((address) => app.colors(address).join() === colors.at(-1));
  for (const [place, value] of colors.entries()) {
    if (place) await pass(BETWEEN_MS);
    const colorsList = [Array(COLORS).fill(value)];
    const scene = {
      sceneId: 7,
      name: 'fadingAdv',
      param: {colorsList, colorsListId: 0, wsList: [Array(COLORS).fill(0)], speed: 3},
    };
    const group = app.group('Trees');
    // Not awaited, so the next choice comes after 570 ms even if this one is still being sent.
    void OrvikController.readScene8SendCommand({...app.chosen(), scenes: [scene], sceneId: 7, groupSelected: group});
  }
  const start = Date.now();
  // Looks every 10 ms, which is also how exact the result is. A result of about 20000 means that
  // the strings never all showed it.
  while (!isShown() && Date.now() < start + QUIET_MS) await pass(10);
  return Date.now() - start;
}

const PRESSES = Number(process.env.PRESSES ?? 100);
const MOST_MS = 1_800_000;
const LIMIT_MS = 6000;
/** where an old lamp passes on two messages a second to half of the strings */
const relayed = {restMs: 140_000, betweenMs: 5000, limitMs: 15_000, presses: Math.min(PRESSES, 18)};
const levels = [
  [50, 49],
  [100, 255],
];

/**
 * Sends the order and returns the check for one address. `turn` alternates between 0 and 1 and
 * each turn asks for another state, so what the press before left behind does not pass for
 * success.
 */
type Press = (garden: Garden, turn: number) => (address: number) => boolean;
const presses: Record<string, Press> = {
  'on and off'({control, building}, turn) {
    control.changePower(turn === 0);
    return (address) => building.device(address).isOn === (turn === 0);
  },
  levels({control, string}, turn) {
    control.changeBrightness(levels[turn][0]);
    return (address) => string(address).brightness === levels[turn][1];
  },
  effects({control, string}, turn) {
    control.changeScene(1 + turn, {h: 0, s: 1, v: 1});
    return (address) => string(address).scene === 1 + turn;
  },
  scenes({control, string, scene, meant}, turn) {
    const [b, level] = levels[turn];
    void control.playProgram(scene(meant(), () => ({b, m: 1 + turn})));
    return (address) => string(address).scene === 1 + turn && string(address).brightness === level;
  },
};

/**
 * Sorts the list in place and takes the value at that share: of 100 times, 0.5 gives index 49 and
 * 0.95 index 94; of 18 times, 0.95 gives index 16.
 */
const among = (times: number[], share: number) =>
  times.sort((one, other) => one - other)[Math.floor((times.length - 1) * share)];

/** Presses on a garden of ten strings, one after the other. */
async function printGarden(
  name: string,
  press: Press,
  trouble: NonNullable<Parameters<typeof openGarden>[0]>['trouble'],
  {restMs, betweenMs, limitMs, presses} = {restMs: 0, betweenMs: BETWEEN_MS, limitMs: LIMIT_MS, presses: PRESSES},
) {
  for (const where of [['Trees'], ['Hedge'], ['Trees', 5]] as [string, number?][]) {
    // A new garden for each choice, so that repeats still under way from the one before are not
    // counted here.
    const garden = await openGarden({trouble});
    garden.choose(...where);
    await pass(restMs);
    // Taken after the rest, so linking is left out; what is sent in the pauses between presses is
    // counted.
    const packets = garden.stack.packets();
    const [firsts, spans]: number[][] = [[], []];
    let left = 0;
    for (let count = 0; count < presses; count++) {
      const times = await timesUntil(garden.meant(), press(garden, count % 2), limitMs);
      const done = times.filter((ms) => ms !== undefined);
      // Counts presses, not strings: three strings that miss the same press add one.
      if (done.length < times.length) left++;
      firsts.push(Math.min(...done));
      spans.push(Math.max(...done) - Math.min(...done));
      await pass(betweenMs);
    }
    const each = Math.round((garden.stack.packets() - packets) / presses);
    const ms = `the first after ${among(firsts, 0.5)} (95 of 100: ${among(firsts, 0.95)}) ms`;
    const last = `the last ${among(spans, 0.5)} (${among(spans, 0.95)}) ms later`;
    console.log(
      `${name}, ${garden.meant().length} strings: ${left} of ${presses} left one behind; ${ms}, ${last}; ${each} packets`,
    );
    garden.end();
  }
}

async function print() {
  console.log(`the last of ${colors.length} effects shows after ${await lastEffect()} ms`);
  for (const [name, press] of Object.entries(presses)) {
    await printGarden(name, press, () => undefined);
    await printGarden(`${name}, a tenth lost`, press, loseTenth);
    await printGarden(`${name}, half of them behind a slow lamp`, press, hideBehindRelay, relayed);
    const both = (building: Building) => {
      hideBehindRelay(building);
      loseTenth(building);
    };
    await printGarden(`${name}, half of them behind a slow lamp, a tenth lost`, press, both, relayed);
  }
}

test('effects over the air', print, MOST_MS);
