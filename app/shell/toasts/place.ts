import {useSyncExternalStore} from 'react';

let isLow = false;
const watchers = new Set<() => void>();

/** Pages without a title have other things in its place: their toasts stand above the tab bar. */
export function placeToasts(low: boolean): void {
  if (low === isLow) return;
  isLow = low;
  for (const changed of watchers) changed();
}

const watch = (changed: () => void) => {
  watchers.add(changed);
  return () => void watchers.delete(changed);
};

export const useLowToasts = (): boolean => useSyncExternalStore(watch, () => isLow);
