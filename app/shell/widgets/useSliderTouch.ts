import {useRef, useState} from 'react';
import type {GestureResponderEvent} from 'react-native';

/** points that a finger moves before its direction tells whether it drags the knob or scrolls the list around it */
const SLOP = 4;

interface Touch {
  /** where it began: on the page along the slider and across it, and on the slider */
  along: number;
  across: number;
  at: number;
  /** absent while it may still be a tap */
  does?: 'drag' | 'scroll';
  /** chosen so far */
  value?: number;
}

interface Slide {
  locked: boolean;
  /** from below to above instead of sideways */
  upright?: boolean;
  valueAt(place: number): number;
  onChange?(value: number): void;
  onDone(value: number): void;
}

/**
 * What a finger does on a slider. `tap` belongs on the slider, where a list around it may take the finger to scroll.
 * `drag` belongs on a view around that, which takes over once the finger moves along it: from then on the phone keeps
 * the list still, however far the finger strays.
 */
export function useSliderTouch({locked, upright, valueAt, onChange, onDone}: Slide) {
  const [dragged, setDragged] = useState<number>();
  // A ref, since several moves can come before the next drawing.
  const touch = useRef<Touch>(undefined);

  const placeOf = ({nativeEvent: {pageX, pageY, locationX, locationY}}: GestureResponderEvent) =>
    upright ? {along: pageY, across: pageX, at: locationY} : {along: pageX, across: pageY, at: locationX};

  function isDragging(event: GestureResponderEvent): boolean {
    const start = touch.current;
    if (!start) return false;
    const now = placeOf(event);
    const [along, across] = [Math.abs(now.along - start.along), Math.abs(now.across - start.across)];
    if (Math.hypot(along, across) >= SLOP) start.does ??= along > across ? 'drag' : 'scroll';
    return start.does === 'drag';
  }
  const end = () => {
    touch.current = undefined;
    setDragged(undefined);
  };

  const tap = {
    onStartShouldSetResponder: () => !locked,
    onResponderGrant: (event: GestureResponderEvent) => {
      touch.current = placeOf(event);
    },
    onResponderRelease: () => {
      const start = touch.current;
      end();
      if (start && !start.does) onDone(valueAt(start.at));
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
    onResponderMove: (event: GestureResponderEvent) => {
      const start = touch.current;
      if (!start) return;
      const next = valueAt(start.at + placeOf(event).along - start.along);
      if (next !== start.value) onChange?.(next);
      start.value = next;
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
