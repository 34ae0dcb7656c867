import {Animated, View} from 'react-native';
import {type ColorName, colors} from '../theme';
import {useCycle, useReducedMotion} from './motion';

const looks = {
  /** on white and on the ground */
  running: {bar: colors.ink, groove: colors.groove},
  inSocket: {bar: colors.white, groove: colors.whiteFaint},
  onAction: {bar: colors.actionText, groove: colors.whiteFaint},
  removing: {bar: colors.failure, groove: colors.groove},
} as const;

interface MovingBarProps {
  kind?: keyof typeof looks;
  width?: number;
  height?: number;
  /** of what moves, where it tells something */
  color?: ColorName;
  /** What is under way. Without it the bar is silent, where its control already says that it is busy. */
  label?: string;
  /** Nothing is under way yet. A bar that moved all day would cost the phone its battery. */
  waits?: boolean;
}

export const MovingBar = ({kind = 'running', width = 50, height = 6, color, label, waits}: MovingBarProps) => {
  const still = useReducedMotion() || waits;
  const cycle = useCycle(!still);
  const bar = width * 0.42;
  const translateX = still ? (width - bar) / 2 : cycle.interpolate({inputRange: [0, 1], outputRange: [0, width - bar]});
  const shape = {height, borderRadius: height / 2};
  return (
    <View
      role={label ? 'progressbar' : undefined}
      aria-label={label}
      aria-hidden={label ? undefined : true}
      style={[shape, {width, backgroundColor: looks[kind].groove, overflow: 'hidden'}]}
    >
      <Animated.View
        style={[
          shape,
          {width: bar, backgroundColor: color ? colors[color] : looks[kind].bar, transform: [{translateX}]},
        ]}
      />
    </View>
  );
};
