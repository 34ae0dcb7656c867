// A press on many lamps does not wait for the last of them. The user reads later which lamps have not obeyed.

import type {Lamp} from './lamp';
import type {Outcome} from './types';

/** share of many that may still be silent when nobody waits any longer */
const MOST_LATE = 2 / 3;

/**
 * Ends the waiting for `some` of the lamps with the outcome given. Gives the true outcomes of all lamps, as soon as they are
 * known; lamps that nobody waited for count as obeyed.
 */
function follow(all: readonly Lamp[], some: readonly Lamp[], outcomeOf: (lamp: Lamp) => Outcome): Promise<Outcome[]> {
  const waiting = some.filter(({presser}) => presser?.isWaiting);
  for (const lamp of waiting) lamp.presser?.learn(outcomeOf(lamp));
  const endOf = (lamp: Lamp) =>
    new Promise<Outcome>((learn) => {
      if (waiting.includes(lamp)) lamp.presser = {isWaiting: false, learn};
      else learn('obeyed');
    });
  return Promise.all(all.map(endOf));
}

/** Without a link nobody knows of them. */
const asFarAsKnown = (outcomes: Outcome[]) => outcomes.map((outcome) => (outcome === 'unlinked' ? 'open' : outcome));

/**
 * Nobody waits any longer for the last of many, once enough have said that they are on or off. Gives what becomes of them,
 * or nothing while too few have.
 */
export function letGoOfLate(told: readonly Lamp[]): Promise<Outcome[]> | undefined {
  const isLate = ({state}: Lamp) => state.isOn === undefined;
  const late = told.filter((lamp) => lamp.presser?.isWaiting && isLate(lamp));
  if (late.length > told.length * MOST_LATE) return undefined;
  return follow(told, told, (lamp) => (isLate(lamp) ? 'open' : 'obeyed')).then(asFarAsKnown);
}

/** Nobody waits for `some` that were silent before the press. Gives what becomes of them. */
export const letGoOfSilent = (told: readonly Lamp[], some: readonly Lamp[]): Promise<Outcome[]> =>
  follow(told, some, () => 'open').then(asFarAsKnown);

/** What they were told counts as done, until they say otherwise. Gives what becomes of them. */
export function settle(told: readonly Lamp[]): Promise<Outcome[]> {
  const out = told.filter(({stage}) => stage !== 'waiting');
  return follow(told, out, () => 'obeyed');
}
