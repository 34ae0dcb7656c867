import type {EndpointName} from '../../app/configs/api';
import type {Cloud} from './cloud';
import type {Fields, Values} from './fields';
import type {Account} from './state';

interface Caller {
  cloud: Cloud;
  /** what stands in the path in place of a name, or behind a "/" at its end */
  place: string;
}

export interface LoggedIn extends Caller {
  account: Account;
  token: string;
}

export interface Route {
  fields: Fields;
  /** needs no login */
  isPublic: boolean;
  /** What it gives is the whole body, not its "data": fields beside "success", or a value that has none. */
  isWhole: boolean;
  run(values: Record<string, unknown>, call: LoggedIn): unknown;
}

export type Routes = {[E in EndpointName]?: Route};

/** A request of a logged-in user. */
export const route = <F extends Fields>(fields: F, run: (values: Values<F>, call: LoggedIn) => unknown): Route => ({
  fields,
  isPublic: false,
  isWhole: false,
  run: run as Route['run'],
});

export const publicRoute = <F extends Fields>(fields: F, run: (values: Values<F>, call: Caller) => unknown): Route => ({
  ...route(fields, run),
  isPublic: true,
});

export const whole = (each: Route): Route => ({...each, isWhole: true});
