import type {Middleware} from 'redux';
import {LOG} from '../../utils/log';
import {type Action, isStandardAction, isStartOrFailure} from '../action';
import type {Storage} from '../storage/createStorage';

const log = LOG.extend('STORAGE');
const DELAY_MS = 16;
/** ms until a write that failed is tried again */
const RETRIES_MS = [1000, 5000, 30_000, 120_000];

/** Writes a slice after the actions that ask for it. */
export const storageSyncMiddleware =
  (storage: Pick<Storage, 'setItem'>): Middleware =>
  ({dispatch, getState}) => {
    const toRetry = new Set<string>();

    /** Rejects when the first attempt fails; further ones follow all the same. */
    async function save(slice: string, retries = RETRIES_MS): Promise<void> {
      try {
        await storage.setItem(slice, getState()[slice]);
      } catch (error) {
        log.warn(`The slice ${slice} was not stored:`, error);
        const [wait, ...later] = retries;
        if (wait !== undefined && !toRetry.has(slice)) {
          toRetry.add(slice);
          setTimeout(() => {
            toRetry.delete(slice);
            save(slice, later).catch(() => undefined);
          }, wait);
        }
        throw error;
      }
    }

    return (next) => (action) => {
      if (!isStandardAction(action)) return next(action);
      const {type, payload, meta} = action;
      if (type === 'SYNC_REDUCER_TO_ASYNC_STORAGE') {
        save(String(payload)).then(
          () => meta?.resolved?.(undefined),
          (error) => meta?.rejected?.(error),
        );
      }
      if (!meta?.sync || isStartOrFailure(action)) return next(action);
      next(action);
      const write: Action = {type: 'SYNC_REDUCER_TO_ASYNC_STORAGE', payload: meta.sync};
      setTimeout(() => dispatch(write), DELAY_MS);
      return undefined;
    };
  };
