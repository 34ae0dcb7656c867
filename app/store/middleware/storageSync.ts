import type {Middleware} from 'redux';
import {t} from '../../configs/t';
import {alerts} from '../../platform/alerts';
import {device} from '../../platform/device';
import {LOG} from '../../utils/log';
import {storing} from '../../utils/underWay';
import {type Action, isStandardAction, isStartOrFailure} from '../action';
import {storedAfter} from '../actionTypes';
import type {Storage} from '../storage/createStorage';

const log = LOG.extend('STORAGE');
const DELAY_MS = 16;
/** ms until a write that failed is tried again; the last one holds from then on */
const RETRIES_MS = [1000, 5000, 30_000, 120_000];
/** After so many in a row the store is not just busy, and whoever closes the app loses what is new. */
const FAILURES_TOLD = 3;

/** Writes a slice after the actions that change what is kept of it. */
export const storageSyncMiddleware =
  (storage: Pick<Storage, 'setItem'>): Middleware =>
  ({dispatch, getState}) => {
    /** by the slice */
    const toRetry = new Map<string, () => void>();
    let isTold = false;
    // Room on the phone is made in another app, and whoever comes back from there may end this one at once.
    device.onAppState((state) => {
      if (state === 'active') for (const again of [...toRetry.values()]) again();
    });

    /** Rejects when the first attempt fails; further ones follow all the same. */
    async function save(slice: string, failures = 0): Promise<void> {
      try {
        await storing.until(storage.setItem(slice, getState()[slice]));
        isTold = false;
      } catch (error) {
        log.warn(`The slice ${slice} was not stored:`, error);
        if (failures + 1 >= FAILURES_TOLD && !isTold) {
          isTold = true;
          alerts.alert(t('ChangesAreNotStored'), t('MakeRoomOnPhone'));
        }
        if (!toRetry.has(slice)) {
          const again = () => {
            clearTimeout(timer);
            toRetry.delete(slice);
            save(slice, failures + 1).catch(() => undefined);
          };
          const timer = setTimeout(again, RETRIES_MS[Math.min(failures, RETRIES_MS.length - 1)]);
          toRetry.set(slice, again);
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
      const slice = storedAfter[type];
      if (!slice || isStartOrFailure(action)) return next(action);
      next(action);
      const write: Action = {type: 'SYNC_REDUCER_TO_ASYNC_STORAGE', payload: slice};
      const noLongerDue = storing.begin();
      setTimeout(() => {
        dispatch(write);
        noLongerDue();
      }, DELAY_MS);
      return undefined;
    };
  };
