import {useRef} from 'react';
import {useSelector} from 'react-redux';
import type {RootState} from '../../../store/rootReducer';

/** What a page reads of the store while it is on view. Else the value stands as it was last, and costs nothing. */
export function useShownValue<T>(
  isShown: boolean,
  select: (state: RootState) => T,
  initial: T,
  isSame?: (one: T, other: T) => boolean,
): T {
  const last = useRef(initial);
  const value = useSelector((state: RootState) => (isShown ? select(state) : last.current), isSame);
  last.current = value;
  return value;
}
