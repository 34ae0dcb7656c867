import type {Action, PersistedSlice} from './action';
import {loadSlices} from './storage/loadSlices';
import {storageService} from './storageService';
import {type AppBaseCfg, windowShape} from './utils';

export interface Callbacks<T = unknown> {
  resolved?(result: T): void;
  rejected?(reason: unknown): void;
}

export const forbidden403 = (): Action => ({type: 'FORBIDDEN403', payload: Date.now()});

let lastToast = 0;

/** The time, or a little more: each note has an id of its own, since only a new one shows. */
function toastId(): number {
  lastToast = Math.max(Date.now(), lastToast + 1);
  return lastToast;
}

/** Creators that need no server; the bundle that screens get holds them with all others. */
export const commonActions = {
  /** `timeout` in ms */
  toast: (text: string, timeout?: number): Action => ({type: 'TOAST', payload: {text, timeout, id: toastId()}}),
  forbidden403,
  getReducerFromAsyncStorage: (resolved?: Callbacks['resolved'], rejected?: Callbacks['rejected']): Action => ({
    type: 'GET_REDUCER_FROM_ASYNC_STORAGE',
    payload: loadSlices(storageService),
    meta: {resolved, rejected},
  }),
  /** Stores a slice without delay. After a failure it is tried again, but whoever waits is told at once. */
  storeNow: ({slice, resolved, rejected}: {slice: PersistedSlice} & Callbacks): Action => ({
    type: 'SYNC_REDUCER_TO_ASYNC_STORAGE',
    payload: slice,
    meta: {resolved, rejected},
  }),
  layout: (): Action => ({type: 'LAYOUT', meta: {data: windowShape()}}),
  saveFontNames: (data: string[]): Action => ({type: 'SAVE_FONT_NAMES', meta: {data}}),
  saveAppBaseCfg: (data: Partial<AppBaseCfg>): Action => ({type: 'SAVE_APP_BASE_CFG', meta: {data}}),
  appendDebugFwPrint: (data: unknown): Action => ({type: 'APPEND_DEBUG_FW_PRINT', meta: {data}}),
  clearDebugFwPrintLogs: (data?: unknown): Action => ({type: 'CLEAR_DEBUG_FW_PRINT_LOGS', meta: {data}}),
};

/** The creator for a REST client with this probe, which requests an address and rejects when the answer is no success. */
export const canOpenURLWith =
  (probe: (url: string) => Promise<unknown>) =>
  ({url, resolved, rejected}: {url: string} & Callbacks): Action => ({
    type: 'CAN_OPEN_URL',
    payload: probe(url),
    meta: {resolved, rejected},
  });
