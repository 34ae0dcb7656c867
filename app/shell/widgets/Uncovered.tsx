import {createContext, useContext, useEffect, useRef, useState, useSyncExternalStore} from 'react';
import {StyleSheet, useWindowDimensions, View, type ViewProps} from 'react-native';
import {SafeAreaInsetsContext} from 'react-native-safe-area-context';
import {softKeyboard} from '../../platform/softKeyboard';

/**
 * Where one has typed, the latest at the end. Only that one makes room for the keyboard: pages in the background, and the one
 * below a dialog, stay as they are. A dialog that closes leaves the keyboard to the page again.
 */
let places: readonly object[] = [];
const listeners = new Set<() => void>();

function setPlaces(next: readonly object[]) {
  places = next;
  for (const changed of listeners) changed();
}

const Typing = createContext<() => void>(() => undefined);
/** To be called when a field gets the keyboard. */
export const useTyping = () => useContext(Typing);

const nothing = {left: 0, right: 0, bottom: 0};
/**
 * How far the system's buttons, and the camera, reach into every window. On a phone that lies they are at its sides. Pages
 * lie between them anyway.
 */
export const useSystemBars = () => useContext(SafeAreaInsetsContext) ?? nothing;

function useKeyboardHeight(place: object): number {
  const height = useRef(0);
  const [subscribe] = useState(() => (changed: () => void) => {
    listeners.add(changed);
    const stop = softKeyboard.follow((now) => {
      height.current = now;
      changed();
    });
    return () => {
      listeners.delete(changed);
      stop();
    };
  });
  return useSyncExternalStore(subscribe, () => (places.at(-1) === place ? height.current : 0));
}

interface UncoveredProps extends ViewProps {
  /** It reaches down to the lower edge of the window from the beginning. */
  fillsWindow?: boolean;
}

/**
 * Its content ends above what the system draws over the window: the keyboard and the bar with the system's buttons. Lists in
 * it scroll to the field that one types into, as they get lower. Where the window itself makes room, nothing is taken twice.
 */
export const Uncovered = ({fillsWindow, style, onLayout, children, ...view}: UncoveredProps) => {
  const frame = useRef<View>(null);
  const [place] = useState(() => ({}));
  const [beginTyping] = useState(() => () => setPlaces([...places.filter((other) => other !== place), place]));
  useEffect(() => () => setPlaces(places.filter((other) => other !== place)), [place]);

  const window = useWindowDimensions();
  const {left, right, bottom} = useSystemBars();
  const keyboard = useKeyboardHeight(place);
  const [end, setEnd] = useState(fillsWindow ? window.height : 0);
  // Right after a turn of the phone `end` is that of the higher window, and so much room taken would keep it so.
  const covered = Math.round(Math.min(end, window.height) - (window.height - bottom - keyboard));
  // What its own padding keeps free, as below a tab bar, is covered as well.
  const free = Number(StyleSheet.flatten(style)?.paddingBottom) || 0;
  return (
    <View
      ref={frame}
      {...view}
      onLayout={(event) => {
        frame.current?.measureInWindow((_left, top, _width, height) => setEnd(top + height));
        onLayout?.(event);
      }}
      style={[
        style,
        fillsWindow && {paddingLeft: left, paddingRight: right},
        covered > free && {paddingBottom: covered},
      ]}
    >
      <Typing value={beginTyping}>{children}</Typing>
    </View>
  );
};
