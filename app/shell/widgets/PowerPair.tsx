import {StyleSheet, View} from 'react-native';
import {t} from '../../configs/t';
import {colors, space} from '../theme';
import {Icon} from './Icon';
import {Press} from './Press';
import {Text} from './Text';

const ROUND = 64;

/** On and off for lamps that do not tell which of both they are. */
export const PowerPair = ({onSwitch, disabled}: {onSwitch(isOn: boolean): void; disabled?: boolean}) => (
  <View style={styles.pair}>
    {([true, false] as const).map((isOn) => (
      <View key={String(isOn)} style={styles.side}>
        <Press
          label={t(isOn ? 'ON' : 'OFF')}
          onPress={() => onSwitch(isOn)}
          disabled={disabled}
          style={[styles.round, isOn ? styles.on : styles.off]}
        >
          <Icon name="power" color={isOn ? 'actionText' : 'ink'} />
        </Press>
        <Text kind="second" color="barText" align="center" aria-hidden>
          {t(isOn ? 'ON' : 'OFF')}
        </Text>
      </View>
    ))}
  </View>
);

const styles = StyleSheet.create({
  pair: {flexDirection: 'row', justifyContent: 'center', gap: space.l},
  side: {gap: space.xs},
  round: {width: ROUND, height: ROUND, borderRadius: ROUND / 2, alignItems: 'center'},
  on: {backgroundColor: colors.action},
  off: {backgroundColor: colors.raised, borderWidth: 1, borderColor: colors.edge},
});
