// Reducers only compute. What an action brings about beside the new state (a call to the driver, a write to the
// configuration) they put off, and the store does it.

import {LOG} from '../utils/log';
import type {Action} from './action';

const log = LOG.extend('REDUX');

/** Puts off what is to be done until the new state is in the store. */
export type After = (effect: () => void) => void;

export const nothingAfter: After = () => {};

type Reduce<S> = (state: S | undefined, action: Action, after: After) => S;

export function effectQueue() {
  const waiting: {type: Action['type']; effect: () => void}[] = [];
  return {
    /** The reducer as a store calls it. One that fails leaves nothing to be done. */
    collecting:
      <S>(reduce: Reduce<S>) =>
      (state: S | undefined, action: Action): S => {
        const effects: (() => void)[] = [];
        const next = reduce(state, action, (effect) => effects.push(effect));
        waiting.push(...effects.map((effect) => ({type: action.type, effect})));
        return next;
      },
    /**
     * One after another; a failure costs nothing else. An effect that dispatches comes back here before it goes on, so that
     * everybody finds all effects done when `dispatch` returns.
     */
    run(): void {
      for (let next = waiting.shift(); next; next = waiting.shift()) {
        try {
          next.effect();
        } catch (error) {
          log.warn(next.type, error);
        }
      }
    },
  };
}
