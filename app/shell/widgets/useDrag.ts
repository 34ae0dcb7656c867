import {useRef} from 'react';
import type {GestureResponderEvent, ViewProps} from 'react-native';

interface Drag {
  /** where the finger is, from the upper left corner of the view */
  x: number;
  y: number;
  /** how far it has come */
  dx: number;
  dy: number;
}

interface DragUse {
  locked?: boolean;
  /** also hears of the touch itself, before anything has moved */
  onMove(drag: Drag): void;
  onEnd?(drag: Drag): void;
  /** The phone has taken the finger away: nothing was meant. */
  onCancel?(): void;
}

/** Keeps a browser from scrolling with the finger. What lies inside the view must let touches through. */
export const dragStyle = {touchAction: 'none'} as ViewProps['style'];

/** Follows a finger that begins on a view, wherever it goes. No list around it may take it. */
export function useDrag({locked, onMove, onEnd, onCancel}: DragUse) {
  const start = useRef({pageX: 0, pageY: 0, x: 0, y: 0});
  const dragOf = ({nativeEvent: {pageX, pageY}}: GestureResponderEvent): Drag => {
    const [dx, dy] = [pageX - start.current.pageX, pageY - start.current.pageY];
    return {x: start.current.x + dx, y: start.current.y + dy, dx, dy};
  };
  return {
    onStartShouldSetResponder: () => !locked,
    onResponderTerminationRequest: () => false,
    onResponderGrant: (event: GestureResponderEvent) => {
      const {pageX, pageY, locationX: x, locationY: y} = event.nativeEvent;
      start.current = {pageX, pageY, x, y};
      onMove(dragOf(event));
      // Keeps the scrolling views of the phone from taking the finger.
      return true;
    },
    onResponderMove: (event: GestureResponderEvent) => onMove(dragOf(event)),
    onResponderRelease: (event: GestureResponderEvent) => onEnd?.(dragOf(event)),
    onResponderTerminate: () => onCancel?.(),
  };
}
