/*
 * Draws a level as a groove with a knob, to be set by finger, by keys or by screen reader actions.
 * `useSliderTouch` is given `valueAt` to read a touch with, and hands back `dragged`, which goes
 * before the owner's `value` while there is one. Keys and actions go through `step` straight to
 * `onDone`. Knob, fill and the value told to screen readers come from `shown`, so they agree also
 * during a drag.
 */
import {useLayoutEffect, useRef} from 'react';
import {StyleSheet, View, type ViewProps} from 'react-native';
import {normalize} from '../../utils/numbers';
import {colors, ownColors, size} from '../theme';
import {faces, isLocked, type LevelProps, percent, readingOf, stepStart} from './levelFaces';
import {useSliderTouch} from './useSliderTouch';

const knob = 24;
/**
 * Keys and accessibility actions share this table. Home and End are endless steps, which `step`
 * cuts down to `min` and `max`. A name that is not here gives undefined, and `step` leaves it
 * alone.
 */
const steps: Record<string, number | undefined> = {
  increment: 1,
  decrement: -1,
  ArrowRight: 1,
  ArrowUp: 1,
  ArrowLeft: -1,
  ArrowDown: -1,
  PageUp: 10,
  PageDown: -10,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
};

interface BrowserEvent {
  key: string;
  preventDefault(): void;
  stopPropagation(): void;
}

/**
 * What React Native's types leave out: keys, that a browser scrolls only up and down from here, and that it would take a
 * tap on the slider for one on the card around it.
 */
const forBrowsers = (onKey: (key: string) => boolean) =>
  ({
    // A key that was used must not scroll the page as well. One that `onKey` turns down, such as
    // Tab, keeps its usual effect.
    onKeyDown: (event: BrowserEvent) => onKey(event.key) && event.preventDefault(),
    onClick: (event: BrowserEvent) => event.stopPropagation(),
  }) as ViewProps;
const touchAction = {touchAction: 'pan-y', ...ownColors} as ViewProps['style'];

interface SliderProps extends LevelProps {
  /** hears which value the knob stands at, whether the finger or the owner has put it there */
  onShow?: (value: number) => void;
}

export const Slider = (props: SliderProps) => {
  const {label, value, min = 0, max = 100, face, running, format = percent, onChange, onDone, onShow} = props;
  const width = useRef(0);
  const look = faces[face];
  const locked = isLocked(face);
  const valueAt = (x: number) => {
    // The middle of the knob stays half a knob away from both ends. At a width of 224 the way is
    // 200, so x = 62 gives (62 - 12) / 200 = 0.25, which is 25 between 0 and 100. Before the first
    // layout there is no way to divide by, and the value stays.
    const way = Math.max(0, width.current - knob);
    return way ? Math.round(min + normalize((x - knob / 2) / way, 0, 1) * (max - min)) : value;
  };
  const {dragged, tap, drag} = useSliderTouch({locked, valueAt, onChange, onDone});
  const shown = normalize(dragged ?? value, min, max);
  // An empty range leaves the knob at the start instead of dividing by zero.
  const part = max > min ? (shown - min) / (max - min) : 0;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the owner need not hand the same function over each time
  useLayoutEffect(() => onShow?.(shown), [shown]);

  const step = (by: number | undefined) => {
    // False leaves the key to the browser. At an end of the range the answer is still true, though
    // `onDone` is not called.
    if (!by || locked) return false;
    const start = stepStart(props, by);
    const next = normalize(start + by, min, max);
    if (next !== start) onDone(next, true);
    return true;
  };

  return (
    <View collapsable={false} style={styles.area} {...drag}>
      <View
        role="slider"
        aria-label={label}
        aria-valuemin={min}
        aria-valuemax={max}
        aria-valuenow={shown}
        aria-valuetext={shown === value ? readingOf(props) : format(shown)}
        aria-busy={running || undefined}
        aria-disabled={locked || undefined}
        accessible
        focusable={!locked}
        tabIndex={locked ? -1 : 0}
        accessibilityActions={[{name: 'increment'}, {name: 'decrement'}]}
        onAccessibilityAction={({nativeEvent}) => step(steps[nativeEvent.actionName])}
        onLayout={({nativeEvent}) => {
          // A ref will do, as the drawing goes by percent and needs no render for a new width.
          width.current = nativeEvent.layout.width;
        }}
        style={[styles.slider, touchAction]}
        {...forBrowsers((key) => step(steps[key]))}
        {...tap}
      >
        <View style={[styles.groove, {height: look.height, backgroundColor: look.groove}]} />
        <View
          style={[
            styles.groove,
            {height: look.height, backgroundColor: look.fill, right: undefined, width: `${part * 100}%`},
          ]}
        />
        {/* In percent it stands right before the width is known. */}
        <View style={[styles.knob, {left: `${part * 100}%`, marginLeft: -part * knob, borderColor: look.ring}]} />
      </View>
    </View>
  );
};

const styles = StyleSheet.create({
  area: {flex: 1, minWidth: 76, minHeight: size.touch},
  slider: {minHeight: size.touch, justifyContent: 'center'},
  groove: {position: 'absolute', left: 0, right: 0, borderRadius: 4, pointerEvents: 'none'},
  knob: {
    position: 'absolute',
    width: knob,
    height: knob,
    borderRadius: knob / 2,
    borderWidth: 3,
    backgroundColor: colors.knob,
    pointerEvents: 'none',
  },
});
