// While another app is in front the system lets the timers of this one stand still, unless it has something to finish.

import type {Device} from './types';

/** `begin` has timers run for so many ms, and gives how to end that. */
export function createAside(
  onAppState: Device['onAppState'],
  begin: Device['workAside'],
): Pick<Device, 'workAside' | 'onStandstill'> {
  const works = new Set<object>();
  const watchers = new Set<() => void>();
  const tell = () => {
    for (const look of watchers) look();
  };

  return {
    workAside(ms) {
      const work = {};
      const end = begin(ms);
      works.add(work);
      tell();
      return () => {
        if (!works.delete(work)) return;
        end();
        tell();
      };
    },
    onStandstill(handler) {
      let isAside = false;
      let isStill = false;
      // Others hear of the change later than this one, and then begin their work.
      const look = () =>
        void Promise.resolve().then(() => {
          const isStillNow = isAside && !works.size;
          if (isStillNow === isStill) return;
          isStill = isStillNow;
          handler(isStill);
        });
      watchers.add(look);
      const end = onAppState((state) => {
        isAside = state === 'background';
        look();
      });
      return () => {
        watchers.delete(look);
        end();
      };
    },
  };
}
