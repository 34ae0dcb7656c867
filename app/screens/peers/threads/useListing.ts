import {useRef, useState} from 'react';
import {t} from '../../../configs/t';
import {usePoll} from './usePoll';

interface Listing<T> {
  items?: readonly T[];
  /** which listing this is the answer of */
  turn: number;
  hasFailed: boolean;
}

/**
 * Lists something of a thread again and again while the page is open. The store holds only one such list, of whichever thread
 * was listed last, so the page keeps its own.
 */
export function useListing<T>(list: () => Promise<readonly T[]>, everyMs: number) {
  const [{items, turn, hasFailed}, setListing] = useState<Listing<T>>({turn: 0, hasFailed: false});
  const lastTurn = useRef(0);
  const refresh = usePoll(async () => {
    const own = ++lastTurn.current;
    try {
      const answer = await list();
      // A later one may have overtaken it.
      setListing((before) => (own < before.turn ? before : {items: answer, turn: own, hasFailed: false}));
    } catch {
      setListing((before) => ({...before, hasFailed: true}));
    }
  }, everyMs);

  return {
    items,
    turn,
    lastTurn,
    refresh,
    /** for the list of the page: what it shows before the first answer */
    faces: items
      ? {}
      : {
          loading: t('Loading'),
          failed: hasFailed
            ? {title: t('NetworkLinkError'), button: {label: t('Refresh'), onPress: refresh}}
            : undefined,
        },
  };
}
