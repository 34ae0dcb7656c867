import type {ComponentProps, ReactNode} from 'react';
import {StyleSheet, View} from 'react-native';
import {margin, space} from '../../../shell/theme';
import {Counts, ListFrame, MovingBar} from '../../../shell/widgets';

interface MembersFrameProps extends ComponentProps<typeof Counts> {
  /** what is being done for the whole group */
  busy?: string;
  /** what finds members, and adds others */
  tools: ReactNode;
  /** the list of them */
  children: ReactNode;
  /** below it */
  foot?: ReactNode;
}

export const MembersFrame = ({counts, busy, tools, children, foot}: MembersFrameProps) => (
  <ListFrame
    head={
      <>
        {tools}
        <View style={styles.line}>
          <Counts counts={counts} />
          {busy && <MovingBar label={busy} />}
        </View>
      </>
    }
    foot={foot}
  >
    {children}
  </ListFrame>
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
