/*
 * Draws the head of an account page as one pressable block. `inside` is built first: name and
 * domain for a cloud login, a Bluetooth sign otherwise. The press around it carries a label that
 * says the same in words.
 */
import {StyleSheet, View} from 'react-native';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {colors, space} from '../../../shell/theme';
import {Icon, Press, Text} from '../../../shell/widgets';
import {breakable} from '../../../shell/widgets/Text';

interface AccountHeadProps {
  /**
   * When false, `name` is neither drawn nor spoken.
   */
  isCloudLogin: boolean;
  /** of the login */
  name: string;
  onPress: () => void;
  /** what a press does */
  hint?: string;
}

/** Who is logged in, and where; without a server lamps are reached over Bluetooth. */
export const AccountHead = ({isCloudLogin, name, onPress, hint}: AccountHeadProps) => {
  const inside = (
    <View style={styles.head}>
      <View style={styles.person}>
        <Icon name="account" size={30} color="actionText" />
      </View>
      {isCloudLogin ? (
        <>
          <Text kind="message" color="barText" align="center">
            {breakable(name)}
          </Text>
          <Text kind="small" color="barSoft" align="center">
            {breakable(config.domain)}
          </Text>
        </>
      ) : (
        <Icon name="bluetooth" size={28} color="barText" />
      )}
    </View>
  );
  // Without a cloud login the face consists of icons, so the label has to name the mode for a
  // screen reader.
  const label = isCloudLogin ? `${name}, ${config.domain}` : t('ServerlessMode');
  return (
    <Press label={label} accessibilityHint={hint} onPress={onPress} style={styles.press}>
      {inside}
    </Press>
  );
};

/**
 * The radius of 25 is just over half of the 49 sides, which makes `person` a full circle.
 */
const styles = StyleSheet.create({
  press: {maxWidth: '100%', alignItems: 'stretch'},
  head: {alignItems: 'center', gap: space.xs, paddingVertical: space.xl},
  person: {
    width: 49,
    height: 49,
    borderRadius: 25,
    marginBottom: space.m,
    backgroundColor: colors.action,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
