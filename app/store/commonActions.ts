import type {DebugPrintEntry} from '../utils/debugPrints';
import type {Action} from './action';
import type {PersistedSlice} from './actionTypes';
import {loadSlices} from './storage/loadSlices';
import {storageService} from './storageService';
import {type AppBaseCfg, windowShape} from './utils';

export interface Callbacks<T = unknown> {
  resolved?(result: T): void;
  rejected?(reason: unknown): void;
}

export const forbidden403 = (): Action<'FORBIDDEN403'> => ({type: 'FORBIDDEN403', payload: Date.now()});

let lastToast = 0;

/** The time, or a little more: each note has an id of its own, since only a new one shows. */
function toastId(): number {
  lastToast = Math.max(Date.now(), lastToast + 1);
  return lastToast;
}

/** Creators that need no server; the bundle that screens get holds them with all others. */
export const commonActions = {
  /** `timeout` in ms */
  toast: (text: string, timeout?: number): Action<'TOAST'> => ({
    type: 'TOAST',
    payload: {text, timeout, id: toastId()},
  }),
  forbidden403,
  getReducerFromAsyncStorage: (
    resolved?: Callbacks['resolved'],
    rejected?: Callbacks['rejected'],
  ): Action<'GET_REDUCER_FROM_ASYNC_STORAGE'> => ({
    type: 'GET_REDUCER_FROM_ASYNC_STORAGE',
    payload: loadSlices(storageService),
    meta: {resolved, rejected},
  }),
  /** Stores a slice without delay. After a failure it is tried again, but whoever waits is told at once. */
  storeNow: ({
    slice,
    resolved,
    rejected,
  }: {slice: PersistedSlice} & Callbacks): Action<'SYNC_REDUCER_TO_ASYNC_STORAGE'> => ({
    type: 'SYNC_REDUCER_TO_ASYNC_STORAGE',
    payload: slice,
    meta: {resolved, rejected},
  }),
  layout: (): Action<'LAYOUT'> => ({type: 'LAYOUT', meta: {data: windowShape()}}),
  saveFontNames: (data: string[]): Action<'SAVE_FONT_NAMES'> => ({type: 'SAVE_FONT_NAMES', meta: {data}}),
  saveAppBaseCfg: (data: Partial<AppBaseCfg>): Action<'SAVE_APP_BASE_CFG'> => ({
    type: 'SAVE_APP_BASE_CFG',
    meta: {data},
  }),
  appendDebugFwPrint: (data: DebugPrintEntry): Action<'APPEND_DEBUG_FW_PRINT'> => ({
    type: 'APPEND_DEBUG_FW_PRINT',
    meta: {data},
  }),
  clearDebugFwPrintLogs: (): Action<'CLEAR_DEBUG_FW_PRINT_LOGS'> => ({type: 'CLEAR_DEBUG_FW_PRINT_LOGS'}),
};

/** The creator for a REST client with this probe, which requests an address and rejects when the answer is no success. */
export const canOpenURLWith =
  (probe: (url: string) => Promise<unknown>) =>
  ({url, resolved, rejected}: {url: string} & Callbacks): Action<'CAN_OPEN_URL'> => ({
    type: 'CAN_OPEN_URL',
    payload: probe(url),
    meta: {resolved, rejected},
  });
