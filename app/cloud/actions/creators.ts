// The three shapes of an action creator. What a creator asks of the store stands in its row: the type of the action, which
// tells what it carries and which slice is stored afterwards.

import type {Action, ActionMeta} from '../../store/action';
import type {ActionType} from '../../store/actionTypes';
import type {DataOf, PayloadOf} from '../../store/carried';
import type {Callbacks} from '../../store/commonActions';

type Given<D> = undefined extends D ? [data?: D] : [data: D];

/** Hands the slices a value that takes effect at once. */
export const local =
  <T extends ActionType>(type: T) =>
  (...[data]: Given<DataOf<T>>): Action<T> =>
    ({type, meta: {data}}) as Action<T>;

/** The same for slices that read the value as the payload. */
export const value =
  <T extends ActionType>(type: T) =>
  (payload: PayloadOf<T>): Action<T> =>
    ({type, payload}) as unknown as Action<T>;

/** Keeps an answer back until the slices know what it is about. */
export async function afterwards<R>(answer: Promise<R>, first: Promise<unknown> | undefined): Promise<R> {
  answer.catch(() => undefined);
  // Why that failed has been told.
  await first?.catch(() => Promise.reject(new Error('What it is about could not be had.')));
  return answer;
}

type FieldsOf<D> = D extends object ? keyof D : never;
/** A field that the slices do not know has nobody to read it. */
type Known<D, Wanted> = D & {[Field in Exclude<FieldsOf<D>, FieldsOf<Wanted>>]: never};

type About<D, Wanted> = Pick<ActionMeta, 'suppressErrorToast' | 'subject'> &
  (undefined extends Wanted ? {data?: Known<D, Wanted>} : {data: Known<D, Wanted>});

/**
 * Begins work and tells the caller what came of it. Work that gives no promise takes effect at once, and calls nobody
 * back.
 */
export const request =
  <
    T extends ActionType,
    A extends object,
    R extends PayloadOf<T> | Promise<PayloadOf<T>> | undefined,
    D extends DataOf<T>,
  >(
    type: T,
    work: (request: A) => R,
    ...[about]: undefined extends DataOf<T>
      ? [about?: (request: A) => About<D, DataOf<T>>]
      : [about: (request: A) => About<D, DataOf<T>>]
  ) =>
  (given: A & Callbacks<Awaited<R>>): Action<T> =>
    ({
      type,
      payload: work(given),
      meta: {resolved: given.resolved, rejected: given.rejected, ...about?.(given)},
    }) as unknown as Action<T>;
