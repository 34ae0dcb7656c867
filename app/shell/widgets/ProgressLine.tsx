/*
 * Draws a bar filled to `percent` of its groove and gives screen readers the same number rounded:
 * 33.4 fills 33.4% and is reported as 33.
 */
import {StyleSheet, View} from 'react-native';
import {colors} from '../theme';

/** Work whose end is known. */
export const ProgressLine = ({label, percent}: {label: string; percent: number}) => (
  <View role="progressbar" aria-label={label} aria-valuenow={Math.round(percent)} style={styles.groove}>
    <View style={[styles.bar, {width: `${percent}%`}]} />
  </View>
);

const styles = StyleSheet.create({
  groove: {height: 8, borderRadius: 4, backgroundColor: colors.groove, overflow: 'hidden'},
  bar: {height: 8, borderRadius: 4, backgroundColor: colors.ink},
});
