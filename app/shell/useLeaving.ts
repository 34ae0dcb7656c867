import {useEffect, useRef} from 'react';
import {device} from '../platform/device';

interface Navigation {
  addListener(event: 'focus' | 'blur', handler: () => void): () => void;
}

/**
 * For pages that save when they are left: calls `leave` on every way out, which is back, another tab, another page on top,
 * and the whole app going aside. Once for each time: a page that nobody has come back to has nothing new to save.
 */
export function useLeaving(navigation: Navigation, leave: () => void): void {
  const latest = useRef(leave);
  latest.current = leave;
  useEffect(() => {
    let isLeft = false;
    const out = () => {
      if (isLeft) return;
      isLeft = true;
      latest.current();
    };
    const back = () => {
      isLeft = false;
    };
    const ends = [
      navigation.addListener('blur', out),
      navigation.addListener('focus', back),
      device.onAppState((state) => (state === 'active' ? back() : out())),
    ];
    return () => {
      for (const end of ends) end();
      out();
    };
  }, [navigation]);
}
