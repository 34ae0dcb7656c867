import {StyleSheet, View} from 'react-native';
import {useNoAnswer} from './noAnswer';
import {margin, size, space} from './theme';
import {Button, Icon, Text} from './widgets';

interface StaleNoticeProps {
  onRefresh(): void;
  isLoading: boolean;
}

/** The server did not answer, and what is shown may be old. It stands below the list, so that no row moves for it. */
export const StaleNotice = ({onRefresh, isLoading}: StaleNoticeProps) => {
  const {title, button} = useNoAnswer(onRefresh, isLoading);
  return (
    <View style={styles.line}>
      <Icon name="cloud-off-outline" size={size.iconSmall} color="barText" />
      <Text kind="small" color="barText" style={styles.why}>
        {title}
      </Text>
      <Button kind="smallOnWall" {...button} />
    </View>
  );
};

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    paddingHorizontal: margin.page + space.s,
    paddingVertical: space.xs,
  },
  why: {flex: 1},
});
