/*
 * Holds back the result of a topics request until 500 ms after its start. The two phases meet
 * through the sequence id they share, and other actions pass untouched.
 */
import type {Middleware} from 'redux';
import {uptime} from '../../platform/uptime';
import {type Action, isStartPhase} from '../action';

/** ms from the start to the result, so that the change does not flicker */
const LEAST_MS = 500;

export const tabTopicsDelayMiddleware: Middleware = () => {
  const began = new Map<string, number>();
  return (next) => (action) => {
    const {type, meta} = action as Action;
    const sequence = meta?.sequence;
    if (type !== 'UPDATE_TOPICS_BY_TAB' || !sequence) return next(action);
    if (isStartPhase(action as Action)) {
      began.set(sequence.id, uptime());
      return next(action);
    }
    const start = began.get(sequence.id);
    began.delete(sequence.id);
    // Begun at 1000 and answered at 1200, a result waits another 300 ms; one without a noted start
    // goes on at once.
    const rest = start === undefined ? 0 : start + LEAST_MS - uptime();
    if (rest <= 0) return next(action);
    setTimeout(() => next(action), rest);
    return undefined;
  };
};
