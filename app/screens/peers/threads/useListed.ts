import {useState} from 'react';
import {useSelector} from 'react-redux';
import type {RootState} from '../../../store/rootReducer';

/** Of this thread; nothing before its first listing. The store has the list of whichever thread was listed last. */
export function useListed<T>(thread: string, what: 'files' | 'messages'): readonly T[] | undefined {
  const listed = useSelector(({textile}: RootState) =>
    textile[`${what}Thread`] === thread ? (textile[what] as T[]) : undefined,
  );
  const [kept, setKept] = useState(listed);
  if (listed && listed !== kept) setKept(listed);
  return listed ?? kept;
}
