import {StyleSheet, View} from 'react-native';
import {colors, radius, size, space} from '../theme';
import type {IconName} from './glyphs';
import {Icon} from './Icon';
import {useLying} from './ListFrame';
import {MovingBar} from './MovingBar';
import {Press} from './Press';
import {Text, useLargeType} from './Text';

export interface ButtonProps {
  label: string;
  /** what it is for, where several buttons of a page bear the same label */
  about?: string;
  onPress: () => void;
  /**
   * one `main` button a page or dialog; `small` on cards, `smallOnWall` on the ground; `plain` is text alone,
   * `plainOnWall` on the ground, which may be dark, `inField` at the end of a field
   */
  kind?: 'main' | 'small' | 'smallOnWall' | 'plain' | 'plainOnWall' | 'inField';
  icon?: IconName;
  disabled?: boolean;
  /** its request is running: it shows that, and takes no second press */
  busy?: boolean;
  /** takes the whole width */
  wide?: boolean;
}

export const Button = ({label, about, onPress, kind = 'main', icon, disabled, busy, wide}: ButtonProps) => {
  const main = kind === 'main';
  const isLying = useLying();
  const isTight = useLargeType() || isLying;
  const onWall = kind === 'plainOnWall';
  const color = main ? 'actionText' : disabled ? 'actionDisabled' : onWall ? 'barText' : 'ink';
  return (
    <Press
      label={about ? `${label}, ${about}` : label}
      onPress={onPress}
      disabled={disabled || busy}
      aria-busy={busy || undefined}
      style={wide ? styles.wide : styles.narrow}
    >
      <View style={[styles.face, styles[kind], main && isTight && styles.full, main && disabled && styles.disabled]}>
        {icon && <Icon name={icon} size={main ? size.icon : size.iconSmall} color={color} />}
        <View style={styles.words}>
          <Text kind={main || onWall || kind === 'plain' ? 'strong' : 'smallStrong'} color={color} align="center">
            {label}
          </Text>
          {busy && <MovingBar kind={main ? 'onAction' : 'running'} width={28} height={3} />}
        </View>
      </View>
    </Press>
  );
};

const small = {
  minHeight: size.smallButton,
  paddingHorizontal: space.m,
  paddingVertical: space.xs,
  borderRadius: radius.pill,
};

const plain = {minHeight: size.touch, paddingHorizontal: space.m};

const styles = StyleSheet.create({
  wide: {alignSelf: 'stretch'},
  // In a row that wraps nothing else keeps it inside.
  narrow: {maxWidth: '100%'},
  face: {flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: space.s},
  words: {flexShrink: 1, alignItems: 'center'},
  main: {
    minHeight: size.field,
    paddingHorizontal: 40,
    paddingVertical: space.s,
    borderRadius: radius.pill,
    backgroundColor: colors.action,
  },
  // Large words want the room, and buttons beside a list.
  full: {paddingHorizontal: space.l},
  disabled: {backgroundColor: colors.actionDisabled},
  small: {...small, backgroundColor: colors.wall},
  smallOnWall: {...small, backgroundColor: colors.raised},
  plain,
  plainOnWall: plain,
  inField: {minHeight: size.touch, paddingHorizontal: space.xs},
});
