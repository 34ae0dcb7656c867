import {useRef} from 'react';
import {FlatList, type NativeScrollEvent, StyleSheet, View} from 'react-native';
import {colors, margin, space} from '../../../shell/theme';
import {Text} from '../../../shell/widgets';
import type {LogLine} from './deviceLog';

/** points that the end may be away and still count as seen */
const NEAR_END = 20;
const LINES_OF_ONE = 10;

/** Follows new lines for as long as the user is at the end. */
export const LogLines = ({lines}: {lines: readonly LogLine[]}) => {
  const list = useRef<FlatList<LogLine>>(null);
  const isCloseToBottom = useRef(true);
  const handleScroll = ({layoutMeasurement, contentOffset, contentSize}: NativeScrollEvent) => {
    isCloseToBottom.current = layoutMeasurement.height + contentOffset.y >= contentSize.height - NEAR_END;
  };
  return (
    <FlatList
      ref={list}
      data={lines}
      // Lines only ever come to the end.
      keyExtractor={(_, index) => String(index)}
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
      scrollEventThrottle={16}
      onScroll={({nativeEvent}) => handleScroll(nativeEvent)}
      // Moving there slowly would look like scrolling back when the next line comes meanwhile.
      onContentSizeChange={() => isCloseToBottom.current && list.current?.scrollToEnd({animated: false})}
      style={styles.list}
    />
  );
};

const styles = StyleSheet.create({
  list: {flex: 1, backgroundColor: colors.surface},
  line: {
    paddingHorizontal: margin.card,
    paddingVertical: space.s,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.line,
  },
});
