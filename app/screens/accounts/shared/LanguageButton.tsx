/*
 * Draws a flat button with an icon, the word for language and an arrow; what a press opens is up
 * to the page.
 */
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {size, space} from '../../../shell/theme';
import {Icon, Press, Text} from '../../../shell/widgets';

/** In the upper corner of a start page. */
export const LanguageButton = ({onPress}: {onPress: () => void}) => (
  <Press label={t('Language')} onPress={onPress} style={styles.place}>
    <View style={styles.face}>
      <Icon name="translate" size={size.iconSmall} color="barText" />
      <Text kind="strong" color="barText">
        {t('Language')}
      </Text>
      <Icon name="chevron-down" size={size.iconSmall} color="barText" />
    </View>
  </Press>
);

/**
 * The absolute place takes no room among the fields of the page, and `zIndex` keeps the button
 * above siblings drawn after it.
 */
const styles = StyleSheet.create({
  place: {position: 'absolute', top: space.xs, right: space.m, zIndex: 1},
  face: {flexDirection: 'row', alignItems: 'center', gap: space.s},
});
