import type {Action} from './action';
import {type After, effectQueue} from './after';

/** The reducer for tests: everything is done that an action brings about, as in the store. */
export function thorough<S>(reduce: (state: S | undefined, action: Action, after: After) => S) {
  const effects = effectQueue();
  const collect = effects.collecting(reduce);
  return (state: S | undefined, action: Action): S => {
    const next = collect(state, action);
    effects.run();
    return next;
  };
}
