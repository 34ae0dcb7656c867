import {StyleSheet, View} from 'react-native';
import type {UpdateStatus} from '../../../mesh/firmware/deviceUpdate';
import {colors, space} from '../../../shell/theme';
import {Text} from '../../../shell/widgets';

const endColors = {done: 'okText', failed: 'failureText'} as const;

/** How the work on a device goes, or how it has ended. */
export const StatusLine = ({text, percent, end}: UpdateStatus) => (
  <View style={styles.status}>
    {/* Read out when it ends; every percent would be too much. */}
    <Text kind="small" color={end ? endColors[end] : 'ink'} aria-live={end ? 'polite' : 'off'}>
      {text}
    </Text>
    {percent !== undefined && (
      <View role="progressbar" aria-label={text} aria-valuenow={percent} style={styles.groove}>
        <View style={[styles.bar, {width: `${percent}%`}]} />
      </View>
    )}
  </View>
);

const styles = StyleSheet.create({
  status: {gap: space.s},
  groove: {height: 8, borderRadius: 4, backgroundColor: colors.groove, overflow: 'hidden'},
  bar: {height: 8, borderRadius: 4, backgroundColor: colors.ink},
});
