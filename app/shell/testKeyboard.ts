import {provide} from '../platform/backing';

/** For tests: takes the place of the phone's keyboard. Gives how to change its height. */
export function holdKeyboard(): (height: number) => void {
  const watchers = new Set<(height: number) => void>();
  provide({
    softKeyboard: {
      follow(changed) {
        watchers.add(changed);
        return () => void watchers.delete(changed);
      },
    },
  });
  return (height) => {
    for (const changed of watchers) changed(height);
  };
}
