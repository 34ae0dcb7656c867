/*
 * Combines the slices into one state. Each action goes to every slice in turn, together with the
 * same `after`, through which a slice puts off work that does not belong in a reducer.
 */
import type {Action} from './action';
import {type After, nothingAfter} from './after';
import {aliossReducer} from './alioss';
import {deviceReducer} from './device';
import {deviceUIReducer} from './deviceUI';
import {disGroupReducer} from './disGroup';
import {disGroupUIReducer} from './disGroupUI';
import {localReducer} from './local';
import {localPersistenceReducer} from './localPersistence';
import {textileReducer} from './textile';
import {userReducer} from './user';
import {userUIReducer} from './userUI';
import {utilsReducer} from './utils';

/** What slices put off is done in this order: what a later one writes to the configuration holds. */
const slices = {
  local: localReducer,
  user: userReducer,
  userUI: userUIReducer,
  utils: utilsReducer,
  device: deviceReducer,
  deviceUI: deviceUIReducer,
  disGroup: disGroupReducer,
  disGroupUI: disGroupUIReducer,
  localPersistence: localPersistenceReducer,
  alioss: aliossReducer,
  textile: textileReducer,
};

type Slices = typeof slices;
/**
 * Derived from the reducers, so a slice added above appears in the state type by itself.
 */
export type RootState = {[Name in keyof Slices]: ReturnType<Slices[Name]>};

export function rootReducer(state: RootState | undefined, action: Action, after: After = nothingAfter): RootState {
  // Before the first action there is no state, and each slice gets undefined.
  const next = Object.entries(slices).map(([name, reduce]) => [
    name,
    reduce(state?.[name as keyof Slices] as never, action, after),
  ]);
  // If each slice returns the very object it was given, the old root is returned too, so comparing
  // by reference shows that nothing changed. A slice that copies needlessly defeats this.
  const isSame = state && next.every(([name, slice]) => slice === state[name as keyof Slices]);
  return isSame ? state : (Object.fromEntries(next) as RootState);
}
