/*
 * Draws a pressable that is placed absolutely over its surroundings, by default near the lower
 * left corner.
 */
import type {ReactNode} from 'react';
import {Pressable, type StyleProp, StyleSheet, type ViewStyle} from 'react-native';

interface OverlayButtonProps {
  /** what it does, for screen readers */
  label?: string;
  onPress?: () => void;
  /**
   * Replaces the default corner as a whole: `{top: 10}` leaves neither `left` nor `bottom` set.
   */
  position?: StyleProp<ViewStyle>;
  /** wins over `position` */
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** Lies over other content. */
export const OverlayButton = ({label, onPress, position = styles.corner, style, children}: OverlayButtonProps) => (
  <Pressable role="button" aria-label={label} onPress={onPress} style={[styles.over, position, style]}>
    {children}
  </Pressable>
);

const styles = StyleSheet.create({
  over: {position: 'absolute'},
  corner: {left: 30, bottom: 30},
});
