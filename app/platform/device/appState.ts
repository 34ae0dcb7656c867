/*
 * Passes changes of the system's app state on to a handler, leaving out states that `AppState`
 * does not name.
 */
import {AppState as System} from 'react-native';
import type {Device} from './types';

export const onAppState: Device['onAppState'] = (handler) => {
  const subscription = System.addEventListener('change', (state) => {
    if (state === 'active' || state === 'background' || state === 'inactive') handler(state);
  });
  return () => subscription.remove();
};
