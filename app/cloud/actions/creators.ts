// The three shapes of an action creator. What a creator asks of the store stands in its row: the type of the action, and
// the slice to store afterwards.

import type {Action, ActionMeta, PersistedSlice} from '../../store/action';
import type {ActionType} from '../../store/actionTypes';
import type {Callbacks} from '../../store/commonActions';

/** Hands the slices a value that takes effect at once. */
export const local =
  <D>(type: ActionType, sync?: PersistedSlice) =>
  (data: D): Action => ({type, meta: {data, sync}});

/** The same for slices that read the value as the payload. */
export const value =
  <V>(type: ActionType, sync?: PersistedSlice) =>
  (payload: V): Action => ({type, payload, meta: {sync}});

/**
 * Begins work and tells the caller what came of it. Work that gives no promise takes effect at once, and calls nobody
 * back.
 */
export const request =
  <A extends object, R>(
    type: ActionType,
    work: (request: A) => R,
    about?: (request: A) => Pick<ActionMeta, 'data' | 'sync' | 'suppressErrorToast' | 'subject'>,
  ) =>
  (given: A & Callbacks<Awaited<R>>): Action => ({
    type,
    payload: work(given),
    meta: {resolved: given.resolved, rejected: given.rejected, ...about?.(given)},
  });
