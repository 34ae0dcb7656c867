import {type ReactNode, useState} from 'react';
import {type StyleProp, StyleSheet, View, type ViewProps, type ViewStyle} from 'react-native';
import {colors} from '../theme';
import {dragStyle, useDrag} from './useDrag';

interface Place {
  left: number;
  top: number;
}

interface DragBoxProps extends Place {
  label: string;
  width: number;
  height: number;
  /** touched without being moved */
  onPress?(): void;
  /** Let go: how far it came, and where its upper left corner now is. The owner gives it its new place. */
  onDrop(travel: {dx: number; dy: number}, bounds: Place): void;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** points that a finger trembles */
const SLOP = 4;
const isFar = (dx: number, dy: number) => Math.hypot(dx, dy) >= SLOP;

/** Lies at its place in the view around it until a finger lifts it; then a dashed gap shows where it came from. */
export const DragBox = ({label, left, top, width, height, onPress, onDrop, style, children}: DragBoxProps) => {
  const [travel, setTravel] = useState<{dx: number; dy: number}>();
  const touches = useDrag({
    onMove: ({dx, dy}) => setTravel((before) => (before || isFar(dx, dy) ? {dx, dy} : undefined)),
    onEnd: ({dx, dy}) => {
      setTravel(undefined);
      if (travel || isFar(dx, dy)) onDrop({dx, dy}, {left: left + dx, top: top + dy});
      else onPress?.();
    },
    onCancel: () => setTravel(undefined),
  });
  const keys = {onKeyDown: ({key}: {key: string}) => key === 'Enter' && onPress?.()} as ViewProps;
  const place = {left, top, width, height};
  return (
    <>
      {travel && <View style={[styles.box, styles.gap, place]} />}
      <View
        role="button"
        aria-label={label}
        accessible
        focusable
        tabIndex={0}
        accessibilityActions={[{name: 'activate'}]}
        onAccessibilityAction={onPress}
        style={[
          styles.box,
          dragStyle,
          place,
          style,
          travel && [styles.lifted, {left: left + travel.dx, top: top + travel.dy}],
        ]}
        {...keys}
        {...touches}
      >
        <View style={styles.inside}>{children}</View>
      </View>
    </>
  );
};

const styles = StyleSheet.create({
  box: {position: 'absolute', alignItems: 'center', justifyContent: 'center'},
  gap: {borderWidth: 2, borderStyle: 'dashed', borderColor: colors.soft},
  lifted: {zIndex: 1, boxShadow: '0 6px 16px rgba(0,0,0,.5)'},
  inside: {pointerEvents: 'none'},
});
