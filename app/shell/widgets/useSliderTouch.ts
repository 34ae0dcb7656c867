import {useRef, useState} from 'react';
import type {GestureResponderEvent} from 'react-native';

/** points that a finger moves before its direction tells whether it drags the knob or scrolls the list around it */
const SLOP = 4;

interface Touch {
  /** where it began, on the page and on the slider */
  pageX: number;
  pageY: number;
  x: number;
  /** absent while it may still be a tap */
  does?: 'drag' | 'scroll';
  /** chosen so far */
  value?: number;
}

interface Slide {
  locked: boolean;
  valueAt(x: number): number;
  onChange?(value: number): void;
  onDone(value: number): void;
}

/**
 * What a finger does on a slider. `tap` belongs on the slider, where a list around it may take the finger to scroll.
 * `drag` belongs on a view around that, which takes over once the finger moves along it: from then on the phone keeps
 * the list still, however far the finger strays.
 */
export function useSliderTouch({locked, valueAt, onChange, onDone}: Slide) {
  const [dragged, setDragged] = useState<number>();
  // A ref, since several moves can come before the next drawing.
  const touch = useRef<Touch>(undefined);

  function isDragging({nativeEvent: {pageX, pageY}}: GestureResponderEvent): boolean {
    const at = touch.current;
    if (!at) return false;
    const [along, across] = [Math.abs(pageX - at.pageX), Math.abs(pageY - at.pageY)];
    if (Math.hypot(along, across) >= SLOP) at.does ??= along > across ? 'drag' : 'scroll';
    return at.does === 'drag';
  }
  const end = () => {
    touch.current = undefined;
    setDragged(undefined);
  };

  const tap = {
    onStartShouldSetResponder: () => !locked,
    onResponderGrant: ({nativeEvent: {pageX, pageY, locationX: x}}: GestureResponderEvent) => {
      touch.current = {pageX, pageY, x};
    },
    onResponderRelease: () => {
      const at = touch.current;
      end();
      if (at && !at.does) onDone(valueAt(at.x));
    },
    onResponderTerminate: () => {
      if (touch.current?.does !== 'drag') end();
    },
  };
  const drag = {
    onMoveShouldSetResponder: isDragging,
    // True keeps the scrolling views of the phone from taking the finger.
    onResponderGrant: () => true,
    onResponderTerminationRequest: () => false,
    onResponderMove: ({nativeEvent: {pageX}}: GestureResponderEvent) => {
      const at = touch.current;
      if (!at) return;
      const next = valueAt(at.x + pageX - at.pageX);
      if (next !== at.value) onChange?.(next);
      at.value = next;
      setDragged(next);
    },
    onResponderRelease: () => {
      const value = touch.current?.value;
      end();
      if (value !== undefined) onDone(value);
    },
    onResponderTerminate: end,
  };
  return {dragged, tap, drag};
}
