import type {ReactNode, Ref} from 'react';
import {Pressable, type PressableProps, type StyleProp, type View, type ViewStyle} from 'react-native';
import {size} from '../theme';

export interface PressProps extends Omit<PressableProps, 'style' | 'children' | 'onPress'> {
  /** what a screen reader says */
  label: string;
  onPress?: () => void;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
  ref?: Ref<View>;
}

interface KeyEvent {
  key: string;
  repeat?: boolean;
  preventDefault(): void;
}

/** React Native for browsers lets the space key press buttons, and nothing else that is pressed. */
const withSpaceKey = (press: () => void) =>
  ({
    onKeyDown(event: KeyEvent) {
      if (event.key !== ' ') return;
      event.preventDefault();
      if (!event.repeat) press();
    },
  }) as object;

/** Whatever can be pressed: large enough for a finger, and it answers at once by growing pale. */
export const Press = ({label, style, role = 'button', disabled, onPress, ...rest}: PressProps) => (
  <Pressable
    role={role}
    aria-label={label}
    aria-disabled={disabled ? true : undefined}
    disabled={disabled}
    style={({pressed}) => [
      {minWidth: size.touch, minHeight: size.touch, justifyContent: 'center'},
      style,
      pressed && {opacity: 0.6},
    ]}
    onPress={onPress}
    {...(role !== 'button' && onPress && !disabled && withSpaceKey(onPress))}
    {...rest}
  />
);

/** Takes touches alone: keyboards and screen readers find the same on a control inside, or on a key of their own. */
export const TouchArea = (props: PressableProps) => (
  <Pressable accessible={false} focusable={false} tabIndex={-1} {...props} />
);
