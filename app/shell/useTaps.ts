import {useRef} from 'react';

/** Hidden entries open at this tap, however much time lies between them. */
const TAPS = 7;

/** Counts the taps on one page; only the seventh does something. */
export const useTaps = (onSeventh: () => void) => {
  const taps = useRef(0);
  return () => {
    taps.current += 1;
    if (taps.current === TAPS) onSeventh();
  };
};
