// For tests: two phones press at random over a server in some weather.

import {nextRandom} from '../../../simulator/building/random';
import {openPhones, type Phone, pass, type Weather} from './testPhones';

/** All of them are in one another, so that most presses concern each other. */
const names = {
  lamps: ['Entrance 1', 'Entrance 3', 'Entrance 5', 'Café 1'],
  groups: ['Entrance', 'Café'],
  areas: ['Ground floor'],
};
const PRESSES = 6;
/** between two presses, on average half of it */
const PAUSE_MS = 1000;

export interface Conditions {
  /** until an answer is there */
  answerMs: number;
  /** of requests that the server has obeyed */
  lostAnswers?: number;
  /** of reports, which keep their order */
  lateMs?: number;
  /** of reports that come twice */
  doubled?: number;
  /** Nothing is pushed while somebody presses. */
  isCutOff?: boolean;
}

const fair = {request: () => ({there: 25, back: 25}), report: () => [20]};

/** Requests overtake each other, as they have to share the time of the answer. */
const weatherOf = (
  {answerMs, lostAnswers = 0, lateMs = 20, doubled = 0, isCutOff}: Conditions,
  dice: {seed: number},
): Weather => ({
  request() {
    const there = nextRandom(dice) * answerMs;
    return {there, back: nextRandom(dice) < lostAnswers ? undefined : answerMs - there};
  },
  report() {
    if (isCutOff) return [];
    const ms = nextRandom(dice) * lateMs;
    return nextRandom(dice) < doubled ? [ms, ms] : [ms];
  },
});

function press({lights, groups, areas, lamp, group, area}: Phone, dice: {seed: number}): void {
  const pick = <T>(list: readonly T[]): T => list[Math.floor(nextRandom(dice) * list.length)];
  const level = 1 + Math.floor(nextRandom(dice) * 100);
  const isOn = nextRandom(dice) < 0.5;
  const what = pick(['switch', 'switch', 'dim', 'dim', 'channel'] as const);
  const target = pick(['lamp', 'lamp', 'lamp', 'group', 'group', 'area'] as const);
  if (target === 'lamp') {
    const light = lamp(pick(names.lamps));
    if (what === 'switch') lights.switchTo(light, isOn);
    // The only channel of a lamp cannot be set.
    else if (what === 'dim' || light.c === 1) lights.dim(light, level);
    else lights.adjust(light, {ratios: (light.cl ?? []).map(() => level)});
  } else if (target === 'group') {
    const card = group(pick(names.groups));
    if (what === 'switch') groups.switchTo(card, isOn);
    else groups.dim(card, level);
  } else if (what === 'switch') areas.switchTo(area(names.areas[0]), isOn);
  else areas.dim(area(names.areas[0]), level);
}

/** Counts bursts after which something on a screen differs from the building, and is not marked as under way. */
export async function pressAtRandom(conditions: Conditions, bursts: number, seed = 1) {
  const dice = {seed};
  const weather: Weather = {...fair};
  const {phones, wrongOn, end} = await openPhones(2, weather);
  const wrong = () => phones.flatMap((phone) => wrongOn(phone, names));
  const isWrong = () => wrong().some(({isUnderWay}) => !isUnderWay);
  const count = {after10s: 0, underWay: 0, after30s: 0, afterReading: 0, requests: 0, notes: 0};
  for (let burst = 0; burst < bursts; burst++) {
    Object.assign(weather, weatherOf(conditions, dice));
    const before = phones.map(({requests}) => requests.length);
    for (let place = 0; place < PRESSES; place++) {
      press(phones[Math.floor(nextRandom(dice) * 2)], dice);
      await pass(nextRandom(dice) * PAUSE_MS);
    }
    await pass(10_000);
    if (isWrong()) count.after10s++;
    else if (wrong().length) count.underWay++;
    await pass(20_000);
    if (isWrong()) count.after30s++;
    for (const [place, {requests}] of phones.entries()) count.requests += requests.length - before[place];
    const failures = phones.flatMap(({rowOf}) => names.lamps.filter((name) => rowOf(name).failure));
    count.notes += failures.length;
    Object.assign(weather, fair);
    const readings = phones.map(({read}) => read());
    await pass(7000);
    await Promise.all(readings);
    if (isWrong()) count.afterReading++;
  }
  end();
  return count;
}
