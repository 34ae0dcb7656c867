import {sliceOfResults, soundFields, storedSlice} from './slice';

interface LocalState {
  mode: number;
}

const defaults = (): LocalState => ({mode: 3});

export const localReducer = sliceOfResults(defaults, {
  SAVE_MODE: (state, {payload}) => ({...state, mode: payload as number}),
  GET_REDUCER_FROM_ASYNC_STORAGE: (state, action) => {
    const stored = storedSlice(action, 'local');
    return {...state, ...(stored ? soundFields(stored, defaults()) : defaults())};
  },
});
