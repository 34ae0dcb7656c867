import {useEffect, useRef, useState} from 'react';

const nothing = () => undefined;

/** Settles when nothing of the latest window runs any more. */
let endLatest: () => Promise<void> | undefined = nothing;

/**
 * Whether this window shows the app. Who changes the size of type or the language of the phone, or folds it, gets a new window,
 * which begins before the old one has ended. What keeps the app working runs in one of them, and would take its lamps from
 * the other.
 */
export function useOnlyWindow(): boolean {
  const [stage, setStage] = useState<'waits' | 'shows' | 'ends'>('waits');
  const ended = useRef<() => void>(nothing);
  useEffect(() => {
    const endBefore = endLatest;
    const end = () =>
      new Promise<void>((resolve) => {
        ended.current = resolve;
        setStage('ends');
      });
    endLatest = end;
    void Promise.resolve(endBefore()).then(() => setStage((now) => (now === 'waits' ? 'shows' : now)));
    return () => {
      if (endLatest === end) endLatest = nothing;
      ended.current();
    };
  }, []);
  useEffect(() => {
    if (stage === 'ends') ended.current();
  }, [stage]);
  return stage === 'shows';
}
