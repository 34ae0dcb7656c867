import type {Middleware} from 'redux';
import {type Action, type ActionMeta, isStandardAction} from '../action';

export const isPromise = (value: unknown): value is Promise<unknown> =>
  typeof (value as Promise<unknown> | undefined)?.then === 'function';

let lastId = 0;

/** Turns an action whose payload is a promise into two: one when the work starts and one with what came of it. */
export const promiseMiddleware: Middleware =
  ({dispatch, getState}) =>
  (next) =>
  (action) => {
    if (!isStandardAction(action))
      return isPromise(action) ? action.then((value) => dispatch(value as Action)) : next(action);
    const id = String(++lastId);
    const {payload, ...rest} = action;
    if (!isPromise(payload)) return next(action);
    const since = getState();
    const phase = (type: 'start' | 'next', result: {payload?: unknown; error?: true} = {}): void => {
      const meta: ActionMeta = {...action.meta, sequence: {type, id}, since};
      dispatch({...rest, ...result, meta});
    };
    phase('start');
    return payload.then(
      (value) => phase('next', {payload: value}),
      (reason) => phase('next', {payload: reason, error: true}),
    );
  };
