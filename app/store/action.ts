import {isAction} from 'redux';
import type {ActionType} from './actionTypes';
import type {DataOf, PayloadOf} from './carried';
import type {DeviceState} from './device/state';

export interface ActionMeta {
  /** The same id marks both phases of one asynchronous action. */
  sequence?: {type: 'start' | 'next'; id: string};
  /** what was known when the work began: what comes of it may be older than what has been said meanwhile */
  since?: {device: DeviceState};
  // Methods, so that a caller may name the type that it expects.
  resolved?(payload: unknown): void;
  rejected?(payload: unknown): void;
  /** 'unanswered': what the phone has noted anyway fails for the user only where the server refuses it */
  suppressErrorToast?: boolean | 'unanswered';
  /** name of the lamp or group that it is about; a failure is shown under it */
  subject?: string;
}

/** What the creator has to tell the slices; it may leave out only what they can do without. */
export type WithData<Data> = undefined extends Data ? {data?: Data} : {data: Data};

/**
 * A payload that is a promise makes two actions: a "start" without payload, and a "next" with what came of it. (A type
 * and no interface, as the store's own dispatch takes only what may have further fields.)
 */
type ActionOf<T extends ActionType> = {
  type: T;
  payload?: PayloadOf<T> | Promise<PayloadOf<T>>;
  /** the payload is a failure */
  error?: boolean;
} & (undefined extends DataOf<T>
  ? {meta?: ActionMeta & WithData<DataOf<T>>}
  : {meta: ActionMeta & WithData<DataOf<T>>});

/** One of these types; they tell what is in it. */
export type Action<T extends ActionType = ActionType> = {[Type in T]: ActionOf<Type>}[T];

const keys = new Set(['type', 'payload', 'error', 'meta']);

/** A record with any other key passes the middleware as it is. */
export const isStandardAction = (value: unknown): value is Action =>
  isAction(value) && Object.keys(value).every((key) => keys.has(key));

export const isStartPhase = (action: Action) => action.meta?.sequence?.type === 'start';

/** Whether an asynchronous action has just begun or has failed, so that there is nothing to take over from it. */
export const isStartOrFailure = (action: Action) => isStartPhase(action) || !!action.error;
