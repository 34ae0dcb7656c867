import {useEffect, useRef} from 'react';
import {useSelector} from 'react-redux';
import {isLoginExpired} from '../store/openNetwork';
import {inFront} from '../utils/inFront';

/** as the start page asks its server */
const SOON_MS = 5000;

/**
 * Asks again for as long as the server owes an answer: nobody has to find out for himself that it is there again. `ask` is to
 * end the debt while it runs, and to be silent when it fails. After an expired login the user has to do something first.
 */
export function useAgain(isOwed: boolean, ask: () => void, everyMs = SOON_MS): void {
  const latest = useRef(ask);
  latest.current = ask;
  const isExpired = useSelector(isLoginExpired);
  const isWaiting = isOwed && !isExpired;
  useEffect(() => {
    if (!isWaiting) return undefined;
    const timer = setInterval(() => inFront.isIt() && latest.current(), everyMs);
    return () => clearInterval(timer);
  }, [isWaiting, everyMs]);
}
