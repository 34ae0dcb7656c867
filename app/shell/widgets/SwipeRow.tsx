import {type ReactNode, useRef, useState} from 'react';
import {Animated, PanResponder, StyleSheet, View} from 'react-native';
import {colors, motion} from '../theme';
import type {IconName} from './glyphs';
import {Icon} from './Icon';
import {useNativeDriver} from './motion';
import {Press} from './Press';

interface SwipeAction {
  /** what a press on it does */
  label: string;
  icon?: IconName;
  color?: string;
  onPress: () => void;
}

interface SwipeRowProps {
  /** comes out at the right end when the row is drawn to the left */
  right?: SwipeAction;
  /** comes out at the left end when the row is drawn to the right */
  left?: SwipeAction;
  children: ReactNode;
}

const WIDTH = 72;
/** Less than this is a finger that scrolls, or trembles. */
const LEAST = 12;

/** A browser gives the action its focus back when the question that it has asked is answered. A finger sees nothing of that. */
const isFocusSeen = (target: unknown) =>
  (target as {matches?(selector: string): boolean}).matches?.(':focus-visible') ?? true;

/**
 * A row that can be drawn aside. What lies behind it takes a finger only then. Keyboards and screen readers find it after
 * the row, which makes way for them.
 */
export const SwipeRow = ({right, left, children}: SwipeRowProps) => {
  const [offset] = useState(() => new Animated.Value(0));
  /** 1: the action at the left end is to be seen, −1: that at the right end */
  const [side, setSide] = useState(0);
  /** Under a mouse the row would be pressed where it is let go. */
  const [isDrawn, setDrawn] = useState(false);
  const rest = useRef(0);
  const most = useRef({left: 0, right: 0});
  most.current = {left: left ? WIDTH : 0, right: right ? -WIDTH : 0};

  const [{settle, panHandlers}] = useState(() => {
    const settle = (toValue: number) => {
      rest.current = toValue;
      Animated.timing(offset, {toValue, duration: motion.knob, useNativeDriver}).start(() =>
        setSide(Math.sign(rest.current)),
      );
    };
    const within = (dx: number) => Math.max(most.current.right, Math.min(most.current.left, rest.current + dx));
    const {panHandlers} = PanResponder.create({
      onMoveShouldSetPanResponder: (_, {dx, dy}) => Math.abs(dx) > LEAST && Math.abs(dx) > 2 * Math.abs(dy),
      onPanResponderGrant: () => setDrawn(true),
      onPanResponderMove(_, {dx}) {
        offset.setValue(within(dx));
        if (within(dx)) setSide(Math.sign(within(dx)));
      },
      onPanResponderRelease(_, {dx}) {
        setDrawn(false);
        const at = within(dx);
        settle(Math.abs(at) < WIDTH / 2 ? 0 : Math.sign(at) * WIDTH);
      },
      onPanResponderTerminate() {
        setDrawn(false);
        settle(rest.current);
      },
      onPanResponderTerminationRequest: () => false,
    });
    return {settle, panHandlers};
  });

  const actions = [
    [left, 1],
    [right, -1],
  ] as const;
  return (
    <View style={styles.row}>
      <Animated.View
        {...panHandlers}
        style={[styles.content, isDrawn && styles.drawn, {transform: [{translateX: offset}]}]}
      >
        {children}
      </Animated.View>
      {actions.map(
        ([action, end]) =>
          action && (
            <Animated.View
              key={end}
              style={[
                styles.action,
                end > 0 ? styles.left : styles.right,
                // It comes in with the row, which may be see-through.
                side === end ? {transform: [{translateX: Animated.subtract(offset, end * WIDTH)}]} : styles.hidden,
              ]}
            >
              <Press
                label={action.label}
                onPress={() => {
                  settle(0);
                  action.onPress();
                }}
                onFocus={({target}) => {
                  if (!isFocusSeen(target)) return;
                  setSide(end);
                  settle(end * WIDTH);
                }}
                onBlur={() => settle(0)}
                style={[styles.face, {backgroundColor: action.color ?? colors.failure}]}
              >
                <Icon name={action.icon ?? 'trash-can-outline'} color="white" />
              </Press>
            </Animated.View>
          ),
      )}
    </View>
  );
};

const styles = StyleSheet.create({
  row: {overflow: 'hidden'},
  content: {zIndex: 1},
  drawn: {pointerEvents: 'none'},
  action: {position: 'absolute', top: 0, bottom: 0, width: WIDTH},
  // What cannot be seen at all, a phone does not read out.
  hidden: {opacity: 0.01, pointerEvents: 'none'},
  face: {flex: 1, alignItems: 'center'},
  left: {left: 0},
  right: {right: 0},
});
