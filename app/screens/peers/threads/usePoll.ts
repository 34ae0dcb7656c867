import {useFocusEffect} from '@react-navigation/native';
import {useCallback, useRef} from 'react';

/**
 * Does the work as the page opens and every so many ms, until it closes or another one lies over it. Returns how to have it
 * done at once; the next time then comes as late as ever.
 */
export function usePoll(work: () => unknown, everyMs: number): () => void {
  const latest = useRef(work);
  latest.current = work;
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const isOpen = useRef(false);

  const now = useCallback(() => {
    if (!isOpen.current) return;
    clearTimeout(timer.current);
    timer.current = setTimeout(now, everyMs);
    latest.current();
  }, [everyMs]);
  useFocusEffect(
    useCallback(() => {
      isOpen.current = true;
      now();
      return () => {
        isOpen.current = false;
        clearTimeout(timer.current);
      };
    }, [now]),
  );
  return now;
}
