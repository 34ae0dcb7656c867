import {memo} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../configs/t';
import {colors} from '../theme';
import {Picture} from './Picture';
import {Screen, type ScreenProps} from './Screen';
import {Text} from './Text';

/** Takes the place of what needs Bluetooth while the phone has it switched off. */
export const OpenBlueTooth = memo(({color = colors.barSoft}: {color?: string}) => (
  <View style={styles.page}>
    <Text align="center" style={[styles.text, {color}]}>
      {t('OpenBlueTooth')}
    </Text>
    <Picture name="bluetooth" width={100} height={196} />
  </View>
));

/** A whole page of it. Pages that are opened from others keep their title and the way back. */
export const BluetoothOff = (page: Pick<ScreenProps, 'title' | 'name' | 'onBack'>) => (
  <Screen {...page}>
    <OpenBlueTooth />
  </Screen>
);

const styles = StyleSheet.create({
  page: {flex: 1, alignItems: 'center', justifyContent: 'center', gap: 50, paddingHorizontal: 70},
  text: {fontSize: 15, fontWeight: '500'},
});
