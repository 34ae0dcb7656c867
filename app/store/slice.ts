import {type Action, type ActionMeta, isStartOrFailure, isStartPhase} from './action';
import type {ActionType} from './actionTypes';
import {type After, nothingAfter} from './after';
import type {DataOf, PayloadOf} from './carried';
import {isRecord} from './device/input';

/** What a case learns beside the state. */
export interface CaseContext<T extends ActionType> {
  data: DataOf<T>;
  payload: PayloadOf<T> | undefined;
  phase: 'start' | 'failure' | 'result';
  /** what was known when the work began that has brought this */
  since: ActionMeta['since'];
  after: After;
}

/** Computes the new state and touches nothing else. */
export type Case<S, T extends ActionType> = (state: S, context: CaseContext<T>) => S;
export type Cases<S> = {readonly [T in ActionType]?: Case<S, T>};

const phaseOf = (action: Action) => (isStartPhase(action) ? 'start' : action.error ? 'failure' : 'result');

/** A slice that follows every phase of an action. `defaults` are asked for whenever it starts anew. */
export const slice =
  <S>(defaults: () => S, cases: Cases<S>) =>
  (state: S | undefined, action: Action, after: After = nothingAfter): S => {
    const before = state ?? defaults();
    const {type, meta, payload} = action;
    // The type of the action has told which case it is, and with it what it carries.
    const change = (Object.hasOwn(cases, type) ? cases[type] : undefined) as Case<S, never> | undefined;
    const context = {data: meta?.data, payload, phase: phaseOf(action), since: meta?.since, after};
    return change ? change(before, context as CaseContext<never>) : before;
  };

/** A slice that changes only when an action has come to a result. */
export const sliceOfResults = <S>(defaults: () => S, cases: Cases<S>) => {
  const every = slice(defaults, cases);
  return (state: S | undefined, action: Action, after?: After): S =>
    isStartOrFailure(action) ? (state ?? defaults()) : every(state, action, after);
};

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

type Context = Pick<CaseContext<never>, 'phase'>;

/** Cases that hold a flag while a request runs: it is off again when the request has ended, however it ended. */
export function pendingCases<S>(flags: {[T in ActionType]?: keyof S}): Cases<S> {
  const cases = Object.entries(flags).map(([type, flag]) => [
    type,
    (state: S, {phase}: Context): S => ({...state, [flag]: phase === 'start'}),
  ]);
  return Object.fromEntries(cases);
}

/**
 * Cases of a list that is fetched page by page: one type asks for it anew, the other for the next page. `suffix` ends
 * the names of the fields.
 */
export function pagedCases<S extends object>(anew: ActionType, nextPage: ActionType, suffix = ''): Cases<S> {
  const [page, flag] = [`page${suffix}`, `flag${suffix}`];
  const counted = (state: S, field: string, {phase}: Context) => {
    const count = (state as Record<string, number>)[field] ?? 0;
    return {[field]: phase === 'result' ? count + 1 : count};
  };
  const cases: Cases<S> = {
    [anew]: (state: S, context: Context): S => ({
      ...state,
      [`pullRefreshPending${suffix}`]: context.phase === 'start',
      [page]: 1,
      ...counted(state, flag, context),
    }),
    [nextPage]: (state: S, context: Context): S => ({
      ...state,
      [`reachedEndPending${suffix}`]: context.phase === 'start',
      ...counted(state, page, context),
    }),
  };
  return cases;
}
