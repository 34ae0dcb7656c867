import {StyleSheet, View} from 'react-native';
import {colors, radius, space} from '../../../shell/theme';
import {Icon, type IconName, Press, Text} from '../../../shell/widgets';

interface WayButtonProps {
  icon: IconName;
  label: string;
  onPress(): void;
  disabled?: boolean;
  /** stands on the ground of a page, not on a dialog */
  onWall?: boolean;
}

/** One of several ways to do something: a sign over its name. */
export const WayButton = ({icon, label, onPress, disabled, onWall}: WayButtonProps) => {
  const color = disabled ? 'actionDisabled' : 'ink';
  return (
    <Press label={label} onPress={onPress} disabled={disabled} style={[styles.button, onWall && styles.onWall]}>
      <View style={styles.face}>
        <Icon name={icon} size={28} color={color} />
        <Text kind="smallStrong" color={color} align="center">
          {label}
        </Text>
      </View>
    </Press>
  );
};

const styles = StyleSheet.create({
  button: {flex: 1, padding: space.m, borderRadius: radius.card, backgroundColor: colors.wall},
  onWall: {backgroundColor: colors.raised},
  face: {alignItems: 'center', gap: space.xs},
});
