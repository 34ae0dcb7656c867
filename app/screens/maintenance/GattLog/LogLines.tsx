import {useRef, useState} from 'react';
import {type NativeScrollEvent, StyleSheet, View, VirtualizedList} from 'react-native';
import {colors, margin, space} from '../../../shell/theme';
import {Text} from '../../../shell/widgets';
import type {LogLine} from './deviceLog';

/** points that the end may be away and still count as seen */
const NEAR_END = 20;
const LINES_OF_ONE = 10;

/**
 * Shows new lines until the user goes back, and again when he returns to the end. It is drawn from the last line
 * upwards: so however many there are, the end stays where it is, and only what is in sight has to be measured.
 */
export const LogLines = ({lines}: {lines: readonly LogLine[]}) => {
  const list = useRef<VirtualizedList<LogLine>>(null);
  /** lines that there were when the user went back */
  const [held, hold] = useState<number>();
  const count = held ?? lines.length;
  const handleScroll = ({contentOffset: {y}}: NativeScrollEvent) => {
    if (y > NEAR_END) return hold(count);
    if (held === undefined) return;
    // From anywhere else new lines would push the end away.
    list.current?.scrollToOffset({offset: 0, animated: false});
    hold(undefined);
  };
  return (
    <VirtualizedList<LogLine>
      ref={list}
      inverted
      tabIndex={0}
      data={lines}
      extraData={count}
      getItemCount={() => count}
      getItem={(_, place) => lines[count - 1 - place]}
      keyExtractor={(_, place) => String(count - 1 - place)}
      renderItem={({item: {time, string}}) => (
        <View style={styles.line}>
          <Text kind="second" color="soft" numberOfLines={1} selectable>
            {time}
          </Text>
          <Text kind="small" numberOfLines={LINES_OF_ONE} selectable>
            {string.trimEnd()}
          </Text>
        </View>
      )}
      windowSize={5}
      scrollEventThrottle={16}
      onScroll={({nativeEvent}) => handleScroll(nativeEvent)}
      style={styles.list}
      contentContainerStyle={styles.inside}
    />
  );
};

const styles = StyleSheet.create({
  list: {flex: 1, backgroundColor: colors.surface},
  // The first lines stand at the top.
  inside: {flexGrow: 1, justifyContent: 'flex-end'},
  line: {
    paddingHorizontal: margin.card,
    paddingVertical: space.s,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.line,
  },
});
