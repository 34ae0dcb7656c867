/*
 * Draws a vertical slider between two end buttons and turns touches, keys and accessibility
 * actions into values. `useSliderTouch` follows the finger and asks `valueAt` for the value at a
 * height; buttons, keys and actions go through `step` instead. Both ways end in `onDone`, and the
 * owner must hand the new `value` back, since only the measured height is kept here.
 */
import {useState} from 'react';
import {StyleSheet, View, type ViewProps} from 'react-native';
import {t} from '../../configs/t';
import {normalize} from '../../utils/numbers';
import {colors, size, space} from '../theme';
import {Icon} from './Icon';
import {useLying} from './ListFrame';
import type {LevelProps} from './levelFaces';
import {Press} from './Press';
import {Text, useTypeScale} from './Text';
import {dragStyle} from './useDrag';
import {useSliderTouch} from './useSliderTouch';

const WIDTH = 68;
/**
 * Also shortens the way: the ball's middle can only go from half a ball below the top to half a
 * ball above the bottom.
 */
const BALL = 52;
const GROOVE = 12;
/**
 * Accessibility actions and keys share this table; other names give undefined, which `step`
 * ignores.
 */
const steps: Record<string, number | undefined> = {increment: 1, decrement: -1, ArrowUp: 1, ArrowDown: -1};

/**
 * Without `face` there is no locked state, hence `locked: false` below.
 */
type UprightSliderProps = Pick<LevelProps, 'label' | 'value' | 'min' | 'max' | 'onChange' | 'onDone'>;

/** From dim below to bright above, as high as there is room. Each press on an end goes one step, also at its limit. */
export const UprightSlider = ({label, value, min = 0, max = 100, onChange, onDone}: UprightSliderProps) => {
  const [height, setHeight] = useState(0);
  const isLying = useLying();
  const scale = Math.max(1, useTypeScale());
  // Zero until the first layout; `valueAt` then returns the present value instead of dividing by
  // zero.
  const way = Math.max(0, height - BALL);
  // Counts from above, so the share is taken off `max`. With a height of 252 the way is 200: y =
  // 26 gives 100, y = 126 gives 50 and y = 226 gives 0.
  const valueAt = (y: number) => (way ? Math.round(max - normalize((y - BALL / 2) / way) * (max - min)) : value);
  const {dragged, tap, drag} = useSliderTouch({locked: false, upright: true, valueAt, onChange, onDone});
  // The finger's value goes first while it drags; after that the owner's value shows again.
  const shown = normalize(dragged ?? value, min, max);
  // Equal limits would divide by zero. A value of 80 in 0 to 100 gives 0.8, and on a way of 200
  // the ball's top is at 40.
  const part = max > min ? (shown - min) / (max - min) : 0;
  const step = (by: number | undefined) => {
    // At a limit the value stays the same but is still reported, marked as a step.
    if (by) onDone(normalize(value + by, min, max), true);
    return !!by;
  };
  // Only keys that make a step lose their usual effect, so Tab still moves the focus.
  const keys = {
    onKeyDown: (event: {key: string; preventDefault(): void}) => step(steps[event.key]) && event.preventDefault(),
  } as ViewProps;
  const end = (by: 1 | -1, word: string) => (
    <Press label={word} onPress={() => step(by)} style={[styles.end, isLying && styles.low]}>
      <Icon name={by > 0 ? 'plus' : 'minus'} />
      {!isLying && (
        <Text kind="model" align="center" numberOfLines={2}>
          {word}
        </Text>
      )}
    </Press>
  );
  return (
    <View style={[styles.column, {width: isLying ? WIDTH : WIDTH * scale}]}>
      {end(1, t('Bright'))}
      <View collapsable={false} style={[styles.way, isLying && styles.shortWay]} {...drag}>
        <View
          role="slider"
          aria-label={label}
          aria-orientation="vertical"
          aria-valuemin={min}
          aria-valuemax={max}
          aria-valuenow={shown}
          accessible
          focusable
          tabIndex={0}
          accessibilityActions={[{name: 'increment'}, {name: 'decrement'}]}
          onAccessibilityAction={({nativeEvent}) => step(steps[nativeEvent.actionName])}
          onLayout={({nativeEvent}) => setHeight(nativeEvent.layout.height)}
          style={[styles.slider, dragStyle]}
          {...keys}
          {...tap}
        >
          <View style={styles.groove} />
          <View style={[styles.groove, styles.fill, {top: (1 - part) * way + BALL / 2}]} />
          <View style={[styles.ball, {top: (1 - part) * way}]}>
            <Text kind="digits" color="knobText" maxFontSizeMultiplier={1.3}>
              {shown}
            </Text>
          </View>
        </View>
      </View>
      {end(-1, t('Dim'))}
    </View>
  );
};

/**
 * Groove and ball let touches through, so that places are counted from the slider's own top, as
 * `valueAt` expects.
 */
const styles = StyleSheet.create({
  column: {alignSelf: 'stretch', borderRadius: 34, backgroundColor: colors.surface, overflow: 'hidden'},
  end: {minHeight: 64, paddingVertical: space.xs, alignItems: 'center', gap: 2, paddingHorizontal: space.xs},
  // A phone that lies has the height for the signs alone.
  low: {minHeight: size.touch},
  way: {flex: 1, minHeight: 120},
  shortWay: {minHeight: 60},
  slider: {flex: 1, alignItems: 'center'},
  groove: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    width: GROOVE,
    borderRadius: GROOVE / 2,
    backgroundColor: colors.groove,
    pointerEvents: 'none',
  },
  fill: {backgroundColor: colors.on},
  ball: {
    position: 'absolute',
    width: BALL,
    height: BALL,
    borderRadius: BALL / 2,
    borderWidth: 3,
    borderColor: colors.socket,
    backgroundColor: colors.knob,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
});
