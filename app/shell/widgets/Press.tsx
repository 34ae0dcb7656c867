import type {ReactNode, Ref} from 'react';
import {Pressable, type PressableProps, type StyleProp, type View, type ViewStyle} from 'react-native';
import {size} from '../theme';

export interface PressProps extends Omit<PressableProps, 'style' | 'children'> {
  /** what a screen reader says */
  label: string;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
  ref?: Ref<View>;
}

/** Whatever can be pressed: large enough for a finger, and it answers at once by growing pale. */
export const Press = ({label, style, role = 'button', disabled, ...rest}: PressProps) => (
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
    {...rest}
  />
);
