import {StyleSheet, View} from 'react-native';
import {useSelector} from 'react-redux';
import {isLoginExpired} from '../store/openNetwork';
import {useNoAnswer} from './noAnswer';
import {margin, size, space} from './theme';
import {Button, Icon, Text, useLying} from './widgets';

interface StaleNoticeProps {
  /** What is shown may be old, as the server did not answer. With an expired login it will not. */
  hasFailed?: boolean;
  /** on a page that the floating tab bar covers */
  underTabBar?: boolean;
  onRefresh(): void;
  isLoading: boolean;
}

/** It stands below the list, so that no row moves for it. */
export const StaleNotice = ({hasFailed, underTabBar, onRefresh, isLoading}: StaleNoticeProps) => {
  const {title, button} = useNoAnswer(onRefresh, isLoading);
  const isExpired = useSelector(isLoginExpired);
  // Beside the list its frame keeps clear of the tab bar.
  const isLying = useLying();
  if (!hasFailed && !isExpired) return null;
  return (
    <View style={[styles.line, underTabBar && !isLying && styles.underTabBar]}>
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
  underTabBar: {paddingBottom: size.tabBarRoom},
  why: {flex: 1},
});
