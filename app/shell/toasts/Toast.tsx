/*
 * Shows a text in a window of its own when the owner of `ref` calls `show`. A call starts the fade
 * in, sets the text and arms a timer; the timer starts the fade out, whose end removes the text
 * and with it the window.
 */
import {type Ref, useEffect, useImperativeHandle, useRef, useState} from 'react';
import {Animated, Modal, type StyleProp, StyleSheet, useWindowDimensions, type ViewStyle} from 'react-native';
import {colors, motion, radius} from '../theme';
import {useNativeDriver} from '../widgets/motion';
import {Text} from '../widgets/Text';

export interface ToastHandle {
  show: (text?: string, timeout?: number) => void;
}

export interface ToastProps {
  /** of each fade, ms */
  duration?: number;
  style?: StyleProp<ViewStyle>;
  ref?: Ref<ToastHandle>;
}

/** The short note in the middle of the window, raised through the store. */
export const Toast = ({duration = motion.note, style, ref}: ToastProps) => {
  const window = useWindowDimensions();
  const opacity = useRef(new Animated.Value(0.4)).current;
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const [text, setText] = useState<string>();

  // The handle is made anew only when `duration` changes, as `fade` closes over it.
  useImperativeHandle(ref, () => {
    const fade = (toValue: number) => Animated.timing(opacity, {toValue, duration, useNativeDriver});
    return {
      show: (next = 'Toast', timeout = motion.toast) => {
        // Without this the timer of the last text would fade the new one too early.
        clearTimeout(timer.current);
        fade(1).start();
        setText(next);
        // The fade out counts as part of `timeout`: with 2000 and a `duration` of 300 it starts
        // after 1700 ms. A `timeout` shorter than the fade gives 0, not a negative delay.
        timer.current = setTimeout(
          // A fade that a newer toast has cut short must not take that one away.
          () => fade(0).start(({finished}) => finished && setText(undefined)),
          Math.max(0, timeout - duration),
        );
      },
    };
  }, [opacity, duration]);
  useEffect(() => () => clearTimeout(timer.current), []);

  // Only undefined closes the window; an empty text still opens it.
  if (text === undefined) return null;
  // A window 400 wide gives 280, and 60 on the left.
  const width = window.width * 0.7;
  return (
    <Modal aria-label={text} transparent animationType="slide" visible onRequestClose={() => undefined}>
      <Animated.View
        role="alert"
        aria-live="polite"
        style={[styles.box, {width, left: (window.width - width) / 2, top: (window.height - 60) / 2, opacity}, style]}
      >
        <Text color="white" align="center" style={styles.text}>
          {text}
        </Text>
      </Animated.View>
    </Modal>
  );
};

const styles = StyleSheet.create({
  box: {
    position: 'absolute',
    minHeight: 60,
    justifyContent: 'center',
    padding: 12,
    borderRadius: radius.card,
    backgroundColor: colors.note,
  },
  text: {fontSize: 16, lineHeight: 24},
});
