import {useEffect, useRef} from 'react';
import {type AppEvent, type AppEvents, eventEmitter} from '../../../utils/eventEmitter';

/** Hears of an event for as long as the page is open. */
export function useEvent<E extends AppEvent>(event: E, handler: (payload: AppEvents[E]) => void): void {
  const latest = useRef(handler);
  latest.current = handler;
  useEffect(() => {
    const hear = (payload: AppEvents[E]) => latest.current(payload);
    eventEmitter.on(event, hear);
    return () => eventEmitter.off(event, hear);
  }, [event]);
}
