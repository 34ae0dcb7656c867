/*
 * Holds the mode, a number that starts at 3 and falls back to it when nothing is stored.
 */
import {sliceOfResults, soundFields} from './slice';

interface LocalState {
  mode: number;
}

const defaults = (): LocalState => ({mode: 3});

export const localReducer = sliceOfResults<LocalState>(defaults, {
  // Without a payload the mode stays as it is.
  SAVE_MODE: (state, {payload = state.mode}) => ({...state, mode: payload}),
  GET_REDUCER_FROM_ASYNC_STORAGE: (state, {payload}) => ({
    ...state,
    ...(payload?.local ? soundFields(payload.local, defaults()) : defaults()),
  }),
});
