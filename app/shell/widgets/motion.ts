import {useEffect, useSyncExternalStore} from 'react';
import {AccessibilityInfo, Animated, Easing, NativeModules} from 'react-native';
import {motion} from '../theme';

/** Animations run beside the script where the system has a driver for them. */
export const useNativeDriver = !!NativeModules.NativeAnimatedModule;

let isReduced = false;
let isAsked = false;
const watchers = new Set<() => void>();

/** One question serves every control: each would draw itself again at its own answer. */
function watchMotion(changed: () => void): () => void {
  const take = (value: boolean) => {
    if (value === isReduced) return;
    isReduced = value;
    for (const watcher of watchers) watcher();
  };
  if (!isAsked) {
    isAsked = true;
    AccessibilityInfo.isReduceMotionEnabled().then(take, () => undefined);
    AccessibilityInfo.addEventListener('reduceMotionChanged', take);
  }
  watchers.add(changed);
  return () => void watchers.delete(changed);
}

/** Whether the phone asks for less motion. */
export const useReducedMotion = (): boolean => useSyncExternalStore(watchMotion, () => isReduced);

// All moving bars share one clock: a list of a thousand running lamps costs one animation.
const cycle = new Animated.Value(0);
let users = 0;
let running: Animated.CompositeAnimation | undefined;

/** 0 to 1 and back again, without end, while somebody uses it. */
export const useCycle = (isUsed = true): Animated.Value => {
  useEffect(() => {
    if (!isUsed) return undefined;
    if (users++ === 0) {
      const step = (toValue: number) =>
        Animated.timing(cycle, {toValue, duration: motion.cycle, easing: Easing.inOut(Easing.quad), useNativeDriver});
      running = Animated.loop(Animated.sequence([step(1), step(0)]));
      running.start();
    }
    return () => {
      if (--users === 0) running?.stop();
    };
  }, [isUsed]);
  return cycle;
};
