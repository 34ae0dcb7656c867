import {type ReactNode, useEffect, useRef, useState} from 'react';
import {ActivityIndicator, Pressable, type RefreshControlProps, StyleSheet, View, type ViewStyle} from 'react-native';

/** points that a finger draws the list down until it is read again */
const WAY = 70;
const ICON = 36;

const placeOf = (event: MouseEvent | TouchEvent) => ('touches' in event ? event.touches[0] : event);

/** Tells how far the list inside an element is pulled down. */
function watchPulls(area: Element, told: (pulled: number) => void, done: () => void): () => void {
  let start: {clientX: number; clientY: number} | undefined;
  let pulled = 0;
  const tell = (way: number) => {
    if (way !== pulled) told(way);
    pulled = way;
  };
  const press = (event: MouseEvent | TouchEvent) => {
    tell(0);
    start = (area.firstElementChild?.scrollTop ?? 0) <= 0 ? placeOf(event) : undefined;
  };
  const move = (event: MouseEvent | TouchEvent) => {
    const place = placeOf(event);
    // Without a button it was let go outside the window.
    if (!start || !place || ('buttons' in event && !event.buttons)) return;
    const [along, across] = [place.clientY - start.clientY, Math.abs(place.clientX - start.clientX)];
    tell(along > 2 * across ? Math.min(along, WAY) : 0);
  };
  const end = () => {
    start = undefined;
    if (pulled === WAY) done();
    told(0);
  };
  // The finger may leave the list where it has touched it, which is no press on the row there.
  const click = (event: Event) => {
    if (pulled) event.stopPropagation();
    pulled = 0;
  };
  const listeners = {
    touchstart: press,
    touchmove: move,
    touchend: end,
    mousedown: press,
    mousemove: move,
    mouseup: end,
    click,
  };
  const all = Object.entries(listeners) as [string, EventListener][];
  for (const [name, listener] of all) area.addEventListener(name, listener, {capture: true, passive: true});
  return () => {
    for (const [name, listener] of all) area.removeEventListener(name, listener, {capture: true});
  };
}

/**
 * React Native for browsers has only a plain view in its place. Like that it lies around the scrolling element. With a
 * title it is a button too, for keyboards and screen readers, that comes out when they reach it.
 */
export const BrowserRefreshControl = (props: RefreshControlProps & {children?: ReactNode; style?: ViewStyle}) => {
  const {refreshing, style, children, title} = props;
  const area = useRef<View>(null);
  const [pulled, setPulled] = useState(0);
  const [isReached, setReached] = useState(false);
  const refresh = useRef<() => void>(undefined);
  refresh.current = () => !refreshing && props.onRefresh?.();
  useEffect(() => watchPulls(area.current as unknown as Element, setPulled, () => refresh.current?.()), []);
  return (
    <View ref={area} style={[style, styles.area]}>
      {title && (
        <Pressable
          role="button"
          aria-label={title}
          aria-busy={refreshing || undefined}
          onPress={() => refresh.current?.()}
          onFocus={() => setReached(true)}
          onBlur={() => setReached(false)}
          style={[styles.icon, styles.button]}
        />
      )}
      {children}
      {(pulled > 0 || refreshing || isReached) && (
        <View
          aria-hidden
          style={[
            styles.icon,
            styles.face,
            !refreshing && !isReached && {opacity: pulled / WAY, transform: [{translateY: pulled - WAY}]},
          ]}
        >
          <ActivityIndicator animating={refreshing || pulled === WAY} hidesWhenStopped={false} color="#5F5B68" />
        </View>
      )}
    </View>
  );
};

const styles = StyleSheet.create({
  // The browser would take the pull for its own, and load the whole app anew.
  area: {overflow: 'hidden', overscrollBehaviorY: 'contain'} as ViewStyle,
  icon: {
    position: 'absolute',
    top: 12,
    left: '50%',
    width: ICON,
    height: ICON,
    marginLeft: -ICON / 2,
    borderRadius: ICON / 2,
    pointerEvents: 'none',
  },
  // Its ring lies above the face.
  button: {zIndex: 2},
  face: {
    zIndex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'white',
    boxShadow: '0 2px 8px rgba(33,33,33,.18)',
  },
});
