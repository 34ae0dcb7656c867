import {useSyncExternalStore} from 'react';

/** In the line of the title, there beside a button with words, or low: above the tab bar. */
type ToastPlace = 'title' | 'besideWords' | 'low';

let place: ToastPlace = 'title';
const watchers = new Set<() => void>();

/** As the page wants it that can be seen. */
export function placeToasts(next: ToastPlace): void {
  if (next === place) return;
  place = next;
  for (const changed of watchers) changed();
}

const watch = (changed: () => void) => {
  watchers.add(changed);
  return () => void watchers.delete(changed);
};

export const useToastPlace = (): ToastPlace => useSyncExternalStore(watch, () => place);
