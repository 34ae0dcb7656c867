import {memo} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../configs/t';
import {colors} from '../theme';
import {Picture} from './Picture';
import {Text} from './Text';

/** Takes the place of a page that needs Bluetooth while the phone has it switched off. */
export const OpenBlueTooth = memo(({color = colors.barSoft}: {color?: string}) => (
  <View style={styles.page}>
    <Text align="center" style={[styles.text, {color}]}>
      {t('OpenBlueTooth')}
    </Text>
    <Picture name="bluetooth" width={100} height={196} />
  </View>
));

const styles = StyleSheet.create({
  page: {flex: 1, alignItems: 'center', justifyContent: 'center', gap: 50, paddingHorizontal: 70},
  text: {fontSize: 15, fontWeight: '500'},
});
