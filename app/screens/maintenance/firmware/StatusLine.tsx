import {StyleSheet, View} from 'react-native';
import type {UpdateStatus} from '../../../mesh/firmware/updateContext';
import {space} from '../../../shell/theme';
import {Text} from '../../../shell/widgets';
import {ProgressLine} from '../../../shell/widgets/ProgressLine';

const endColors = {done: 'okText', failed: 'failureText'} as const;

/** How the work on a device goes, or how it has ended. */
export const StatusLine = ({text, percent, end}: UpdateStatus) => (
  <View style={styles.status}>
    {/* Read out when it ends; every percent would be too much. */}
    <Text kind="small" color={end ? endColors[end] : 'ink'} aria-live={end ? 'polite' : 'off'}>
      {text}
    </Text>
    {percent !== undefined && <ProgressLine label={text} percent={percent} />}
  </View>
);

const styles = StyleSheet.create({
  status: {gap: space.s},
});
