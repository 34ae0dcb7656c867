/*
 * Draws circles behind a page that slowly rise and sink together. One animated value runs from 0
 * to 1 and back in a loop, and each circle maps it to its own distance, so they share the timing
 * but not the way.
 */
import {useEffect, useRef} from 'react';
import {Animated, Easing, StyleSheet, useWindowDimensions, View} from 'react-native';
import {colors} from '../theme';
import {useNativeDriver, useReducedMotion} from './motion';

/** Parts of the window; the way is how far a circle drifts up and back. */
const circles = [
  {x: 0.12, y: 0.2, size: 0.16, way: 0.1},
  {x: 0.7, y: 0.12, size: 0.1, way: 0.16},
  {x: 0.84, y: 0.42, size: 0.2, way: 0.08},
  {x: 0.3, y: 0.5, size: 0.08, way: 0.2},
  {x: 0.08, y: 0.72, size: 0.12, way: 0.14},
  {x: 0.58, y: 0.78, size: 0.18, way: 0.1},
];

/** ms from one end to the other */
const DRIFT = 9000;

/** A quiet background for pages with little on them. */
export const DriftingCircles = () => {
  const {width, height} = useWindowDimensions();
  const still = useReducedMotion();
  const drift = useRef(new Animated.Value(0)).current;
  useEffect(() => {
    // With reduced motion no loop starts. If the setting comes on while they drift, the cleanup of
    // the previous run stops the loop.
    if (still) return;
    const step = (toValue: number) =>
      Animated.timing(drift, {toValue, duration: DRIFT, easing: Easing.inOut(Easing.sin), useNativeDriver});
    const loop = Animated.loop(Animated.sequence([step(1), step(0)]));
    loop.start();
    return () => loop.stop();
  }, [drift, still]);

  // In a window of 400 by 800 the first circle is 64 across, starts at left 48, top 160, and rises
  // by 80. `x` is the key too, so no two circles may share one.
  return (
    <View aria-hidden style={[StyleSheet.absoluteFill, styles.behind]}>
      {circles.map(({x, y, size, way}) => (
        <Animated.View
          key={x}
          style={[
            styles.circle,
            {left: x * width, top: y * height, width: size * width, height: size * width, borderRadius: size * width},
            {transform: [{translateY: drift.interpolate({inputRange: [0, 1], outputRange: [0, -way * height]})}]},
          ]}
        />
      ))}
    </View>
  );
};

const styles = StyleSheet.create({
  behind: {pointerEvents: 'none', overflow: 'hidden'},
  circle: {position: 'absolute', backgroundColor: colors.driftingCircle},
});
