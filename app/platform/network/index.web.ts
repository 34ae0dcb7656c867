/*
 * Derives the state from `navigator.onLine` alone, so the type is only ever "other" or "none".
 */
import {door} from '../backing';
import type {NetworkState} from './types';

const state = (): NetworkState => ({type: navigator.onLine ? 'other' : 'none', isConnected: navigator.onLine});

export const network = door('network', {
  // Pages learn neither the kind of the connection nor their address.
  wifi: async () => ({connected: false}),
  state: async () => state(),
  onChange(handler) {
    // One function object for both events: `removeEventListener` finds a listener only by the same
    // reference.
    const changed = () => handler(state());
    addEventListener('online', changed);
    addEventListener('offline', changed);
    return () => {
      removeEventListener('online', changed);
      removeEventListener('offline', changed);
    };
  },
});
