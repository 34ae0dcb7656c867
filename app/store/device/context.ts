/*
 * Narrows the reducer types of the store to the device state.
 */
import type {ActionType} from '../actionTypes';
import type {Case, Cases} from '../slice';
import type {DeviceState} from './state';

export type DeviceCase<T extends ActionType> = Case<DeviceState, T>;
export type DeviceCases = Cases<DeviceState>;
