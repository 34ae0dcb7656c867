import {useEffect, useRef} from 'react';
import {Animated, StyleSheet, View} from 'react-native';
import {colors, motion, ownColors} from '../theme';
import {MovingBar} from './MovingBar';
import {useNativeDriver, useReducedMotion} from './motion';
import {Press} from './Press';

const width = 56;
const height = 32;
/** from the knob's place when off to its place when on */
const way = 24;

interface SwitchProps {
  /** what is switched, with its state in words where that helps: "Reception, 80 %" */
  label: string;
  /** while it runs, what was asked for last */
  value: boolean;
  /** wants the other state */
  onChange: (value: boolean) => void;
  /** pressed, and neither lamp nor server has answered yet */
  running?: boolean;
  /** pale, though it can still be pressed */
  offline?: boolean;
  disabled?: boolean;
}

export const Switch = ({label, value, onChange, running, offline, disabled}: SwitchProps) => {
  const on = useRef(new Animated.Value(value ? 1 : 0)).current;
  const still = useReducedMotion();
  /** where the knob is, or is on its way to */
  const place = useRef(value);
  useEffect(() => {
    // A new row would be drawn several times for nothing.
    if (place.current === value) return;
    place.current = value;
    const move = Animated.timing(on, {toValue: value ? 1 : 0, duration: still ? 0 : motion.knob, useNativeDriver});
    move.start();
  }, [on, value, still]);

  const translateX = on.interpolate({inputRange: [0, 1], outputRange: [0, way]});
  return (
    <Press
      role="switch"
      label={label}
      aria-checked={value}
      aria-busy={running || undefined}
      disabled={disabled}
      // While a press is under way the next one takes it back: the lamp ends at the last one.
      onPress={() => onChange(!value)}
      style={[styles.area, (offline || disabled) && styles.pale]}
    >
      {running ? (
        <View style={[styles.capsule, styles.running]}>
          <MovingBar kind="inSocket" width={36} />
        </View>
      ) : (
        <View style={styles.capsule}>
          <View style={[StyleSheet.absoluteFill, styles.off]}>
            <Animated.View style={[styles.knobOff, {transform: [{translateX}]}]} />
          </View>
          <Animated.View style={[StyleSheet.absoluteFill, styles.on, {opacity: on}]}>
            <Animated.View style={[styles.knobOn, {transform: [{translateX}]}]}>
              <View style={styles.mark} />
            </Animated.View>
          </Animated.View>
        </View>
      )}
    </Press>
  );
};

const styles = StyleSheet.create({
  area: {width, alignItems: 'center'},
  pale: {opacity: 0.5},
  capsule: {width, height, borderRadius: height / 2, ...ownColors},
  running: {backgroundColor: colors.socket, alignItems: 'center', justifyContent: 'center'},
  off: {
    borderRadius: height / 2,
    borderWidth: 2,
    borderColor: colors.edge,
    backgroundColor: colors.surface,
    justifyContent: 'center',
  },
  on: {borderRadius: height / 2, backgroundColor: colors.socket, justifyContent: 'center'},
  knobOff: {width: 20, height: 20, marginLeft: 4, borderRadius: 10, borderWidth: 2.5, borderColor: colors.edge},
  knobOn: {
    width: 22,
    height: 22,
    marginLeft: 5,
    borderRadius: 11,
    backgroundColor: colors.on,
    alignItems: 'center',
    justifyContent: 'center',
  },
  mark: {width: 2.5, height: 11.5, borderRadius: 1.25, backgroundColor: colors.socket},
});
