import {StyleSheet, View} from 'react-native';
import {type ColorName, colors, radius, size} from '../theme';
import type {IconName} from './glyphs';
import {Icon} from './Icon';
import {Press} from './Press';

interface IconButtonProps {
  icon: IconName;
  /** what it does, since an icon says nothing to a screen reader */
  label: string;
  onPress: () => void;
  /** `filled` and `outlined` are squares beside a field; a page has one `filled` one, as its main button */
  kind?: 'bare' | 'filled' | 'outlined';
  color?: ColorName;
  disabled?: boolean;
  /** of something that can be on, as a filter */
  pressed?: boolean;
}

export const IconButton = ({
  icon,
  label,
  onPress,
  kind = 'bare',
  color = 'ink',
  disabled,
  pressed,
}: IconButtonProps) => (
  <Press label={label} onPress={onPress} disabled={disabled} aria-pressed={pressed} style={[styles.area, styles[kind]]}>
    <View style={disabled && styles.disabled}>
      <Icon name={icon} color={kind === 'filled' ? 'actionText' : color} />
    </View>
  </Press>
);

const square = {width: size.field, height: size.field, borderRadius: radius.card};

const styles = StyleSheet.create({
  area: {alignItems: 'center'},
  bare: {},
  filled: {...square, backgroundColor: colors.action},
  outlined: {...square, backgroundColor: colors.raised, borderWidth: 1, borderColor: colors.edge},
  disabled: {opacity: 0.35},
});
