import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {margin, size, space} from '../../../shell/theme';
import {Button, Icon, Text} from '../../../shell/widgets';

interface StaleNoticeProps {
  onRefresh(): void;
  isLoading: boolean;
}

/** The server did not answer, and what is shown may be old. It stands below the list, so that no row moves for it. */
export const StaleNotice = ({onRefresh, isLoading}: StaleNoticeProps) => (
  <View style={styles.line}>
    <Icon name="cloud-off-outline" size={size.iconSmall} color="barText" />
    <Text kind="small" color="barText" style={styles.why}>
      {t('NetworkLinkError')}
    </Text>
    <Button kind="smallOnWall" icon="refresh" label={t('Refresh')} onPress={onRefresh} busy={isLoading} />
  </View>
);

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
