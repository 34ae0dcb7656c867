import type {ReactNode, Ref} from 'react';
import {Pressable, type PressableProps, type StyleProp, type View, type ViewStyle} from 'react-native';
import {size} from '../theme';

interface PressProps extends Omit<PressableProps, 'style' | 'children' | 'onPress' | 'onLongPress'> {
  /** what a screen reader says */
  label: string;
  /** chosen or not, where one of several can be */
  'aria-pressed'?: boolean;
  onPress?: () => void;
  onLongPress?: () => void;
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
export const withSpaceKey = (press: () => void) =>
  ({
    onKeyDown(event: KeyEvent) {
      if (event.key !== ' ') return;
      event.preventDefault();
      if (!event.repeat) press();
    },
  }) as object;

/** Set from a long press until its key is let go, which is no further press. */
let isHeld = false;

/** It leaves long presses to fingers too. For keyboards they are a space key that is held until it repeats. */
const withHeldKey = (hold: () => void) =>
  ({
    onKeyDown({key, repeat}: KeyEvent) {
      if (key !== ' ') return;
      if (repeat && !isHeld) hold();
      isHeld = !!repeat;
    },
    onKeyUp(event: KeyEvent) {
      if (isHeld) event.preventDefault();
      isHeld = false;
    },
  }) as object;

/** Whatever can be pressed: large enough for a finger, and it answers at once by growing pale. */
export const Press = (props: PressProps) => {
  const {label, style, role = 'button', disabled, onPress, onLongPress, 'aria-pressed': isChosen, ...rest} = props;
  return (
    <Pressable
      role={role}
      aria-label={label}
      aria-disabled={disabled ? true : undefined}
      aria-pressed={isChosen}
      // Phones have another word for it, which browsers leave out.
      accessibilityState={{selected: isChosen}}
      disabled={disabled}
      style={({pressed}) => [
        {minWidth: size.touch, minHeight: size.touch, justifyContent: 'center'},
        style,
        pressed && {opacity: 0.6},
      ]}
      onPress={onPress}
      onLongPress={onLongPress}
      {...(role !== 'button' && onPress && !disabled && withSpaceKey(onPress))}
      {...(role === 'button' && onLongPress && !disabled && withHeldKey(onLongPress))}
      {...rest}
    />
  );
};

/** Takes touches alone: keyboards and screen readers find the same on a control inside, or on a key of their own. */
export const TouchArea = ({onPress, ...rest}: PressableProps) => (
  <Pressable
    accessible={false}
    // Below −1 a browser does not even give it the focus of a window that opens.
    tabIndex={-2 as -1}
    // In a browser it hears the keys of what lies in it too, as the browser's own events.
    onPress={(event) => event.nativeEvent && onPress?.(event)}
    {...rest}
  />
);
