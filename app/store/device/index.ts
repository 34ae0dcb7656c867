import {type Action, isStartOrFailure} from '../action';
import type {DeviceCases} from './context';
import {initialDeviceState} from './initialState';
import type {DeviceState} from './state';

export type * from './state';

const cases: DeviceCases = {};

export function deviceReducer(state: DeviceState = initialDeviceState(), action: Action): DeviceState {
  const change = cases[action.type];
  if (!change || isStartOrFailure(action)) return state;
  const effects: (() => void)[] = [];
  const next = change(state, {
    data: action.meta?.data,
    payload: action.payload,
    after: (effect) => effects.push(effect),
  });
  for (const effect of effects) effect();
  return next;
}
