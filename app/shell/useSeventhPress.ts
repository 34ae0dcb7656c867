import {useRef} from 'react';

/** What is hidden from most users opens with the seventh press since the page was opened, however slow they come. */
export function useSeventhPress(reached: () => void): () => void {
  const presses = useRef(0);
  return () => {
    if (++presses.current === 7) reached();
  };
}
