import type {Middleware} from 'redux';
import {LOG} from '../../utils/log';
import type {Action} from '../action';

/** Tells the caller what came of its asynchronous action, before the slices learn of it. */
export const asyncActionCallbackMiddleware: Middleware = () => (next) => (action) => {
  const {meta, error, payload, type} = action as Action;
  if (meta?.sequence?.type !== 'next') return next(action);
  try {
    if (error) meta.rejected?.(payload);
    else meta.resolved?.(payload);
  } catch (failure) {
    // A screen's mistake must not keep the result (a claimed device with its key, say) from the slices.
    LOG.error(`The callback of ${type} failed:`, failure);
  }
  next(action);
  return undefined;
};
