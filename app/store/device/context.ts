import type {Action} from '../action';
import type {After} from '../after';
import type {DeviceState} from './state';

/** What a case learns of its action beside the state. */
export interface CaseContext {
  /** what the creator had to tell */
  data: unknown;
  /** what came of the asynchronous work */
  payload: unknown;
  after: After;
}

/** A pure function from the old state to the new one; outside input is of any shape. */
export type DeviceCase = (state: DeviceState, context: CaseContext) => DeviceState;

export type DeviceCases = {readonly [T in Action['type']]?: DeviceCase};
