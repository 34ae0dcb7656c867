import {isAction, type Middleware} from 'redux';
import {LOG} from '../../utils/log';
import {isPromise} from './promise';

/** Calls an action that is a function. What is neither an action nor about to become one goes no further. */
export const functionActions: Middleware =
  ({dispatch, getState}) =>
  (next) =>
  (action) => {
    if (typeof action === 'function') return action(dispatch, getState);
    if (isAction(action) || isPromise(action)) return next(action);
    LOG.warn('This is no action:', typeof action);
    return action;
  };
