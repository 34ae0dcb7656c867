import {type Action, isStartOrFailure, isStartPhase} from './action';
import type {ActionType} from './actionTypes';
import {type After, nothingAfter} from './after';
import {isRecord} from './device/input';

export type Cases<S> = {readonly [T in ActionType]?: (state: S, action: Action, after: After) => S};

/** A slice that follows every phase of an action. `defaults` are asked for whenever it starts anew. */
export const slice =
  <S>(defaults: () => S, cases: Cases<S>) =>
  (state: S | undefined, action: Action, after: After = nothingAfter): S => {
    const before = state ?? defaults();
    const change = Object.hasOwn(cases, action.type) ? cases[action.type] : undefined;
    return change ? change(before, action, after) : before;
  };

/** A slice that changes only when an action has come to a result. */
export const sliceOfResults = <S>(defaults: () => S, cases: Cases<S>) => {
  const every = slice(defaults, cases);
  return (state: S | undefined, action: Action, after?: After): S =>
    isStartOrFailure(action) ? (state ?? defaults()) : every(state, action, after);
};

/** The stored record of a slice that the load action brings. */
export const storedSlice = (action: Action, name: string): unknown =>
  isRecord(action.payload) ? action.payload[name] : undefined;

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : typeof value);

/** The fields of a stored record that are of the kind of their default; null stands for a record, none for anything. */
export function soundFields<S extends object>(stored: unknown, defaults: S): Partial<S> {
  if (!isRecord(stored)) return {};
  const sound = Object.entries(stored).filter(([name, value]) => {
    const byDefault = (defaults as Record<string, unknown>)[name];
    if (byDefault === undefined) return true;
    if (byDefault === null) return value === null || isRecord(value);
    return value !== null && kindOf(value) === kindOf(byDefault);
  });
  return Object.fromEntries(sound) as Partial<S>;
}

/** Cases that hold a flag while a request runs: it is off again when the request has ended, however it ended. */
export function pendingCases<S>(flags: {[T in ActionType]?: keyof S}): Cases<S> {
  const cases = Object.entries(flags).map(([type, flag]) => [
    type,
    (state: S, action: Action): S => ({...state, [flag]: isStartPhase(action)}),
  ]);
  return Object.fromEntries(cases);
}

/**
 * Cases of a list that is fetched page by page: one type asks for it anew, the other for the next page. `suffix` ends
 * the names of the fields.
 */
export function pagedCases<S extends object>(anew: ActionType, nextPage: ActionType, suffix = ''): Cases<S> {
  const [page, flag] = [`page${suffix}`, `flag${suffix}`];
  const counted = (state: S, field: string, action: Action) => {
    const count = (state as Record<string, number>)[field] ?? 0;
    return {[field]: isStartOrFailure(action) ? count : count + 1};
  };
  const cases: Cases<S> = {
    [anew]: (state: S, action: Action): S => ({
      ...state,
      [`pullRefreshPending${suffix}`]: isStartPhase(action),
      [page]: 1,
      ...counted(state, flag, action),
    }),
    [nextPage]: (state: S, action: Action): S => ({
      ...state,
      [`reachedEndPending${suffix}`]: isStartPhase(action),
      ...counted(state, page, action),
    }),
  };
  return cases;
}
