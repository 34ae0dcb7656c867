import {type ReactNode, useRef} from 'react';

/**
 * The home keeps all its pages, and shows one of them. The others stand as they were drawn last, and follow no reports;
 * a page that nobody has opened yet draws nothing.
 */
export function useDrawnWhenShown(isShown: boolean, draw: () => ReactNode): ReactNode {
  const drawn = useRef<ReactNode>(null);
  if (isShown) drawn.current = draw();
  return drawn.current;
}
