import {useEffect, useState} from 'react';
import {AccessibilityInfo, Animated, Easing, NativeModules} from 'react-native';
import {motion} from '../theme';

/** Animations run beside the script where the system has a driver for them. */
export const useNativeDriver = !!NativeModules.NativeAnimatedModule;

/** Whether the phone asks for less motion. */
export const useReducedMotion = (): boolean => {
  const [reduced, setReduced] = useState(false);
  useEffect(() => {
    let mounted = true;
    AccessibilityInfo.isReduceMotionEnabled().then(
      (value) => mounted && setReduced(value),
      () => undefined,
    );
    const subscription = AccessibilityInfo.addEventListener('reduceMotionChanged', setReduced);
    return () => {
      mounted = false;
      // Browsers that cannot tell give no subscription.
      subscription?.remove();
    };
  }, []);
  return reduced;
};

// All moving bars share one clock: a list of a thousand running lamps costs one animation.
const cycle = new Animated.Value(0);
let users = 0;
let running: Animated.CompositeAnimation | undefined;

/** 0 to 1 and back again, without end, while somebody uses it. */
export const useCycle = (): Animated.Value => {
  useEffect(() => {
    if (users++ === 0) {
      const step = (toValue: number) =>
        Animated.timing(cycle, {toValue, duration: motion.cycle, easing: Easing.inOut(Easing.quad), useNativeDriver});
      running = Animated.loop(Animated.sequence([step(1), step(0)]));
      running.start();
    }
    return () => {
      if (--users === 0) running?.stop();
    };
  }, []);
  return cycle;
};
