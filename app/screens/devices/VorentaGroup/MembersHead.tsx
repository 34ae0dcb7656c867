import type {ComponentProps} from 'react';
import {StyleSheet, View} from 'react-native';
import {margin, space} from '../../../shell/theme';
import {Counts, MovingBar} from '../../../shell/widgets';

interface MembersHeadProps extends ComponentProps<typeof Counts> {
  /** what is being done for the whole group */
  busy?: string;
}

export const MembersHead = ({counts, busy}: MembersHeadProps) => (
  <View style={styles.line}>
    <Counts counts={counts} />
    {busy && <MovingBar label={busy} />}
  </View>
);

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.m,
    paddingHorizontal: margin.page + space.s,
    paddingVertical: space.m,
  },
});
